import { readNumber } from '@/api/fields'
import type { StrategyConfigForm } from './form'
import { countsCoins } from './coinAmount'
import { contractSizeOf } from './orderSize'

/** The worth of one order in USDT and in coins. Null if that can't be calculated. */
interface OrderWorth {
  margin: number | null
  position: number | null
  coins: number | null
}

export function orderWorth(
  { order, leverage, symbol }: Pick<StrategyConfigForm, 'order' | 'leverage' | 'symbol'>,
  price: number | null,
): OrderWorth {
  const size = positive(order.amount)
  const times = positive(leverage)
  if (countsCoins(order)) {
    const one = order.mode === 'contracts' ? (contractSizeOf(symbol) ?? null) : 1
    const coins = size && one && size * one
    const position = coins && price && coins * price
    return { coins, position, margin: position && times && position / times }
  }
  const position = size && times && size * times
  return { margin: size, position, coins: position && price && position / price }
}

/** This percentage of what one order puts in; null if that is counted in coins, because their price moves. */
export function shareOfOrder(form: Parameters<typeof orderWorth>[0], percent: string): number | null {
  const { margin } = orderWorth(form, null)
  const share = positive(percent)
  return margin && share && (margin * share) / 100
}

function positive(value: string): number | null {
  const number = readNumber(value) ?? 0
  return number > 0 ? number : null
}
