/*
 * Makes three loaders of a strategy's records: positions and signals of its backtest, and its
 * shared signals. Each sends its own request and hands the whole reply to the card builder that
 * fits it.
 */
import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { buildBacktestPositionsCard, buildBacktestSignalsCard } from '@/bitget/records/backtestCards'
import type { BgRecordCardModel } from '@/bitget/records/recordCard'
import { buildSignalsCard } from '@/bitget/records/signalsCard'

/** Null if the strategy has no such records. */
interface PlazaRecords {
  card: BgRecordCardModel | null
}

const reader =
  (ask: (id: string) => Promise<unknown>, build: (reply: unknown) => BgRecordCardModel | null) =>
  async (id: string): Promise<PlazaRecords | undefined> => {
    const reply = await ask(id)
    // Only a reply with a list of items counts as an answer. An empty list does too, and leaves it
    // to the builder whether there is a card; anything else gives undefined.
    const isAnswer = Array.isArray(fieldsOf(unwrapData(reply)).value('items'))
    return isAnswer ? { card: build(reply) } : undefined
  }

const LATEST = { page: 1, page_size: 8 }

export const fetchBacktestPositions = reader(
  (id) => bitgetApi.getStrategyBacktestPositions(id, LATEST),
  buildBacktestPositionsCard,
)
export const fetchBacktestSignals = reader(
  (id) => bitgetApi.getStrategyBacktestSignals(id, LATEST),
  buildBacktestSignalsCard,
)
export const fetchSharedSignals = reader(
  (id) => bitgetApi.getStrategySignals(id, { limit: 50 }),
  buildSignalsCard,
)
