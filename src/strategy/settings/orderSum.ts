import { readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import { formatNumber, trimZeros, withUnit } from '@/ui/format'
import type { StrategyConfigForm } from './form'
import { baseCoinOf, formatOrderPercent, hasOrderPercent, type OrderSize } from './orderSize'
import { orderWorth } from './orderWorth'

/** How many orders or positions can have their money in play at once. A limit of 0 is none. */
export interface PlayLimit {
  of: 'orders' | 'positions'
  count: number
}

type Limits = Partial<Pick<StrategyConfigForm, 'tradeMode' | 'maxPositions' | 'maxOrders'>>

/** Positions with margins of their own are counted themselves; where they share it, the orders are. */
export function playLimit({ tradeMode, maxPositions, maxOrders }: Limits): PlayLimit | undefined {
  const isSeparated = hasOwnMargins(tradeMode)
  if (!isSeparated && !tradeMode?.endsWith('_combined')) return undefined
  const count = readNumber(isSeparated ? maxPositions : maxOrders)
  return count === undefined ? undefined : { of: isSeparated ? 'positions' : 'orders', count }
}

/** Each position of the strategy has its own margin. The limit of its orders then has no meaning. */
export const hasOwnMargins = (tradeMode = '') => tradeMode.endsWith('_separated')

const LIMITED = { orders: 'strategy_sum_orders', positions: 'strategy_sum_positions' }
const UNLIMITED = { orders: 'strategy_sum_any_orders', positions: 'strategy_sum_any_positions' }

/** What can be in play at once, if `amount` is what each order puts in: "60 USDT each, up to 10 orders". */
export function inPlay(amount: string, limit: PlayLimit | undefined): string {
  if (!limit || limit.count === 1 || amount === '--') return amount
  const { of, count } = limit
  return $tr((count ? LIMITED : UNLIMITED)[of], { amount, count })
}

/**
 * How much a strategy puts in, in USDT, with its leverage: "50 contracts ≈ 5.30 USDT · 10x". If the price or the size
 * of a contract isn't known, the USDT are "--".
 */
export const orderSum = (form: SummedForm, price: number | null): string =>
  withLeverage(moneyInPlay(form, price), form.leverage)

type SummedForm = Pick<StrategyConfigForm, 'symbol' | 'order' | 'leverage'> & Limits

/** The same without the leverage. */
export const moneyInPlay = (form: SummedForm, price: number | null): string =>
  sumText(orderWorth(form, price).margin, '', countedAmount(form.order, form.symbol), playLimit(form))

/** `counted` is the user's own amount if it isn't in USDT, such as a share. */
export function sumText(usdt: unknown, leverage: string, counted = '', limit?: PlayLimit): string {
  const money = formatNumber(usdt)
  const amount = counted ? `${counted} ≈ ${withUnit(money, ' USDT')}` : withUnit(trimZeros(money), ' USDT')
  return withLeverage(inPlay(amount, limit), leverage)
}

const withLeverage = (sum: string, leverage: string) =>
  leverage.trim() ? `${sum} · ${leverage.trim()}x` : sum

/** The name of the sum: without a limit, it is only what each order puts in. */
export const sumLabel = (limit: PlayLimit | undefined) =>
  limit ? 'strategy_sum_in_play' : 'strategy_start_plan_amount'

/** The size of an order as the user has entered it, with its unit: "300 USDT", "25%". */
export const orderText = ({ order, symbol }: Pick<StrategyConfigForm, 'order' | 'symbol'>) =>
  countedAmount(order, symbol) || withUnit(trimZeros(formatNumber(order.amount)), ' USDT')

/** The user's own amount, if there is one and it isn't in USDT. In an empty account, a share is all that is known. */
function countedAmount({ mode, amount, percent }: OrderSize, symbol: string): string {
  if (mode === 'percent' || !amount) return hasOrderPercent(percent) ? formatOrderPercent(percent) : ''
  if (mode === 'base') return `${amount} ${baseCoinOf(symbol)}`
  if (mode !== 'contracts') return ''
  return $tr('strategy_sum_contracts', {
    count: trimZeros(formatNumber(amount)),
  })
}
