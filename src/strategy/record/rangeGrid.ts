import { fieldsOf, readJson } from '@/api/fields'

const MODEL = 'range_grid_v1'

/** A range grid's profile as its strategy's record has it. */
export const rangeGridConfig = (profile: object) => ({ execution_model: MODEL, ...profile })

/** Whether a martingale configuration, or its JSON text, runs a two-way grid over several coins. */
export const isRangeGrid = (config: unknown) => fieldsOf(readJson(config)).value('execution_model') === MODEL

/** The coins of a range grid, such as BTCUSDT; empty for any other strategy. */
export const rangeGridSymbols = (config: unknown): string[] =>
  isRangeGrid(config) ? Object.keys(fieldsOf(readJson(config)).record('symbols')) : []

/** The leverage of a range grid, such as 5x; "" for any other strategy. */
export function rangeGridLeverage(config: unknown): string {
  const coins = isRangeGrid(config) ? Object.values(fieldsOf(readJson(config)).record('symbols')) : []
  const known = coins.flatMap((coin) => fieldsOf(coin).line('leverage') || [])
  return [...new Set(known)].map((leverage) => `${leverage}x`).join(' · ')
}
