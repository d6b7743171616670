import { bell, randomFrom } from '../random.ts'

/**
 * The price of a coin as a pure function of time. Each week has its own bar. Every longer bar is split into the
 * shorter ones that make it up, down to the second, always in the same way. So bars of all lengths agree with each
 * other, and nothing has to be stored.
 */
export interface Bar {
  /** Start, in seconds since 1970 in UTC. */
  time: number
  open: number
  high: number
  low: number
  close: number
  volume: number
}

export interface Series {
  seed: number
  /** The price around which the coin moves over the years. */
  base: number
  /** How far it moves in a week, as a share of its price. */
  restless: number
  /** Coins traded in a usual week. */
  weeklyVolume: number
}

export const MINUTE = 60
export const HOUR = 3600
export const DAY = 86400
export const WEEK = 7 * DAY

/** Every length is a whole multiple of the next. Bars of other lengths are put together from these. */
const LENGTHS = [WEEK, DAY, 4 * HOUR, HOUR, 5 * MINUTE, MINUTE, 1]
const SECONDS = LENGTHS.length - 1
/** How many bars of each length stay split: for the longer ones, those of the last months; fewer of the short ones. */
const KEPT = [60, 400, 800, 2400, 300, 100]
const FIRST_MONDAY = 4 * DAY

/** Trading began on this Monday. */
export const MARKET_START = FIRST_MONDAY + 2609 * WEEK

/** For each series and each length, the bars that were split, by their start. */
const caches = new WeakMap<Series, Map<number, Bar[]>[]>()

/** The coin's level at the end of a week: some slow waves, and a random kick. */
function weekClose(series: Series, week: number): number {
  let level = bell(randomFrom(series.seed, week)) * series.restless * 0.45
  for (const [length, height] of [
    [52, 8],
    [17, 4],
    [5, 1.7],
  ]) {
    const at = Math.floor(week / length)
    const part = week / length - at
    const from = bell(randomFrom(series.seed, length, at))
    const to = bell(randomFrom(series.seed, length, at + 1))
    level += (from + (to - from) * part * part * (3 - 2 * part)) * height * series.restless * 0.5
  }
  return series.base * Math.exp(level)
}

const weeks = new WeakMap<Series, Map<number, Bar>>()

function weekBar(series: Series, week: number): Bar {
  let cache = weeks.get(series)
  if (!cache) weeks.set(series, (cache = new Map()))
  let bar = cache.get(week)
  if (!bar) cache.set(week, (bar = makeWeek(series, week)))
  return bar
}

function makeWeek(series: Series, week: number): Bar {
  const random = randomFrom(series.seed, 7, week)
  const open = weekClose(series, week - 1)
  const close = weekClose(series, week)
  return {
    time: FIRST_MONDAY + week * WEEK,
    open,
    high: Math.max(open, close) * (1 + random() * series.restless * 0.6),
    low: Math.min(open, close) * (1 - random() * series.restless * 0.6),
    close,
    volume: series.weeklyVolume * (0.6 + random() * 0.9),
  }
}

/** Moves the points between open and close so that they reach the bar's high and low, but never go past them. */
function stretch(points: number[], { open, high, low, close }: Bar, gap: number) {
  const upper = Math.max(open, close)
  const lower = Math.min(open, close)
  const up = Math.max(0, high - gap - upper) / (Math.max(...points) - upper || 1)
  const down = Math.max(0, lower - gap - low) / (lower - Math.min(...points) || 1)
  for (let i = 0; i < points.length; i += 1) {
    const point = points[i]
    if (point > upper) points[i] = upper + (point - upper) * up
    else if (point < lower) points[i] = lower - (lower - point) * down
  }
}

/** One step of a walk, up or down. It is never tiny, so that a quiet hour still has some trading. */
const jump = (random: () => number) => (random() < 0.5 ? -1 : 1) * (0.5 + random())

