/*
 * Drives `BgMarketSocket` with fake timers and a fake `WebSocket` that records each connection
 * made. Each test gets a new client and an empty record, so `count()` tells how often that client
 * has connected. A subscription connects only after the 200 ms in which changes are collected,
 * which is why the tests advance the clock after `listen`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FakeSocket } from '../../scripts/fake-socket'
import { BgMarketSocket } from './bgMarketSocket'

vi.mock('@/api/environment', () => ({ envConfig: { bgMarketWsURL: 'wss://h/bg' } }))

let client: BgMarketSocket
const last = () => FakeSocket.all.at(-1)!
const count = () => FakeSocket.all.length

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  for (const level of ['info', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation(() => {})
  FakeSocket.all = []
  client = new BgMarketSocket()
})
afterEach(() => void vi.useRealTimers())

function listen(symbol: string, granularity: string) {
  const heard: unknown[] = []
  const stop = client.subscribe({ symbol, granularity }, { onCandle: ({ bar }) => heard.push(bar) })
  return { heard, stop }
}

test('one connection serves everybody, each with his own candles', () => {
  const first = listen('BTCUSDT', '1m')
  const second = listen('BTCUSDT', '1m')
  const other = listen('ETHUSDT', '1H')
  // Lower case fails the check of targets, so this subscription is ignored and leaves no trace in
  // the address.
  listen('btcusdt', '1h')
  vi.advanceTimersByTime(200)
  expect(FakeSocket.all.map(({ url }) => url)).toEqual([
    'wss://h/bg?symbols=BTCUSDT,ETHUSDT&granularities=1m,1H',
  ])

  // The key puts symbols in upper case, so `btcusdt` finds its listeners. ETHUSDT with 1m is a
  // combination that nobody asked for.
  last().open()
  const items = [
    { symbol: 'btcusdt', granularity: '1m', bar: 1 },
    { symbol: 'ETHUSDT', granularity: '1m', bar: 2 },
  ]
  last().receive({ type: 'snapshot', items })
  last().receive({ type: 'candle', item: { symbol: 'ETHUSDT', granularity: '1H', bar: 3 } })
  expect([first.heard, second.heard, other.heard]).toEqual([[1], [1], [3]])

  // The second listener still holds the same target, so the set of keys is unchanged and the
  // connection stays.
  first.stop()
  vi.advanceTimersByTime(200)
  expect(count()).toBe(1)
  second.stop()
  listen('SOLUSDT', '1H')
  vi.advanceTimersByTime(200)
  expect(count()).toBe(2)
  expect(last().url).toBe('wss://h/bg?symbols=ETHUSDT,SOLUSDT&granularities=1H')
})

test('nobody left closes the connection, and nothing reconnects', () => {
  const { stop } = listen('BTCUSDT', '1m')
  vi.advanceTimersByTime(200)
  last().open()
  stop()
  vi.advanceTimersByTime(60_000)
  expect(last().closedWith).toEqual([1000, 'client-rebuild'])
  expect(count()).toBe(1)
})

test('five failures in a row end the attempts, until the network is back or somebody listens anew', () => {
  listen('BTCUSDT', '1m')
  vi.advanceTimersByTime(200)
  // Never opened, each lost connection counts as a failure. The first connection and four retries
  // make five, and the fifth loss reaches the limit.
  for (const delay of [1000, 2000, 4000, 8000]) {
    last().lose()
    vi.advanceTimersByTime(delay - 1)
    const before = count()
    vi.advanceTimersByTime(1)
    expect(count()).toBe(before + 1)
  }
  last().lose()
  vi.advanceTimersByTime(600_000)
  expect(count()).toBe(5)
  client.retryNow()
  expect(count()).toBe(6)
  listen('ETHUSDT', '1m')
  vi.advanceTimersByTime(200)
  expect(count()).toBe(7)
})

test('a connection that has served its time is replaced at once, a new one after a wait', () => {
  listen('BTCUSDT', '1m')
  vi.advanceTimersByTime(200)
  last().open()
  // Longer than the 5 seconds below which a connection counts as short-lived.
  vi.advanceTimersByTime(10_000)
  last().receive({ type: 'closing' })
  expect(count()).toBe(2)
  last().open()
  last().receive({ type: 'closing' })
  expect(count()).toBe(2)
  vi.advanceTimersByTime(1000)
  expect(count()).toBe(3)
})

test('a connection that falls silent is replaced; heartbeats keep it', () => {
  listen('BTCUSDT', '1m')
  vi.advanceTimersByTime(200)
  last().open()
  vi.advanceTimersByTime(60_000)
  last().receive({ type: 'heartbeat' })
  // The idle check runs every 15 seconds after opening. At 135 seconds the silence is exactly 75,
  // which isn't yet too long; at 150 it is 90, and the connection is replaced.
  vi.advanceTimersByTime(75_000)
  expect(count()).toBe(1)
  vi.advanceTimersByTime(15_000)
  expect(count()).toBe(2)
})
