/*
 * Turns the reply about a backtest into a card of trades or a card of signals. Both builders go
 * through `buildCard`, which unwraps the reply, picks the rows to show and writes the counts at
 * the foot; they differ in the reader that makes an item of a row, and in their texts. The readers
 * pass the service's codes through `code` first, so that a text such as "null" counts as no value.
 */
import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { formatTime } from '@/platform/time'
import { plainFigure, rateFigure, smallGainFigure } from './recordFigures'
import type { BgRecordCardModel, BgRecordItem } from './recordCard'
import { closeReasonText, outcomeTag, sideTag, sideWord, wordsOf } from './recordTexts'

/** The trades of a plaza strategy's latest backtest. Undefined without any. */
export const buildBacktestPositionsCard = (reply: unknown) =>
  buildCard(reply, readPosition, 'mine_index_pages_bitgetBtNote', {
    key: 'backtestPositions',
    title: $tr('mine_index_pages_bitgetCardBtPositions'),
  })

/** The signals in it, including the skipped ones. */
export const buildBacktestSignalsCard = (reply: unknown) =>
  buildCard(reply, readSignal, 'mine_index_pages_bitgetBtSignalsNote', {
    key: 'backtestSignals',
    title: $tr('mine_index_pages_bitgetCardBtSignals'),
  })

/**
 * Further rows are only counted at the foot. The first ones of the reply are taken in the order in
 * which they arrive.
 */
const SHOWN = 8

function buildCard(
  reply: unknown,
  read: (field: Fields, at: number) => BgRecordItem,
  about: string,
  card: Pick<BgRecordCardModel, 'key' | 'title'>,
): BgRecordCardModel | null {
  const data = unwrapData(reply)
  // Unusable rows go before the list is cut, so they neither take up one of the places nor count
  // as records. If none remain, there is no card.
  const rows = fieldsOf(data).list('items').filter(isPlainObject)
  if (!rows.length) return null
  const items = rows.slice(0, SHOWN).map((row, at) => read(fieldsOf(row), at))
  // Without a total from the service, the received rows are counted. The total is never below what
  // is shown: a total of 3 with 5 rows becomes 5. With 20 and 8 items, the foot also says that
  // only 8 are shown.
  const total = Math.max(fieldsOf(data).number('total') ?? rows.length, items.length)
  return {
    ...card,
    items,
    note: $tr(about),
    foot: wordsOf(
      $tr('mine_index_pages_bitgetNoteTotalCount', { count: total }),
      total > items.length && $tr('mine_index_pages_bitgetNoteShowingRecent', { count: items.length }),
    ).join(' · '),
  }
}

/** Some of the backtest's codes are the texts "null" and "undefined". */
const code = (field: Fields, name: string) => field.line(name).replace(/^(null|undefined)$/i, '')

function barTime(field: Fields, ...names: string[]): string {
  // Several names can be given because a signal's time can be in one of three fields. No time, or
  // a time of 0, shows as "--".
  const time = field.time(...names)
  return time ? formatTime(time, '{m}-{d} {h}:{i}', 'shanghai') : '--'
}

function readPosition(field: Fields, at: number): BgRecordItem {
  const side = code(field, 'side')
  // Named in the facts only if it differs from the side, whatever the case: "LONG" and "long"
  // would say the same thing twice.
  const leg = code(field, 'leg')
  // It goes without saying that it was opened.
  const action = code(field, 'action').replace(/^open$/i, '')
  // Codes become texts before duplicates are removed further down, so two different codes with the
  // same text show up once.
  const reasons = [action, code(field, 'exit_reason')].map(closeReasonText).filter(Boolean)
  // A fraction, shown in percent: 0.05 becomes 5. Null has to be kept apart, since `null * 100` is
  // 0 and an unknown rate would look like a known one.
  const roe = field.number('roe')
  const bars = field.line('hold_bars')
  return {
    key: `position-${code(field, 'seq') || at}`,
    sides: side ? [sideTag(side)] : [],
    title: `${barTime(field, 'entry_bar_ms')} → ${barTime(field, 'exit_bar_ms')}`,
    state: field.flag('ambiguous') ? { text: '⚠', tone: 'warn' } : undefined,
    facts: wordsOf(
      leg.toLowerCase() !== side.toLowerCase() && sideWord(leg),
      [...new Set(reasons)].join(' / '),
      bars && $tr('bg_bars', { count: bars }),
    ),
    figures: [
      smallGainFigure('mine_index_pages_bitgetBtNetPnl', field.value('net_pnl_usdt')),
      rateFigure('mine_index_pages_bitgetBtRoe', roe === null ? null : roe * 100),
      plainFigure('mine_index_pages_bitgetBtAdds', field.value('adds')),
    ],
  }
}

/**
 * A direction can hold several sides, separated by "|": "long|short" gives two tags, and an empty
 * one gives none.
 */
function readSignal(field: Fields, at: number): BgRecordItem {
  // No position side means that no position is held, which has a word of its own instead of "--".
  const position = sideWord(code(field, 'position_side')) || $tr('mine_index_pages_bitgetBtFlat')
  return {
    key: `signal-${code(field, 'seq') || at}`,
    sides: code(field, 'direction')
      .split('|')
      .filter((side) => side.trim())
      .map((side) => sideTag(side.trim())),
    title: barTime(field, 'signal_at_ms', 'fill_bar_ms', 'bar_ms'),
    state: outcomeTag(code(field, 'outcome')),
    figures: [
      { label: 'mine_index_pages_bitgetBtPositionSide', value: position },
      { label: 'mine_index_pages_bitgetBtBarIndex', value: field.line('bar_index') || '--' },
      plainFigure('mine_index_pages_bitgetBtClosePrice', field.value('close_price')),
    ],
  }
}
