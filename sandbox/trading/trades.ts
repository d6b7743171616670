import { priceOf, roundPrice, type Coin } from '../market/coins.ts'
import { ROUND_TIME, roundTimePriceAt } from '../market/series.ts'
import { randomFrom } from '../random.ts'
import { round } from './figures.ts'

/** Everything that decides how a strategy trades. Equal plans make equal trades, whoever runs them. */
export interface Plan {
  seed: number
  coin: Coin
  /** Length of its candles in seconds. */
  timeframe: number
  leverage: number
  /** USDT put into each trade. */
  margin: number
  direction: 'both' | 'long' | 'short'
  /** How often it is right, from 0 to 1. */
  skill: number
  /** Enters again as soon as a trade has ended, so that it always holds something. */
  steady?: boolean
}

export interface Trade {
  /** The number of the plan's chance to trade, counted since 1970. */
  no: number
  side: 'long' | 'short'
  entryTime: number
  exitTime: number
  entryPrice: number
  exitPrice: number
  /** In coins. */
  size: number
  fee: number
  /** Before fees. */
  gross: number
  pnl: number
}

const FEE = 0.00012
const CANDLES_A_TRADE = 16

const known = new Map<string, Map<number, Trade | null>>()

/** Rounds to the cent, so that adding up trades by day or by strategy gives the same sum. */
function settle(plan: Plan, trade: Pick<Trade, 'side' | 'entryPrice' | 'exitPrice'>) {
  const size = (plan.margin * plan.leverage) / trade.entryPrice
  const gross = round((trade.exitPrice - trade.entryPrice) * size * (trade.side === 'long' ? 1 : -1))
  const fee = round((trade.entryPrice + trade.exitPrice) * size * FEE)
  return { size, gross, fee, pnl: round(gross - fee) }
}

/** A skilled plan looks ahead: prices are known for all times, so it is on the right side as often as it should be. */
function makeTrade(plan: Plan, no: number): Trade | null {
  const slot = plan.timeframe * CANDLES_A_TRADE
  const random = randomFrom(plan.seed, no)
  const [wait, length] = plan.steady ? [0, 1] : [random() * 0.15, 0.4 + random() * 0.45]
  const entryTime = Math.floor(((no + wait) * slot) / ROUND_TIME) * ROUND_TIME
  const exitTime = entryTime + Math.ceil((length * slot) / ROUND_TIME) * ROUND_TIME
  const entryPrice = roundPrice(roundTimePriceAt(plan.coin.series, entryTime))
  const exitPrice = roundPrice(roundTimePriceAt(plan.coin.series, exitTime))
  const right = random() < plan.skill
  const side = exitPrice > entryPrice === right ? 'long' : 'short'
  if (plan.direction !== 'both' && plan.direction !== side) return null
  const trade = { side, entryPrice, exitPrice } as const
  return { no, entryTime, exitTime, ...trade, ...settle(plan, trade) }
}

/** The trades that a plan opens from one time up to another, oldest first; the last ones may still be open. */
export function tradesBetween(plan: Plan, from: number, to: number): Trade[] {
  const { seed, coin, timeframe, leverage, margin, direction, skill, steady } = plan
  const key = [seed, coin.pair, timeframe, leverage, margin, direction, skill, steady].join()
  let cache = known.get(key)
  if (!cache) {
    if (known.size > 300) known.clear()
    known.set(key, (cache = new Map()))
  }
  const slot = timeframe * CANDLES_A_TRADE
  const trades: Trade[] = []
  for (let no = Math.floor(from / slot); no * slot < to; no += 1) {
    if (!cache.has(no)) cache.set(no, makeTrade(plan, no))
    const trade = cache.get(no)
    if (trade && trade.entryTime >= from && trade.entryTime < to) trades.push(trade)
  }
  return trades
}

/** A trade that ends, or is looked at, earlier than planned. */
export function cutTrade(plan: Plan, trade: Trade, time: number): Trade {
  const cut = { side: trade.side, entryPrice: trade.entryPrice, exitPrice: priceOf(plan.coin, time) }
  return { ...trade, ...cut, exitTime: time, ...settle(plan, cut) }
}
