import { fieldsOf, type Fields } from '@/api/fields'
import { findList, isPlainObject } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { formatTime, readTime } from '@/platform/time'
import { readSide, type Side } from '@/strategy/trades/side'
import { MONTH_DAY_TIME, writtenTime } from '@/strategy/trades/writtenTime'

/** A strategy's signal, with what the backtest and the user's own run did with it. */
export interface SignalRecord {
  id: string
  side: Side | null
  /** The length of its candle, such as "15m". */
  timeframe: string
  /** When the candle that confirmed it closed: 05/01 08:05, or "--". */
  time: string
  /** The same as 08:05, and the time of the order that follows; "" if unknown. */
  signalBarTime: string
  displayTime: string
  immediateExecution: boolean
  /** The same in milliseconds. */
  executesAt: number | null
  backtest: SignalStage
  myExecution: SignalStage & {
    /** The time of the user's own order, such as 08:05:09; "" if there is none. */
    clock: string
  }
  comparison: SignalStage & {
    /** The user's own run did something else than the backtest. */
    isException: boolean
  }
  /**
   * More than 1 if several signals were skipped in the same holding period. `groupDetails` contains them, the latest
   * first.
   */
  groupedCount: number
  groupDetails: SignalRecord[]
}

interface SignalStage {
  status: string
  label: string
  briefReason: string
  fullReason: string
}

/** A page of the backtest's signals; null if the reply doesn't say whether there are any. */
export async function fetchBacktestSignals(id: string, query: { page: number; size: number }) {
  const rows = findList(await strategyApi.getBacktestSignals(id, query))
  return rows && mergeHoldingSignalRecords(rows)
}

/** The same, with what the user's own run did with each signal. */
export async function fetchSignalComparisons(id: string, query: { page: number; size: number }) {
  const rows = findList(await strategyApi.getSignalComparisons(id, query))
  return rows?.filter(isPlainObject).map(normalizeSignalRecord)
}

export function normalizeSignalRecord(row: unknown): SignalRecord {
  const field = fieldsOf(row)
  const barAt = field.line('signal_bar_at', 'signal_time', 'bar_at', 'display_signal_at')
  const executionAt = field.line('expected_execution_time', 'display_at', 'display_signal_at')
  const time = writtenTime(barAt, MONTH_DAY_TIME)
  const myExecution = fieldsOf(field.record('my_execution'))
  const comparison = fieldsOf(field.record('comparison'))
  return {
    id: field.id('item_id') || `SIGNAL:${field.id('signal_id') || barAt}`,
    side: readSide(field.line('direction')),
    timeframe: field.line('timeframe'),
    time: time || '--',
    signalBarTime: writtenTime(barAt, '{h}:{i}'),
    displayTime: writtenTime(executionAt, '{h}:{i}'),
    immediateExecution: time !== '' && time === writtenTime(executionAt, MONTH_DAY_TIME),
    executesAt: readTime(writtenTime(executionAt, '{y}-{m}-{d} {h}:{i}:{s}')),
    backtest: readStage(fieldsOf(field.record('backtest'))),
    myExecution: { ...readStage(myExecution), clock: executionClock(myExecution.value('actual_order_at')) },
    comparison: { ...readStage(comparison), isException: isException(comparison) },
    groupedCount: serverGroupSize(field),
    groupDetails: field.list('grouped_signals').filter(isPlainObject).map(buildSignalGroupDetail),
  }
}

const readStage = (field: Fields): SignalStage => ({
  status: field.line('status').toUpperCase(),
  label: field.line('label'),
  briefReason: field.line('brief_reason'),
  fullReason: field.line('full_reason'),
})

const EXCEPTIONS = /^(EXECUTION_FAILED|NO_LIVE_EXECUTION|UNEXPLAINED|UNAVAILABLE)$/i
const isException = (comparison: Fields) =>
  comparison.flag('is_exception') || EXCEPTIONS.test(comparison.line('status'))

const serverGroupSize = (field: Fields) => Math.max(1, Math.trunc(field.number('grouped_count') ?? 1))

/**
 * One signal of a group. If the service has grouped them, the data is at the top level instead of in nested records.
 */
function buildSignalGroupDetail(row: unknown): SignalRecord {
  const field = fieldsOf(row)
  const record = normalizeSignalRecord(row)
  const { backtest, myExecution, comparison } = record
  return {
    ...record,
    backtest: {
      ...backtest,
      status: field.line('status').toUpperCase() || backtest.status,
      label: field.line('label') || backtest.label,
      briefReason: field.line('brief_reason') || backtest.briefReason,
    },
    myExecution: { ...myExecution, label: field.line('my_execution_label') || myExecution.label },
    comparison: { ...comparison, label: field.line('comparison_label') || comparison.label },
  }
}

/**
 * Groups neighbouring signals that the backtest skipped while it held one position. The rows must be in order, the
 * latest first.
 */
export function mergeHoldingSignalRecords(rows: readonly unknown[]): SignalRecord[] {
  const groups: { holding: string; rows: unknown[] }[] = []
  for (const row of rows.filter(isPlainObject)) {
    const holding = holdingGroupKey(row)
    const last = groups.at(-1)
    if (holding && holding === last?.holding) last.rows.push(row)
    else groups.push({ holding, rows: [row] })
  }
  return groups.map(({ rows }) => {
    const record = normalizeSignalRecord(rows[0])
    if (rows.length === 1) return record
    return { ...record, groupedCount: rows.length, groupDetails: rows.map(buildSignalGroupDetail) }
  })
}

/** Identifies the position that was held; "" for any other signal, and for a group that the service has made. */
function holdingGroupKey(row: unknown): string {
  const field = fieldsOf(row)
  const backtest = fieldsOf(field.record('backtest'))
  if (backtest.line('status').toUpperCase() !== 'HOLDING_POSITION' || serverGroupSize(field) > 1) return ''
  return `holding:${fieldsOf(backtest.record('blocking_trade')).id('trade_no') || '*'}`
}

function executionClock(value: unknown): string {
  if (typeof value === 'number')
    return value > 0 ? formatTime(readTime(value) ?? 0, '{h}:{i}:{s}', 'shanghai') : ''
  const [, hour, minute, second = '00'] = /(\d{1,2}):(\d{2})(?::(\d{2}))?/.exec(String(value ?? '')) ?? []
  return hour ? `${hour.padStart(2, '0')}:${minute}:${second}` : ''
}
