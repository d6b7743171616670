import { getWeexUsdtAvailable } from '@/account/weexBalance'
import { readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import { getSymbolLastPrice } from '@/market/lastPrice'
import { AMOUNT_FIELDS, type StrategyConfigForm } from './form'
import {
  contractSizeOf,
  formatDecimal,
  hasOrderPercent,
  resolveOrderInputMode,
  toOrderPercent,
  type OrderInputMode,
} from './orderInput'

export interface OrderSizeEstimate {
  /** What the share comes to, in USDT. */
  quoteAmount: number
  initialMargin: number | null
  positionSize: number | null
  entryCost: number | null
}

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

/** How large an order is that takes a share of the balance; null when a figure for it is missing. */
export function estimateOrderSize(input: OrderSizeInput): OrderSizeEstimate | null {
  const { mode, availableBalance, percent, symbol } = input
  const quoteAmount = quoteAmountFromPercent(availableBalance, percent)
  if (quoteAmount === null) return null
  const estimate = { quoteAmount, initialMargin: null, positionSize: null, entryCost: null }
  if (mode === 'quote' || mode === 'percent') return { ...estimate, initialMargin: quoteAmount }
  if (mode === 'cost') return { ...estimate, entryCost: quoteAmount }

  const leverage = readNumber(input.leverage) ?? 0
  const price = readNumber(input.latestPrice) ?? 0
  if (leverage <= 0 || price <= 0) return null
  const coins = (quoteAmount * leverage) / price
  return { ...estimate, positionSize: mode === 'contracts' ? coins / contractSizeOf(symbol) : coins }
}

/**
 * Turns a form's share of the balance into the amount that it comes to now, and writes it into the form.
 * Resolves with the reason when that can't be done, and with null otherwise, also for a form without a share.
 */
export async function resolvePercentOrderAmount(form: StrategyConfigForm): Promise<string | null> {
  const { initialMargin, entryCost, orderQuantityPercent: percent, symbol } = form
  const mode = resolveOrderInputMode(form.orderInputMode, undefined, initialMargin, entryCost, percent)
  if (!hasOrderPercent(percent)) return mode === 'percent' ? $tr('strategy_trade_percent_required') : null

  const availableBalance = await getWeexUsdtAvailable().catch(() => null)
  if (availableBalance === null) return $tr('strategy_trade_percent_balance_error')

  const leverage = readNumber(form.leverage) ?? 0
  const amountField = AMOUNT_FIELDS[mode]
  let latestPrice: number | null = null
  if (amountField === 'positionSize') {
    if (leverage <= 0) return null
    latestPrice = await getSymbolLastPrice(symbol).catch(() => null)
    if (latestPrice === null) return $tr('strategy_trade_percent_price_error')
  }

  const estimate = estimateOrderSize({ mode, availableBalance, percent, leverage, latestPrice, symbol })
  const amount = formatDecimal(estimate?.[amountField], mode === 'base' ? 8 : 6)
  if (!(Number(amount) > 0)) return $tr('strategy_trade_percent_amount_invalid')
  form[amountField] = amount
  return null
}
