import { priceOf, roundPrice, type Coin } from '../market/coins.ts'
import { DAY, HOUR, hourAround, ROUND_TIME, roundTimePriceAt, type Series } from '../market/series.ts'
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
  /** In percent of what it has put in. Without one, it takes its profit on a signal. */
  takeProfit?: number
  /** The most that a trade may lose, in USDT. Without one, it stops on a signal. */
  stopLoss?: number
  /** Ignores signals to close: it holds a position until one of its exits, and opens no other one meanwhile. */
  holds?: boolean
  /** What a martingale adds to a position, in USDT, and how far the price is from the first entry by then, in percent. */
  adds?: { cost: number; at: number }[]
  /** What ends a cycle of a range grid, besides its signals: a gain and a loss in USDT, and a time in seconds. */
  limits?: { gain: number; loss: number; time: number }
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
  /** The price at which it takes its profit; null if it waits for a signal. */
  target: number | null
  /** The price at which it stops; null if it waits for a signal. */
  stop: number | null
  endedBy: 'take_profit' | 'stop_loss' | 'signal' | 'manual'
  fee: number
  /** Before fees. */
  gross: number
  pnl: number
}

const FEE = 0.00012
const CANDLES_A_TRADE = 16
/** Nobody waits longer for an exit. */
const LONGEST_HOLD = 14 * DAY
/** Of what it has put in. A strategy without a stop gives up here, before the exchange closes its position. */
const MOST_LOST = 0.8

const known = new Map<string, Map<number, Trade | null>>()

type Position = Pick<Trade, 'side' | 'batches' | 'size' | 'margin' | 'entryPrice' | 'target' | 'stop'>

/** What a trade holds after some entries. */
function positionOf({ takeProfit, stopLoss }: Plan, side: Trade['side'], batches: Batch[]): Position {
  let [size, cost, margin] = [0, 0, 0]
  for (const batch of batches) {
    size += batch.size
    cost += batch.size * batch.price
    margin += batch.margin
  }
  const held = { side, size, margin, entryPrice: roundPrice(cost / size) }
  return {
    ...held,
    batches,
    target: takeProfit ? lossPrice(held, (-margin * takeProfit) / 100) : null,
    stop: stopLoss ? lossPrice(held, stopLoss) : null,
  }
}

/** Rounds to the cent, so that adding up trades by day or by strategy gives the same sum. */
function settle(
  position: Position,
  exitTime: number,
  exitPrice: number,
  endedBy: Trade['endedBy'] = 'signal',
) {
  const cost = position.batches.reduce((sum, batch) => sum + batch.size * batch.price, 0)
  const worth = exitPrice * position.size
  const gross = round((worth - cost) * (position.side === 'long' ? 1 : -1))
  const fee = round((worth + cost) * FEE)
  return { ...position, exitTime, exitPrice, gross, fee, pnl: round(gross - fee), endedBy }
}

/** The entry that opens a position, and those that a martingale may add. */
function levelsOf({ margin, leverage, adds = [] }: Plan, side: Trade['side'], time: number, first: number) {
  const level = (cost: number, price: number, reached: number): Batch => ({
    time: reached,
    price,
    size: (cost * leverage) / price,
    margin: cost,
  })
  const away = (percent: number) => roundPrice(first * (1 + (side === 'long' ? -percent : percent) / 100))
  return [level(margin, first, time), ...adds.map(({ cost, at }) => level(cost, away(at), Infinity))]
}

/** The first round time at which the price is no longer between two others; Infinity if it stays there until the end. */
function timeOutside(series: Series, low: number, high: number, from: number, until: number): number {
  let time = from
  while (time <= until) {
    const hour = hourAround(series, time)
    if (hour.low > low && hour.high < high) {
      time = hour.time + HOUR
      continue
    }
    const price = roundTimePriceAt(series, time)
    if (price <= low || price >= high) return time
    time += ROUND_TIME
  }
  return Infinity
}

