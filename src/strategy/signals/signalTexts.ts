import { $tr } from '@/locale'
import { serviceNow } from '@/platform/serviceTime'
import type { SignalRecord } from './signals'

const NOT_FOLLOWED = /HOLDING|SKIPPED|INACTIVE|NOT_OPENED|FAILED/

/** When the order will follow; "" if there will be none, or if it is over. */
export function formatSignalExecutionHint(signal: SignalRecord): string {
  const { displayTime, immediateExecution, executesAt, backtest, myExecution, groupedCount } = signal
  const isSkipped = groupedCount > 1 || NOT_FOLLOWED.test(`${backtest.status} ${myExecution.status}`)
  if (isSkipped || (executesAt ?? 0) <= serviceNow()) return ''
  return immediateExecution
    ? $tr('signalRecordTime.immediateExecution')
    : $tr('signalRecordTime.nextBarExecution', { time: displayTime })
}

/** "3 signals skipped in the same holding period"; "" for a single one. */
export const formatHoldingGroupSummary = ({ groupedCount }: SignalRecord) =>
  groupedCount > 1 ? $tr('signalRecordTime.holdingGroupSummary', { count: groupedCount }) : ''

/** The text that opens and closes a group of signals. */
export const formatHoldingGroupToggle = ({ groupedCount }: SignalRecord, expanded: boolean) =>
  expanded
    ? $tr('signalRecordTime.holdingGroupCollapse')
    : $tr('signalRecordTime.holdingGroupExpand', { count: groupedCount })

/** Why the user's own run did what it did or, if that isn't known, how it compares with the backtest, or why that did. */
export const formatComparisonReason = ({ myExecution, comparison, backtest }: SignalRecord) =>
  myExecution.briefReason || comparison.briefReason || backtest.briefReason || '--'

/** What came while the user's strategy wasn't running, such as before its start, is nobody's fault. */
export const comparisonTone = ({ myExecution, comparison }: SignalRecord) =>
  comparison.isException ? (myExecution.status === 'STRATEGY_INACTIVE' ? undefined : 'down') : 'up'
