/** A strategy as the parts of a page know it that load for themselves. */
export interface StrategyRef {
  id: string
  title: string
  /** In any form: `BTCUSDT` or `BTC/USDT`. */
  symbol: string
  /** The length of its candles, such as "15m". */
  period: string
}