/** Follows the price until it reaches an exit, or until a signal ends the trade. */
function follow(plan: Plan, side: Trade['side'], levels: Batch[], signalTime: number) {
  const { series } = plan.coin
  const isLong = side === 'long'
  // Without signals to close, only its user is left.
  const otherwise = plan.holds ? 'manual' : 'signal'
  let reached = 1
  let position = positionOf(plan, side, levels.slice(0, reached))
  let { time } = levels[0]
  for (;;) {
    const { target, stop, margin } = position
    const last = stop ?? lossPrice(position, margin * MOST_LOST)!
    const next = levels[reached]?.price
    const [low, high] = isLong
      ? [Math.max(last, next ?? 0), target ?? Infinity]
      : [target ?? 0, Math.min(last, next ?? Infinity)]
    time = timeOutside(series, low, high, time, signalTime)
    if (time === Infinity) break
    const price = roundTimePriceAt(series, time)
    if (next && (isLong ? price <= next : price >= next)) {
      levels[reached].time = time
      reached += 1
      position = positionOf(plan, side, levels.slice(0, reached))
    } else if (target && (isLong ? price >= target : price <= target))
      return settle(position, time, target, 'take_profit')
    else return settle(position, time, last, stop ? 'stop_loss' : otherwise)
  }
  return settle(position, signalTime, roundPrice(roundTimePriceAt(series, signalTime)), otherwise)
}

/**
 * A trade whose strategy is paused: nothing is added to it any more, and only its exits close it, or the next signal
 * once the strategy runs again. Until then, its end is Infinity.
 */
export function leaveTrade(plan: Plan, trade: Trade, from: number, signalTime: number, now: number): Trade {
  const { side, entryTime } = trade
  const levels = trade.levels.map((level) => (level.time > from ? { ...level, time: Infinity } : level))
  const left = { ...trade, levels }
  const position = positionOf(
    plan,
    side,
    levels.filter(({ time }) => time <= from),
  )
  const { gain = 0, loss = 0, time: longest = Infinity } = plan.limits ?? {}
  const target = position.target ?? (gain && lossPrice(position, -gain))
  const stop = position.stop ?? (loss && lossPrice(position, loss))
  const end = Math.min(signalTime, entryTime + longest)
  const [low, high] = side === 'long' ? [stop || 0, target || Infinity] : [target || 0, stop || Infinity]
  const first = (Math.floor(from / ROUND_TIME) + 1) * ROUND_TIME
  const time = timeOutside(plan.coin.series, low, high, first, Math.min(end, now))
  if (time === Infinity) return end > now ? { ...left, exitTime: Infinity } : cutTrade(plan, left, end)
  const isWon = roundTimePriceAt(plan.coin.series, time) >= high === (side === 'long')
  return {
    ...left,
    ...(isWon ? settle(position, time, target!, 'take_profit') : settle(position, time, stop!, 'stop_loss')),
  }
}

/** A skilled plan looks ahead: prices are known for all times, so it is on the right side as often as it should be. */
function makeTrade(plan: Plan, no: number): Trade | null {
  if (plan.margin === 0) return null
  const { timeframe, steady, coin, skill, direction, holds } = plan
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
  const open = (way: Trade['side']) => {
    const levels = levelsOf(plan, way, entryTime, entryPrice)
    return {
      no,
      entryTime,
      levels,
      ...follow(plan, way, levels, holds ? entryTime + LONGEST_HOLD : exitTime),
    }
  }
  const trade = open(side)
  // One that always holds something needs a trade that lasts.
  const endsEarly = steady && direction === 'both' && trade.exitTime < exitTime
  return endsEarly ? open(side === 'long' ? 'short' : 'long') : trade
}

/** Where a position has lost an amount; null if the exchange would close it before. */
const lossPrice = (
  { side, entryPrice, size, margin }: Pick<Trade, 'side' | 'entryPrice' | 'size' | 'margin'>,
  loss: number,
) => (loss < margin * 0.9 ? roundPrice(entryPrice + (side === 'long' ? -loss : loss) / size) : null)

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
  let free = from
  for (let no = Math.floor(from / slot); no * slot < to; no += 1) {
    if ((no + 1) * slot < free) continue
    if (!cache.has(no)) cache.set(no, makeTrade(plan, no))
    const trade = cache.get(no)
    if (!trade || trade.entryTime < free || trade.entryTime >= to) continue
    trades.push(trade)
    if (plan.holds) free = trade.exitTime
  }
  return trades
}

/** A trade that ends, or is looked at, earlier than planned. */
export function cutTrade(plan: Plan, trade: Trade, time: number): Trade {
  const reached = trade.levels.filter((batch) => batch.time <= time)
  return { ...trade, ...settle(positionOf(plan, trade.side, reached), time, priceOf(plan.coin, time)) }
}
