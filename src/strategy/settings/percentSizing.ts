import { getWeexUsdtAvailable } from '@/account/weexBalance'
import { readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import { getSymbolLastPrice } from '@/market/lastPrice'
import { formatDecimal } from '@/ui/decimal'
import type { StrategyConfigForm } from './form'
import { contractSizeOf, hasOrderPercent, toOrderPercent, type OrderInputMode } from './orderSize'

export interface OrderSizeInput {
  mode: OrderInputMode
  availableBalance: unknown
  percent: unknown
  /** Leverage and price count only for sizes in coins and contracts. */
  leverage?: unknown
  latestPrice?: unknown
  symbol?: string
}

/** The share of a balance in USDT; null when either is no number. */
export function quoteAmountFromPercent(balance: unknown, percent: unknown): number | null {
  const available = readNumber(balance)
  if (available === undefined || readNumber(percent) === undefined) return null
  return Math.max(0, (available * toOrderPercent(percent)) / 100)
}

/**
 * How large an order is that takes a share of the balance, in the unit of its mode; null when a figure for it is
 * missing.
 */
export function estimateOrderSize(input: OrderSizeInput): number | null {
  const { mode, availableBalance, percent, symbol } = input
  const quoteAmount = quoteAmountFromPercent(availableBalance, percent)
  if (quoteAmount === null || (mode !== 'base' && mode !== 'contracts')) return quoteAmount

  const leverage = readNumber(input.leverage) ?? 0
  const price = readNumber(input.latestPrice) ?? 0
  if (leverage <= 0 || price <= 0) return null
  const coins = (quoteAmount * leverage) / price
  return mode === 'contracts' ? coins / contractSizeOf(symbol) : coins
}

/**
 * Turns a form's share of the balance into the amount that it comes to now, and writes it into the form.
 * Resolves with the reason when that can't be done, and with null otherwise, also for a form without a share.
 */
export async function resolvePercentOrderAmount(form: StrategyConfigForm): Promise<string | null> {
  const { symbol, leverage, order } = form
  const { mode, percent } = order
  if (!hasOrderPercent(percent)) return mode === 'percent' ? $tr('strategy_trade_percent_required') : null

  const availableBalance = await getWeexUsdtAvailable().catch(() => null)
  if (availableBalance === null) return $tr('strategy_trade_percent_balance_error')

  let latestPrice: number | null = null
  if (mode === 'base' || mode === 'contracts') {
    if (!((readNumber(leverage) ?? 0) > 0)) return null
    latestPrice = await getSymbolLastPrice(symbol).catch(() => null)
    if (latestPrice === null) return $tr('strategy_trade_percent_price_error')
  }

  const size = estimateOrderSize({ mode, availableBalance, percent, leverage, latestPrice, symbol })
  const amount = formatDecimal(size, mode === 'base' ? 8 : 6)
  if (!(Number(amount) > 0)) return $tr('strategy_trade_percent_amount_invalid')
  form.order = { ...order, amount }
  return null
}
