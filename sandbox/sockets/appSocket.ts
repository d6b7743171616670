/*
 * Serves one app connection: it answers subscriptions and publishes market data and notices on the
 * channels that the client has asked for. The map of channels ties the parts together: messages
 * add and remove entries, a tick each second runs their publishers, and the notice listener and
 * the message timer look for notify in it before they deliver. Closing the socket ends the timers
 * and the listener, which would otherwise go on working for a dead connection.
 */
import type { WebSocket } from 'ws'
import { accountOfToken } from '../accounts.ts'
import { barLength, closedCandles, findCoin, formingCandle, tickerOf } from '../market/coins.ts'
import { barStart } from '../market/series.ts'
import { sendNextMessage } from '../messages.ts'
import { onNotice } from '../notices.ts'
import { marketTime } from '../scenarios.ts'
import type { World } from '../world.ts'

const PING_EVERY = 20_000
const FIRST_MESSAGE = 8000
const MESSAGE_EVERY = 120_000

interface Frame {
  method?: unknown
  params?: unknown
  id?: unknown
}

function readFrame(text: string): Frame {
  try {
    const frame: unknown = JSON.parse(text)
    return frame && typeof frame === 'object' ? frame : {}
  } catch {
    return {}
  }
}

/** Returns what a channel publishes each second; null for an unknown channel. */
function publisherOf(channel: string, now: () => number): (() => unknown[]) | null {
  const [symbol, topic = ''] = channel.split('@')
  const coin = findCoin(symbol)
  if (!coin) return null
  if (topic === 'ticker') return () => [tickerOf(coin, now())]
  const length = topic.startsWith('kline_') ? barLength(topic.slice(6)) : undefined
  if (!length) return null
  // Each publisher remembers the bar that it last saw, so a finished candle goes out once, in the
  // first call after the next bar starts. With one-minute bars that is the first call at or after
  // the full minute; the other calls bring just the forming candle.
  let current = barStart(now(), length)
  return () => {
    const start = barStart(now(), length)
    const closed = start === current ? [] : closedCandles(coin, length, start, 1, now())
    current = start
    return [...closed, formingCandle(coin, length, now())]
  }
}

function userOf(world: World, token: string): string {
  try {
    return accountOfToken(world, token).id
  } catch {
    // Visitors may open the socket too; they just get no notices.
    return ''
  }
}

/** The app's one live connection: tickers, candles and the user's notices, on the channels that it subscribes to. */
export function openAppSocket(world: World, socket: WebSocket, token: string) {
  const userId = userOf(world, token)
  // An unknown channel is kept with null, so that it counts as subscribed and isn't looked up
  // again.
  const channels = new Map<string, (() => unknown[]) | null>()
  const send = (message: unknown) => socket.send(JSON.stringify(message))
  const publish = (channel: string, publisher: (() => unknown[]) | null) => {
    for (const data of publisher?.() ?? []) send({ channel, data })
  }

  // The first message comes soon, so that nobody has to wait for it; the others take their time.
  let mail: NodeJS.Timeout | undefined
  const expectMail = (delay: number) => {
    mail = setTimeout(() => {
      // Cleared before the check, so that when the chain ends here, a later subscription to notify
      // can start it again.
      mail = undefined
      if (channels.has('notify') && sendNextMessage(world, userId)) expectMail(MESSAGE_EVERY)
    }, delay)
  }

  socket.on('message', (text) => {
    const { method, params, id } = readFrame(String(text))
    if (method !== 'SUBSCRIBE' && method !== 'UNSUBSCRIBE') return
    const names = Array.isArray(params) ? params.filter((name) => typeof name === 'string') : []
    send({ result: null, id })
    for (const name of names) {
      if (method === 'UNSUBSCRIBE') channels.delete(name)
      else if (!channels.has(name)) {
        // Subscribing again within the 8 seconds starts no second timer, as unsubscribing leaves
        // the first one running.
        if (name === 'notify' && userId && !mail) expectMail(FIRST_MESSAGE)
        const publisher = publisherOf(name, () => marketTime(world))
        channels.set(name, publisher)
        publish(name, publisher)
      }
    }
  })

  const tick = setInterval(() => {
    for (const [channel, publisher] of channels) publish(channel, publisher)
  }, 1000)
  const ping = setInterval(() => send({ type: 'ping' }), PING_EVERY)
  const deaf = onNotice(world, (to, notice) => {
    if (to === userId && channels.has('notify')) send({ channel: 'notify', data: notice })
  })
  socket.on('close', () => {
    clearInterval(tick)
    clearInterval(ping)
    clearTimeout(mail)
    deaf()
  })
}
