import { fieldsOf, readNumber } from '@/api/fields'
import { compactBody, firstDefined, isPlainObject, unwrapData } from '@/api/reply'
import { formatTime, readTime } from '@/platform/time'
import { readTradeSettings, timeOfDay, toNumberText, type StrategyConfigForm } from './form'
import { compactPayload, engineSettings, mergeStrategyConfig, tradeSettings } from './payload'

/** A strategy's configuration with what a backtest adds to it. */
export interface BacktestForm extends StrategyConfigForm {
  /** Over a number of candles, or over a range of time. */
  backtestMode: 'kline' | 'time'
  klineCount: string
  initCash: string
  /** In milliseconds. */
  backtestStart: number
  backtestEnd: number
}

/** An earlier backtest as a form; only what it has. */
export function normalizeBacktestForm(reply: unknown): Partial<BacktestForm> {
  const row = unwrapData(reply)
  if (!isPlainObject(row)) return {}
  const field = fieldsOf(row)
  const mode = field.line('backtest_mode').toLowerCase()
  return compactBody<Partial<BacktestForm>>({
    ...readTradeSettings(field),
    // Here `start_time` is the start of the tested range, not of the daily window.
    startTime: timeOfDay(field.value('run_time_start')),
    endTime: timeOfDay(field.value('run_time_end')),
    feeRate: toNumberText(field.value('fee_rate')),
    initCash: toNumberText(field.value('init_cash')),
    backtestMode: mode.includes('time') ? 'time' : mode.includes('kline') ? 'kline' : undefined,
    klineCount: toNumberText(field.value('kline_count')),
    backtestStart: field.time('start_time', 'backtest_start_time') ?? undefined,
    backtestEnd: field.time('end_time', 'backtest_end_time') ?? undefined,
  })
}

/** The body that starts a backtest. The service tests without fees. */
export function buildBacktestPayload(input: object = {}) {
  const merged = mergeStrategyConfig(input)
  const field = fieldsOf(merged)
  const ranged = /^time(_range)?$/i.test(field.line('backtest_mode'))
  return compactPayload({
    ...tradeSettings(field),
    init_cash: field.number('init_cash') ?? 500,
    fee_rate: 0,
    backtest_mode: ranged ? 'time_range' : 'kline_count',
    ...(ranged
      ? {
          start_time: formatBacktestTime(
            firstDefined(merged.start_time, field.value('backtestStartTime', 'backtestStart')),
          ),
          end_time: formatBacktestTime(
            firstDefined(merged.end_time, field.value('backtestEndTime', 'backtestEnd')),
          ),
        }
      : { kline_count: readNumber(field.value('kline_count')) ?? 500 }),
    ...engineSettings(field),
  })
}

/** Local time without a zone. */
export function formatBacktestTime(value: unknown): string | undefined {
  const time = readTime(value)
  return time === null ? undefined : formatTime(time, '{y}-{m}-{d}T{h}:{i}:{s}')
}
