/*
 * Builds the card of a strategy's signals from a reply of the service. `buildSignalsCard` checks
 * the shape of the reply, then `readSignal` makes an item of each row and `fillText` a line of
 * each fill. Values that aren't known become "--", and `onlyKnown` takes such rows out of an item.
 * Notes and foot are put together by `wordsOf`, which skips the parts that don't apply.
 */
import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { onlyKnown } from '@/ui/format'
import { formatDateTimeMs, formatDecimalText } from '../format'
import type { BgRecordCardModel, BgRecordItem } from './recordCard'
import { decisionText, isKnownDecision, orderSideText, sideTag, wordsOf } from './recordTexts'

/** The signals of a strategy, which all its instances share, and what they led to on the user's account. */
export function buildSignalsCard(reply: unknown): BgRecordCardModel | null {
  const data = unwrapData(reply)
  // Null means that the reply has no list at all. An empty list still gives a card, with the
  // reason for its emptiness.
  if (!isPlainObject(data) || !Array.isArray(data.items)) return null
  const field = fieldsOf(data)
  // Only its length is used, and only if it is an array: an empty one says 0 instances, a missing
  // one says nothing.
  const own = field.value('my_instances')
  const total = field.number('total')
  const limit = fieldsOf(field.record('window')).number('limit')
  // Entries that aren't objects are dropped before the rest are numbered. The total is the
  // service's own and may differ from the number of items. A total of 0 is shown, but a window
  // needs a limit above 0.
  return {
    key: 'signals',
    title: $tr('mine_index_pages_bitgetCardSignals'),
    items: data.items.filter(isPlainObject).map((row, at) => readSignal(fieldsOf(row), at)),
    note: wordsOf(
      $tr('mine_index_pages_bitgetSignalsShared'),
      Array.isArray(own) && $tr('mine_index_pages_bitgetSignalsMyInstances', { count: own.length }),
    ).join('\n'),
    emptyText: emptyText(field),
    foot: wordsOf(
      total !== null && $tr('mine_index_pages_bitgetSignalsTotal', { count: total }),
      limit !== null && limit > 0 && $tr('mine_index_pages_bitgetSignalsWindow', { limit }),
    ).join(' · '),
  }
}

/**
 * A reason with a text of its own goes before the hint of the service, and the hint before the
 * general text.
 */
function emptyText(field: Fields): string {
  const reason = field.line('empty_reason').toUpperCase()
  if (reason === 'NO_ACTIVE_RUNNER') return $tr('mine_index_pages_bitgetSignalsEmptyNoRunner')
  if (reason === 'NO_SIGNALS_YET') return $tr('mine_index_pages_bitgetSignalsEmptyNoSignals')
  return field.line('empty_hint') || $tr('mine_index_pages_bitgetSignalsEmpty')
}

/**
 * "open" gets a translation; any other action shows as its code in upper case.
 */
const actionText = (code: string) =>
  code.toUpperCase() === 'OPEN' ? $tr('mine_index_pages_bitgetSignalActionOpen') : code.toUpperCase()

function readSignal(field: Fields, at: number): BgRecordItem {
  const actions = field.list('action_types').map((action) => String(action).trim())
  // Must be the boolean true. A missing value or the text "true" counts as not executed.
  const isExecuted = field.value('executed') === true
  const fills = field.list('my_fills').map(fillText)
  // The bare number of fills stands in when the fills themselves aren't listed; 0 gives a dash.
  const count = field.number('fills')
  const decision = field.line('decision_state')
  const detail = fieldsOf(field.record('decision_detail'))
  const engineState = detail.line('engine_state')
  // With the engine state "reversed" and the reason "X", the words for "reversed" are shown. An
  // engine state that isn't listed is passed over for the reason of the service.
  const reason = decisionText(isKnownDecision(engineState) ? engineState : field.line('decision_reason'))
  // The reason is compared with the decision by its words, not by its code. "legs_unknown" and
  // "position_unknown" share their words, so as state and reason they take one row, not two.
  return {
    key: field.id('bar_ms') || `signal-${at}`,
    sides: field.list('sides').map((side) => sideTag(String(side).trim())),
    title: actions.map(actionText).join(' · ') || $tr('bg_audit_signal'),
    state: isExecuted
      ? { text: $tr('mine_index_pages_bitgetSignalsExecuted'), tone: 'accent' }
      : { text: $tr('mine_index_pages_bitgetSignalsNotExecuted') },
    facts: [formatDateTimeMs(field.time('bar_ms', 'bar_utc'))],
    rows: onlyKnown([
      { label: 'mine_index_pages_bitgetSignalsDecision', value: decisionText(decision) },
      {
        label: 'mine_index_pages_bitgetSignalsDecisionReason',
        value: reason === decisionText(decision) ? '--' : reason,
      },
    ]),
    details: onlyKnown([
      {
        label: 'mine_index_pages_bitgetSignalsMyFills',
        value: fills.join('\n') || (count ? `${count}` : '--'),
      },
      { label: 'mine_index_pages_bitgetSignalsDecisionDetail', value: detail.line('engine_reason') || '--' },
    ]),
  }
}

/** "Open Buy Long 0.01 1.25" */
function fillText(row: unknown): string {
  const field = fieldsOf(row)
  // Compared with true and false one by one below, so a fill that doesn't say which it is gets
  // neither word instead of passing for an opening.
  const isClose = field.value('is_close')
  return wordsOf(
    isClose === true && $tr('mine_index_pages_bitgetRecordClose'),
    isClose === false && $tr('mine_index_pages_bitgetRecordOpen'),
    orderSideText(field.line('side')),
    sideTag(field.line('pos_side')).text,
    formatDecimalText(field.value('qty')),
    formatDecimalText(field.value('price')),
  ).join(' ')
}
