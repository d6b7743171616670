import { getTradableBalance, missingFunds } from '@/account/weexBalance'
import { $tr } from '@/locale'
import { getSymbolLastPrice } from '@/market/lastPrice'
import { cutDecimal, decimalOf } from '@/ui/decimal'
import { countsCoins } from './coinAmount'
import type { StrategyConfigForm } from './form'
import {
  baseCoinOf,
  contractSizeOf,
  formatOrderPercent,
  hasOrderPercent,
  toOrderPercent,
  type OrderInputMode,
} from './orderSize'

export interface OrderSizeInput {
  mode: OrderInputMode
  availableBalance: unknown
  percent: unknown
  /** Leverage and price matter only for sizes in coins and contracts. */
  leverage?: unknown
  latestPrice?: unknown
  symbol?: string
}

const DECIMALS: Record<OrderInputMode, number> = { base: 6, quote: 2, cost: 2, percent: 6, contracts: 0 }

/**
 * The size of an order that uses a share of the balance, in the unit of its mode. It is never more than the share, and
 * contracts are whole. "" if it can't be calculated.
 */
export function estimateOrderSize(input: OrderSizeInput): string {
  const { mode, percent, symbol } = input
  const available = decimalOf(input.availableBalance)
  if (!available || !decimalOf(percent)) return ''
  const money = available.times(available.lt(0) ? 0 : toOrderPercent(percent)).div(100)
  if (mode !== 'base' && mode !== 'contracts') return cutDecimal(money, DECIMALS[mode])

  const leverage = decimalOf(input.leverage)
  const price = decimalOf(input.latestPrice)
  const size = mode === 'contracts' ? contractSizeOf(symbol) : 1
  if (!leverage?.gt(0) || !price?.gt(0) || !size) return ''
  const units = money.times(leverage).div(price.times(size))
  // For a coin that costs next to nothing, whole coins are enough.
  return cutDecimal(units, units.gte(1000) ? 0 : DECIMALS[mode])
}

/**
 * Calculates the amount for a form's share of the balance, and writes it into the form. Resolves with the reason if
 * that isn't possible, otherwise with null, even if the form has no share. If the account `mayBeEmpty`, that leaves the
 * form without an amount.
 */
export async function resolvePercentOrderAmount(
  form: StrategyConfigForm,
  { mayBeEmpty = false } = {},
): Promise<string | null> {
  const { symbol, leverage, order } = form
  const { mode, percent } = order
  if (!hasOrderPercent(percent)) return mode === 'percent' ? $tr('strategy_trade_percent_required') : null
  const isCounted = countsCoins(order)
  // The form's own check asks for the leverage.
  if (isCounted && !decimalOf(leverage)?.gt(0)) return null

  // The share's amount on another day, or in the author's account, means nothing for this one.
  form.order = { ...order, amount: '' }
  const balance = await getTradableBalance().catch(() => null)
  if (!balance) return $tr('strategy_trade_percent_balance_error')
  const availableBalance = balance.available
  if (availableBalance <= 0)
    return mayBeEmpty ? null : $tr(`strategy.detail.balanceBlock.${missingFunds(balance)}Content`)

  let latestPrice: number | null = null
  if (isCounted) {
    if (mode === 'contracts' && !contractSizeOf(symbol))
      return $tr('strategy_trade_percent_contract_unknown', { coin: baseCoinOf(symbol) })
    latestPrice = await getSymbolLastPrice(symbol).catch(() => null)
    if (latestPrice === null) return $tr('strategy_trade_percent_price_error')
  }

  const sizing = { mode, availableBalance, percent, leverage, latestPrice, symbol }
  const amount = estimateOrderSize(sizing)
  if (!(Number(amount) > 0))
    return mode === 'contracts'
      ? $tr('strategy_trade_percent_contract_missed', { percent: formatOrderPercent(percent) })
      : $tr('strategy_trade_percent_amount_invalid')
  form.order = { ...order, amount }
  return null
}
