import { fieldsOf, readNumber } from '@/api/fields'
import { compactBody, isPlainObject, unwrapData } from '@/api/reply'
import { serviceNow } from '@/platform/serviceTime'
import { formatTime, readTime } from '@/platform/time'
import { decimalText } from '@/ui/decimal'
import { exitModeOfCopy, exitsLeftOut, type ExitSource } from './exits'
import { readTradeSettings, timeOfDay, type StrategyConfigForm } from './form'
import { changeOrderMode, readOrderSize, type OrderSize } from './orderSize'
import { compactPayload, NEW_STRATEGY, settingsBody, type StrategyToSave } from './payload'
import { DEFAULT_START_FORM } from './startForm'

/** A strategy's settings, with those that only a backtest has. */
export interface BacktestForm extends StrategyConfigForm {
  /** Either a number of candles or a period. */
  backtestMode: 'kline' | 'time'
  klineCount: string
  initCash: string
  /** In milliseconds. */
  backtestStart: number
  backtestEnd: number
}

/** The service tests with no less. */
export const LEAST_CASH = 10

const MONTH = 30 * 86_400_000

/** The initial settings of a backtest. */
export const newBacktest = (now = serviceNow()): BacktestForm => ({
  ...DEFAULT_START_FORM,
  maxOrders: '1',
  maxLossStreak: '0',
  backtestMode: 'kline',
  klineCount: '500',
  initCash: '500',
  backtestStart: now - MONTH,
  backtestEnd: now,
})

/** A strategy's own settings, for a test. */
export function backtestOf(strategy: ExitSource): BacktestForm {
  const form = { ...newBacktest(), ...compactBody(strategy.form) }
  return { ...form, order: testedOrder(form.order), exitExecutionMode: exitModeOfCopy(strategy) }
}

/** The settings of an earlier backtest, as far as it has them. */
export function normalizeBacktestForm(reply: unknown): Partial<BacktestForm> {
  const row = unwrapData(reply)
  if (!isPlainObject(row)) return {}
  const field = fieldsOf(row)
  const mode = field.line('backtest_mode').toLowerCase()
  return compactBody<Partial<BacktestForm>>({
    ...readTradeSettings(field),
    ...exitsLeftOut(field.line('tp_sl_mode')),
    order: readOrderSize(row),
    // Here `start_time` is the start of the tested period, not of the daily trading hours.
    startTime: timeOfDay(field.value('run_time_start')),
    endTime: timeOfDay(field.value('run_time_end')),
    feeRate: decimalText(field.value('fee_rate')),
    initCash: decimalText(field.value('init_cash')),
    backtestMode: mode.includes('time') ? 'time' : mode.includes('kline') ? 'kline' : undefined,
    klineCount: decimalText(field.value('kline_count')),
    backtestStart: field.time('start_time', 'backtest_start_time') ?? undefined,
    backtestEnd: field.time('end_time', 'backtest_end_time') ?? undefined,
  })
}

/** A run has no balance to take a share of, so it tests the amount that the share came to. */
export const testedOrder = (order: OrderSize): OrderSize =>
  order.mode === 'percent' ? changeOrderMode(order, 'quote') : { ...order, percent: '' }

/** The body that starts a backtest. The service tests without fees. */
export function buildBacktestPayload(
  form: Partial<BacktestForm> & Pick<StrategyToSave, 'filters' | 'engine'> = {},
) {
  return compactPayload({
    exchange: 'WEEX',
    ...settingsBody(form, NEW_STRATEGY),
    init_cash: readNumber(form.initCash) ?? 500,
    fee_rate: 0,
    ...(form.backtestMode === 'time'
      ? {
          backtest_mode: 'time_range',
          start_time: formatBacktestTime(form.backtestStart),
          end_time: formatBacktestTime(form.backtestEnd),
        }
      : { backtest_mode: 'kline_count', kline_count: readNumber(form.klineCount) ?? 500 }),
  })
}

/** By the service's clock, and without a zone, as the service reads it. */
export function formatBacktestTime(value: unknown): string | undefined {
  const time = readTime(value)
  return time === null ? undefined : formatTime(time, '{y}-{m}-{d}T{h}:{i}:{s}', 'shanghai')
}
