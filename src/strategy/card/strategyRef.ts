import type { Query } from '@/platform/pages'

/** A strategy as the parts of a page know it that load for themselves. */
export interface StrategyRef {
  id: string
  title: string
  /** In any form: `BTCUSDT` or `BTC/USDT`. */
  symbol: string
  /** The length of its candles, such as "15m". */
  period: string
}

/** With as much as is known of it. */
export const strategyRefOf = (
  id: string,
  { title = '', symbol = '', period = '' }: Partial<StrategyRef> = {},
): StrategyRef => ({ id, title, symbol, period })

/** The id of the strategy that a page's address names; "" without one. */
export const readStrategyId = ({ id, strategyId }: Query) => (id || strategyId || '').trim()
