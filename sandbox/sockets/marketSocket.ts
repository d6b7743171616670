/*
 * Turns the query of an address into pairs of coin and candle length, and streams their candles
 * over one socket for up to 15 minutes. readTargets runs first, and its list stays fixed for the
 * connection. A snapshot goes out at once with the last closed bar and the forming one, then one
 * message per target each second. Candles follow the market time of the world, while the timers
 * run on real time.
 */
import type { WebSocket } from 'ws'
import { barLength, closedCandles, findCoin, formingCandle, type Coin } from '../market/coins.ts'
import { barStart } from '../market/series.ts'
import { marketTime } from '../scenarios.ts'
import type { World } from '../world.ts'

const HEARTBEAT_EVERY = 30_000
const LIFE = 15 * 60_000

interface Target {
  coin: Coin
  granularity: string
  length: number
}

/** Every symbol with every granularity of the address; none when one of them is unknown. */
export function readTargets(query: URLSearchParams): Target[] {
  const symbols = query.get('symbols')?.split(',') ?? []
  const granularities = query.get('granularities')?.split(',') ?? []
  const targets: Target[] = []
  for (const symbol of symbols) {
    for (const granularity of granularities) {
      const coin = findCoin(symbol)
      const length = barLength(granularity)
      if (!coin || !length) return []
      targets.push({ coin, granularity, length })
    }
  }
  return targets
}

function itemOf({ coin, granularity, length }: Target, now: number) {
  const [bar] = closedCandles(coin, length, now, 1, now)
  return { symbol: coin.pair, granularity, bar, forming: formingCandle(coin, length, now) }
}

/** Streams the candles that the address names. The client never sends anything. */
export function openMarketSocket(world: World, socket: WebSocket, targets: Target[]) {
  const now = () => marketTime(world)
  const send = (message: unknown) => socket.send(JSON.stringify(message))
  send({ type: 'snapshot', items: targets.map((target) => itemOf(target, now())) })

  // Holds the start of the bar that each target was last seen in. The target object itself is the
  // key, so a pair named twice in the address has two independent entries.
  const closedUpTo = new Map(targets.map((target) => [target, barStart(now(), target.length)]))
  const tick = setInterval(() => {
    for (const target of targets) {
      const start = barStart(now(), target.length)
      const { bar, ...item } = itemOf(target, now())
      // The closed bar is sent only in the tick where the start has moved on; the snapshot has
      // already brought the one before.
      const justClosed = closedUpTo.get(target) !== start
      closedUpTo.set(target, start)
      send({ type: 'candle', item: justClosed ? { ...item, bar } : item })
    }
  }, 1000)
  const heartbeat = setInterval(() => send({ type: 'heartbeat' }), HEARTBEAT_EVERY)
  const end = setTimeout(() => {
    send({ type: 'closing' })
    socket.close(1001, 'closing')
  }, LIFE)
  socket.on('close', () => {
    clearInterval(tick)
    clearInterval(heartbeat)
    clearTimeout(end)
  })
}
