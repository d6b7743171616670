import { fieldsOf, readJson } from '@/api/fields'
import { toExchangeSymbol } from '@/market/pair'

/** The most that a range grid may use, in USDT. */
export const rangeGridBudget = (config: unknown) =>
  fieldsOf(fieldsOf(readJson(config)).record('account')).number('margin_limit')

/** The books of a range grid count contracts. Null if its profile doesn't say how many coins one has. */
export function rangeGridCoins(profile: unknown, symbol: string, contracts: number | null): number | null {
  if (!contracts) return contracts
  const settings = Object.entries(fieldsOf(profile).record('symbols')).find(
    ([name]) => toExchangeSymbol(name) === toExchangeSymbol(symbol),
  )?.[1]
  const size = fieldsOf(fieldsOf(settings).record('instrument')).number('contract_size')
  return size && size > 0 ? contracts * size : null
}
