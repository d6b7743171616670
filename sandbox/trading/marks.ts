import type { Call } from '../call.ts'
import { nowSeconds, priceOf, type Coin } from '../market/coins.ts'
import { HOUR } from '../market/series.ts'
import { scenarioOf } from '../scenarios.ts'
import type { Trade } from './trades.ts'

type OpenTrade = Pick<Trade, 'side' | 'size' | 'entryPrice' | 'margin' | 'pnl' | 'exitPrice'> & { coin: Coin }

/** What the service says of an open position's price, its profit and the return on its margin. */
export function markOf(call: Call, { coin, side, size, entryPrice, margin, pnl, exitPrice }: OpenTrade) {
  const said = (gain: number) => ({ pnl: gain, rate: (gain / margin) * 100 })
  if (scenarioOf(call.world).marks === 'sent') return { price: exitPrice, ...said(pnl) }
  const moved = priceOf(coin, nowSeconds() - HOUR) - entryPrice
  return { price: undefined, ...said(moved * size * (side === 'long' ? 1 : -1)) }
}
