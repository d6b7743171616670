/*
 * Checks `AppSocketClient` against a fake socket and fake timers: how long a channel is held, when
 * a connection is replaced, in which order frames go out and who hears a message. Each test starts
 * with a stored token, which the address carries, and an empty list of sockets. The tests play the
 * service's part by opening, losing or feeding the newest socket, then read its frames and close
 * codes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FakeSocket } from '../../scripts/fake-socket'
import { clearTokens, storeTokens } from './session'
import { AppSocketClient } from './socket'
import type { SocketEvent } from './socketMessages'

vi.mock('./environment', () => ({ envConfig: { wsURL: 'wss://h/ws/' } }))

let client: AppSocketClient
/**
 * A reconnect makes a new socket, so this has to be looked up anew each time.
 */
const last = () => FakeSocket.all.at(-1)!
const channelsSent = (socket: FakeSocket) =>
  socket.sent.map((frame) => {
    const { method, params } = frame as { method: string; params: string[] }
    return `${method} ${params.join(' ')}`
  })

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The "&" shows that the token is encoded: the address ends in "a%26b".
  storeTokens('a&b', '')
  FakeSocket.all = []
  client = new AppSocketClient()
})
afterEach(() => void vi.useRealTimers())

test('a channel is subscribed once, however many hold it, and the last one out closes the connection', () => {
  // Spaces around a name don't make it another channel, and a blank name leads to no frame.
  const releases = [client.subscribeChannel(' BTCUSDT@ticker '), client.subscribeChannel('BTCUSDT@ticker')]
  client.subscribeChannel(' ')()
  expect(FakeSocket.all.map(({ url }) => url)).toEqual(['wss://h/ws/?token=a%26b'])
  last().open()
  const releaseOther = client.subscribeChannels(['notify', 'notify ', ''])
  // Calling the same release twice must count once, or the other holder would lose the channel.
  releases[0]?.()
  releases[0]?.()
  expect(channelsSent(last())).toEqual(['SUBSCRIBE BTCUSDT@ticker', 'SUBSCRIBE notify'])
  releases[1]?.()
  releaseOther()
  expect(channelsSent(last()).slice(2)).toEqual(['UNSUBSCRIBE BTCUSDT@ticker', 'UNSUBSCRIBE notify'])
  expect(last().closedWith).toEqual([])
  vi.advanceTimersByTime(5000)
  expect(last().closedWith).toEqual([1000, 'idle'])
  vi.advanceTimersByTime(60_000)
  expect(FakeSocket.all).toHaveLength(1)
})

test('failed connects wait twice as long each time, until one succeeds', () => {
  // Close to its maximum, the random part adds 499 ms to each delay: nothing happens up to `delay
  // + 498`, and one ms later there is a new socket.
  vi.spyOn(Math, 'random').mockReturnValue(0.9999)
  client.subscribeChannel('notify')
  for (const delay of [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000]) {
    const count = FakeSocket.all.length
    last().dispatchEvent(new Event('error'))
    last().lose()
    vi.advanceTimersByTime(delay + 498)
    expect(FakeSocket.all).toHaveLength(count)
    vi.advanceTimersByTime(1)
    expect(FakeSocket.all).toHaveLength(count + 1)
  }
  last().open()
  last().lose()
  vi.advanceTimersByTime(1499)
  // One socket from the start, seven from the loop and one after the success, which brought the
  // delay back to 1000 ms.
  expect(FakeSocket.all).toHaveLength(9)
})

test('after a reconnect all channels go out together, before what was waiting', () => {
  client.subscribeChannels(['a', 'b'])
  client.send({ cmd: 'hello', data: 1, requestId: 'x' })
  last().open()
  expect(last().sent).toEqual([
    { method: 'SUBSCRIBE', params: ['a', 'b'], id: expect.any(Number) },
    { cmd: 'hello', data: 1, requestId: 'x' },
  ])

  // 2 is CLOSING, in which a socket sends nothing more. The client replaces it, and the frame goes
  // out after the reconnect.
  last().readyState = 2
  client.send({ cmd: 'late' })
  expect(last().closedWith).toEqual([4000, 'send-failed'])
  vi.advanceTimersByTime(1500)
  last().open()
  expect(last().sent).toMatchObject([{ params: ['a', 'b'] }, { cmd: 'late' }])
})

