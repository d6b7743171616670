import type { Query } from '@/platform/pages'

/** Everything that a part of a page needs to load its own data about a strategy. */
export interface StrategyRef {
  id: string
  title: string
  /** In any form: `BTCUSDT` or `BTC/USDT`. */
  symbol: string
  /** The length of its candles, such as "15m". */
  period: string
}

/** With everything that is known about it. */
export const strategyRefOf = (
  id: string,
  { title = '', symbol = '', period = '' }: Partial<StrategyRef> = {},
): StrategyRef => ({ id, title, symbol, period })

/** The strategy's id in a page's address; "" if there is none. */
export const readStrategyId = ({ id, strategyId, strategy_id }: Query) =>
  (id || strategyId || strategy_id || '').trim()
