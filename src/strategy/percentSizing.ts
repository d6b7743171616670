import { readNumber } from '@/api/fields'
import { contractSizeOf, toOrderPercent, type OrderInputMode } from './orderInput'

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