function split(series: Series, parent: Bar, level: number): Bar[] {
  const length = LENGTHS[level + 1]
  const count = LENGTHS[level] / length
  const random = randomFrom(series.seed, level, parent.time)
  const { open, high, low, close } = parent
  const step = (high - low) / (1.6 * Math.sqrt(count))

  const walk = [0]
  for (let i = 1; i <= count; i += 1) walk.push(walk[i - 1] + jump(random) * step)
  const drift = close - open - walk[count]
  const points = walk.map((value, i) => open + value + (drift * i) / count)
  points[count] = close
  stretch(points, parent, step / 4)

  const bars: Bar[] = []
  let weight = 0
  let top = 0
  let bottom = 0
  for (let i = 0; i < count; i += 1) {
    const from = points[i]
    const to = points[i + 1]
    const volume = (0.5 + random()) * (1 + Math.abs(to - from) / (step || 1))
    weight += volume
    bars.push({
      time: parent.time + i * length,
      open: from,
      high: Math.min(high, Math.max(from, to) + (0.1 + random() * 0.3) * step),
      low: Math.max(low, Math.min(from, to) - (0.1 + random() * 0.3) * step),
      close: to,
      volume,
    })
    if (bars[i].high > bars[top].high) top = i
    if (bars[i].low < bars[bottom].low) bottom = i
  }
  bars[top].high = high
  bars[bottom].low = low
  for (const bar of bars) bar.volume *= parent.volume / weight
  return bars
}

function partsOf(series: Series, parent: Bar, level: number): Bar[] {
  let levels = caches.get(series)
  if (!levels) caches.set(series, (levels = LENGTHS.map(() => new Map())))
  const cache = levels[level]
  const known = cache.get(parent.time)
  if (known) return known
  if (cache.size > KEPT[level]) cache.clear()
  const parts = split(series, parent, level)
  cache.set(parent.time, parts)
  return parts
}

function barAt(series: Series, time: number, level: number): Bar {
  let bar = weekBar(series, Math.floor((time - FIRST_MONDAY) / WEEK))
  for (let i = 0; i < level; i += 1) {
    bar = partsOf(series, bar, i)[Math.floor((time - bar.time) / LENGTHS[i + 1])]
  }
  return bar
}

/** The price in a second. */
export const priceAt = (series: Series, time: number) => barAt(series, Math.floor(time), SECONDS).close

/** At these times, a price is cheap to compute, which helps when looking far back. */
export const ROUND_TIME = 5 * MINUTE

/** The price at a round time. */
export const roundTimePriceAt = (series: Series, time: number) => barAt(series, time, SECONDS - 2).open

/** The hour around a time. */
export const hourAround = (series: Series, time: number) => barAt(series, time, LENGTHS.indexOf(HOUR))

/** Everything that happened from one second up to another, as one bar. */
export function barBetween(series: Series, from: number, to: number): Bar {
  let sum: Bar | null = null
  const add = (bar: Bar, level: number) => {
    const end = bar.time + LENGTHS[level]
    if (end <= from || bar.time >= to) return
    if (bar.time < from || end > to) {
      for (const part of partsOf(series, bar, level)) add(part, level + 1)
    } else if (sum) {
      sum.high = Math.max(sum.high, bar.high)
      sum.low = Math.min(sum.low, bar.low)
      sum.close = bar.close
      sum.volume += bar.volume
    } else sum = { ...bar }
  }
  const lastWeek = Math.floor((to - 1 - FIRST_MONDAY) / WEEK)
  for (let week = Math.floor((from - FIRST_MONDAY) / WEEK); week <= lastWeek; week += 1)
    add(weekBar(series, week), 0)
  if (!sum) throw new Error(`No time between ${from} and ${to}`)
  return sum
}

export const barStart = (time: number, length: number) =>
  Math.floor((time - FIRST_MONDAY) / length) * length + FIRST_MONDAY

/** The last complete bars that begin before a given time, the oldest first; none from before trading began. */
export function barsBefore(series: Series, length: number, before: number, limit: number): Bar[] {
  const last = barStart(before - 1, length)
  const first = Math.max(barStart(MARKET_START + length - 1, length), last - (limit - 1) * length)
  const bars: Bar[] = []
  for (let time = first; time <= last; time += length) bars.push(barBetween(series, time, time + length))
  return bars
}
