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
  ladder?: Ladder
}

/** How a martingale adds to a position that the price moves against, and when it closes everything. */
export interface Ladder {
  /** USDT of each further batch, and how far the price is from the first one by then, in percent. */
  adds: { cost: number; at: number }[]
  /** In percent of what it has put in. */
  takeProfit: number
}

/** One of the entries that build a position. */
export interface Batch {
  /** Infinity if the price doesn't get there. */
  time: number
  price: number
  /** In coins. */
  size: number
  /** In USDT. */
  margin: number
}

export interface Trade {
  /** The number of the plan's chance to trade, counted since 1970. */
  no: number
  side: 'long' | 'short'
  entryTime: number
  exitTime: number
  /** The average of its batches. */
  entryPrice: number
  exitPrice: number
  /** Most positions have only one. A martingale has more, if the price gets there. */
  levels: Batch[]
  /** The levels that it has reached. */
  batches: Batch[]
  /** In coins. */
  size: number
  /** USDT that it ties up. */
  margin: number
  /** Where a martingale takes its profit. */
  target?: number
  fee: number
  /** Before fees. */
  gross: number
  pnl: number
}

const FEE = 0.00012
const CANDLES_A_TRADE = 16

const known = new Map<string, Map<number, Trade | null>>()

/** Rounds to the cent, so that adding up trades by day or by strategy gives the same sum. */
function settle(plan: Plan, side: Trade['side'], levels: Batch[], exitTime: number, exitPrice: number) {
  const batches = levels.filter((batch) => batch.time <= exitTime)
  let [size, cost, margin] = [0, 0, 0]
  for (const batch of batches) {
    size += batch.size
    cost += batch.size * batch.price
    margin += batch.margin
  }
  const gross = round((exitPrice * size - cost) * (side === 'long' ? 1 : -1))
  const fee = round((exitPrice * size + cost) * FEE)
  return {
    exitTime,
    exitPrice,
    entryPrice: roundPrice(cost / size),
    levels,
    batches,
    size,
    margin,
    gross,
    fee,
    pnl: round(gross - fee),
    target: targetOf(plan, side, cost / size),
  }
}

function targetOf({ ladder, leverage }: Plan, side: Trade['side'], price: number): number | undefined {
  const gain = ladder && ladder.takeProfit / 100 / leverage
  return gain && roundPrice(price * (1 + (side === 'long' ? gain : -gain)))
}

/** The entry that opens a position, and those that a martingale may add. */
function levelsOf({ margin, leverage, ladder }: Plan, side: Trade['side'], time: number, first: number) {
  const level = (cost: number, price: number, reached: number): Batch => ({
    time: reached,
    price,
    size: (cost * leverage) / price,
    margin: cost,
  })
  const away = (percent: number) => roundPrice(first * (1 + (side === 'long' ? -percent : percent) / 100))
  const adds = ladder?.adds.map(({ cost, at }) => level(cost, away(at), Infinity)) ?? []
  return [level(margin, first, time), ...adds]
}

/** Finds out when a martingale reaches its levels, and whether it reaches its target before the time is over. */
function climb(plan: Plan, side: Trade['side'], levels: Batch[], latest: number) {
  const turn = side === 'long' ? 1 : -1
  const [{ time: start, price: first }] = levels
  let { target } = settle(plan, side, levels, start, first)
  let reached = 1
  for (let time = start; time < latest; time += ROUND_TIME) {
    const price = roundTimePriceAt(plan.coin.series, time)
    while (reached < levels.length && (price - levels[reached].price) * turn <= 0) {
      levels[reached].time = time
      reached += 1
      target = settle(plan, side, levels, time, price).target
    }
    if (target && (price - target) * turn >= 0) return settle(plan, side, levels, time, target)
  }
  return undefined
}

/** A skilled plan looks ahead: prices are known for all times, so it is on the right side as often as it should be. */
function makeTrade(plan: Plan, no: number): Trade | null {
  const { timeframe, steady, coin, skill, direction, ladder } = plan
  const slot = timeframe * CANDLES_A_TRADE
  const random = randomFrom(plan.seed, no)
  const [wait, length] = steady ? [0, 1] : [random() * 0.15, 0.4 + random() * 0.45]
  const entryTime = Math.floor(((no + wait) * slot) / ROUND_TIME) * ROUND_TIME
  const exitTime = entryTime + Math.ceil((length * slot) / ROUND_TIME) * ROUND_TIME
  const entryPrice = roundPrice(roundTimePriceAt(coin.series, entryTime))
  const exitPrice = roundPrice(roundTimePriceAt(coin.series, exitTime))
  const right = random() < skill
  const side = exitPrice > entryPrice === right ? 'long' : 'short'
  if (direction !== 'both' && direction !== side) return null
  const levels = levelsOf(plan, side, entryTime, entryPrice)
  const end = ladder && climb(plan, side, levels, exitTime)
  return { no, side, entryTime, ...(end ?? settle(plan, side, levels, exitTime, exitPrice)) }
}

/** Where a position has lost an amount; null if the exchange would close it before. */
export const lossPrice = ({ side, entryPrice, size, margin }: Trade, loss: number) =>
  loss < margin * 0.9 ? roundPrice(entryPrice + (side === 'long' ? -loss : loss) / size) : null

/** The trades that a plan opens from one time up to another, oldest first; the last ones may still be open. */
export function tradesBetween(plan: Plan, from: number, to: number): Trade[] {
  const key = JSON.stringify({ ...plan, coin: plan.coin.pair })
  let cache = known.get(key)
  if (!cache) {
    if (known.size > 300) known.clear()
    known.set(key, (cache = new Map()))
  }
  const slot = plan.timeframe * CANDLES_A_TRADE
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
  return { ...trade, ...settle(plan, trade.side, trade.levels, time, priceOf(plan.coin, time)) }
}
