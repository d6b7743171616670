import { readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import { isMartingale } from '@/strategy/record/strategyKind'
import { formatTrimmedNumber } from '@/ui/format'
import type { StrategyConfigForm, StrategyForm } from './form'
import type { ExitMode } from './options'

/** The gain and the loss at which a position closes by itself, in percent; "0" if it doesn't. */
export interface Exits {
  takeProfit: string
  stopLoss: string
}

export const NO_EXITS: Readonly<Exits> = { takeProfit: '0', stopLoss: '0' }

const [TAKE_PROFIT_ONLY, STOP_LOSS_ONLY] = [{ stopLoss: '0' }, { takeProfit: '0' }]

/** The service's modes, with the exits that each one switches off. */
const LEFT_OUT: Record<string, Partial<Exits>> = {
  take_profit: TAKE_PROFIT_ONLY,
  tp_only: TAKE_PROFIT_ONLY,
  stop_loss: STOP_LOSS_ONLY,
  sl_only: STOP_LOSS_ONLY,
  none: NO_EXITS,
  signal: NO_EXITS,
}

/** Whether its percentages say all about its exits. Other modes are by signal, or follow the price. */
export const isByPercent = (mode = '') =>
  ['', 'both'].includes(mode.trim().toLowerCase()) || (!isBySignal(mode) && !!exitsLeftOut(mode))

/** If the mode switches an exit off, its percentage doesn't matter. */
export const exitsLeftOut = (mode = '') => LEFT_OUT[mode.trim().toLowerCase()]

/** The mode for these percentages. */
export function tpSlMode(takeProfit: number | undefined, stopLoss: number | undefined): string | undefined {
  if (takeProfit === undefined || stopLoss === undefined) return undefined
  if (takeProfit > 0) return stopLoss > 0 ? 'both' : 'tp_only'
  return stopLoss > 0 ? 'sl_only' : 'none'
}

export type ExitSource = Pick<StrategyForm, 'form' | 'tpSlMode' | 'engine'>

/**
 * What becomes of positions in a new strategy or a test that is made from this one. Their percentages have no mode "by
 * signal", so this one has to say it. Where no percentage applies, signals are all that can close a position.
 */
export function exitModeOfCopy(strategy: ExitSource): ExitMode {
  const mode = strategy.form.exitExecutionMode || defaultExitMode(strategy)
  return mode === 'exchange_tpsl' && isBySignal(strategy.tpSlMode) ? 'signal_close' : mode
}

/** For a strategy that doesn't say what becomes of its positions. A martingale has exits of its own. */
export const defaultExitMode = ({ form: { takeProfit, stopLoss }, engine }: ExitSource): ExitMode =>
  isMartingale(engine) || [takeProfit, stopLoss].some((exit) => (readNumber(exit) ?? 0) > 0)
    ? 'exchange_tpsl'
    : 'signal_close'

/** Without percentages, its signals still close positions. */
export const isBySignal = (mode = '') => mode.trim().toLowerCase() === 'signal'

/** What a share of the margin means for the price: with a leverage of 10, 80 % are reached after 8 %. */
export function priceMove(percent: number, leverage: string): string {
  const move = percent / Number(leverage)
  return move > 0 && Number.isFinite(move) ? formatTrimmedNumber(move, 3) : ''
}

/** In percent of its worth: what exchanges want to be left of a position's margin, or they liquidate it. */
const LEAST_MARGIN = 0.4

/** Whether a position is liquidated before it has lost `percent` of its own margin. */
export const isAfterLiquidation = (percent: number, leverage: unknown) =>
  percent > 0 && percent + LEAST_MARGIN * (readNumber(leverage) ?? 0) >= 100

/** Whether a strategy's stop loss is of no use. With cross margin, the whole account stands in for a position. */
export const hasLateStop = ({ stopLoss, leverage, tradeMode }: Partial<StrategyConfigForm>) =>
  !!tradeMode?.startsWith('isolated') && isAfterLiquidation(readNumber(stopLoss) ?? 0, leverage)

/** "" if it isn't known. In a mode of the service's own, such as one that follows the price, the percentage isn't all. */
export function exitText(percent = '', mode = ''): string {
  if (isBySignal(mode)) return $tr('strategy_exit_by_signal')
  if (!percent) return ''
  const isNone = readNumber(percent) === 0
  if (isByPercent(mode)) return isNone ? $tr('strategy_exit_none') : `${percent}%`
  return isNone ? mode.trim() : `${percent}% (${mode.trim()})`
}