test('each message reaches those who asked for its kind, its channel or everything, once', () => {
  const heard: string[] = []
  const hear = (who: string) => (event: SocketEvent) =>
    void heard.push(`${who}: ${event.cmd} ${JSON.stringify(event.data)}`)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // It comes before the other listeners, so the test also shows that its error doesn't keep them
  // from hearing.
  client.onCommand('kline', () => {
    throw new Error('a listener fails')
  })
  for (const kind of ['ticker', 'kline', 'ack', 'message'] as const) client.onCommand(kind, hear(kind))
  client.subscribeChannel('ETHUSDT@kline_15m', hear('channel'))
  last().open()

  // The channel's name outweighs `e`: this counts as a kline, and the ticker listener stays
  // silent. Listeners for "message" hear the other kinds too.
  last().receive({ channel: 'ETHUSDT@kline_15m', data: { e: 'ticker' } })
  last().receive({ event: ' Candlestick ' })
  last().receive({ channel: 'notify', data: 1 })
  last().receive({ result: null, id: 5 })
  last().receive({ type: 'ping' })
  expect(heard).toEqual([
    'kline: kline {"e":"ticker"}',
    'channel: kline {"e":"ticker"}',
    'message: kline {"e":"ticker"}',
    'kline: kline {"event":" Candlestick "}',
    'message: kline {"event":" Candlestick "}',
    'message: message 1',
    'ack: ack {"result":null,"id":5}',
    'message: ack {"result":null,"id":5}',
    'message: message {"type":"ping"}',
  ])
  expect(last().sent.at(-1)).toEqual({ type: 'pong' })
})

test('a connection that does not come, or falls silent, is replaced', () => {
  client.subscribeChannel('notify')
  vi.advanceTimersByTime(60_000)
  expect(last().closedWith).toEqual([4000, 'connect-timeout'])
  vi.advanceTimersByTime(1500)
  last().open()
  vi.advanceTimersByTime(25_000)
  // The ping restarts the count of silence: 30 s after it the connection still stands, and at 35 s
  // it has been closed.
  last().receive({ type: 'ping' })
  vi.advanceTimersByTime(30_000)
  expect(FakeSocket.all).toHaveLength(2)
  vi.advanceTimersByTime(5000)
  expect(last().closedWith).toEqual([4000, 'stale-timeout'])
  vi.advanceTimersByTime(1500)
  expect(FakeSocket.all).toHaveLength(3)
})

test('who signs in after a log-out gets the channels that are still held', () => {
  client.subscribeChannel('notify')
  last().open()
  client.send({ cmd: 'x' })
  // This gives up the connection but not the channels: nothing reconnects for a minute, and the
  // next login subscribes to "notify" without being asked again.
  client.close({ reason: 'logout', clearQueue: true })
  clearTokens()
  vi.advanceTimersByTime(60_000)
  expect(FakeSocket.all).toHaveLength(1)

  storeTokens('next', '')
  client.syncToken()
  vi.advanceTimersByTime(1500)
  expect(last().url).toBe('wss://h/ws/?token=next')
  last().open()
  expect(channelsSent(last())).toEqual(['SUBSCRIBE notify'])

  // A new token doesn't replace a connection that is already open, so there are still two sockets.
  storeTokens('refreshed', '')
  client.syncToken()
  vi.advanceTimersByTime(1500)
  expect(FakeSocket.all).toHaveLength(2)
})

test('no log and no listener gets the address, which holds the token', async () => {
  const told: unknown[] = []
  for (const kind of ['status', 'error'] as const) client.onCommand(kind, ({ data }) => void told.push(data))
  // The error's text holds the address, so a client that passed it on unchanged would give the
  // token away.
  const refuse = vi.fn<(url: string) => void>().mockImplementation(function (url) {
    throw new SyntaxError(`The URL '${url}' is invalid`)
  })
  vi.stubGlobal('WebSocket', refuse)
  await expect(client.ensureConnected()).rejects.toThrow('no connection')
  vi.stubGlobal('WebSocket', FakeSocket)
  const attempt = client.ensureConnected()
  last().dispatchEvent(new Event('error'))
  last().lose()
  await expect(attempt).rejects.toThrow('no connection')
  expect(told).toHaveLength(5)
  // JSON turns an `Error` into "{}", which would hide its text from the check below.
  const texts = [...told, ...vi.mocked(console.warn).mock.calls].map((data) =>
    JSON.stringify(data, (_, value) => (value instanceof Error ? value.message : value)),
  )
  expect(texts.join()).not.toContain('a%26b')
})
