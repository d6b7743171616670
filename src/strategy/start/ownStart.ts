import { strategyApi } from '@/api/strategy'
import type { StrategyCard } from '@/strategy/card/card'
import { changeForSure } from '@/strategy/card/changeForSure'
import { fetchStrategyKind } from '@/strategy/card/strategyKind'
import type { PreparedStart } from './startStrategy'
import { summarizeStart } from './startSummary'

/** A strategy of the user's own, with the settings that it has. */
export async function prepareOwnStart(card: StrategyCard): Promise<PreparedStart> {
  const { id, title, symbol, leverage } = card
  // A grid that is started like the others would trade by their rules: without knowing, nothing starts.
  const kind = card.kind ?? (await fetchStrategyKind(id))
  const start = kind === 'range-grid' ? strategyApi.startRangeGrid : strategyApi.start
  return {
    ready: {
      strategyId: id,
      strategyName: title,
      symbol,
      leverage,
      async send() {
        await changeForSure(id, 'active', () => start(id))
        return summarizeStart(id, { strategyName: title, form: card })
      },
      failure: 'index_index_pages_text24',
    },
  }
}
