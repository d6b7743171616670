import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref, watchEffect, type EffectScope } from 'vue'
import { FakeSocket } from '../../scripts/fake-socket'
import { useExchangeStore } from '@/account/venue'
import { bitgetMarketApi } from '@/api/bitgetMarket'
import { coinApi } from '@/api/coin'
import { marketApi } from '@/api/market'
import { refreshMarketCoins } from './coins'
import { useMarketList } from './useMarketList'

vi.mock('@/api/coin')
vi.mock('@/api/market')
vi.mock('@/api/bitgetMarket')
vi.mock('@/api/environment', () => ({ envConfig: { wsURL: 'wss://h/ws/' } }))
const page = vi.hoisted(() => ({
  visible: undefined as unknown as { value: boolean },
  onRefresh: () => {},
}))
vi.mock('@/platform/pages', async (original) => ({
  ...(await original<typeof import('@/platform/pages')>()),
  usePage: () => page,
  preparePage: () => {},
}))

let scope: EffectScope

const coinPage = (page: number, size: number, price = 10) => ({
  data: {
    total: 70,
    items: Array.from({ length: Math.min(size, 70 - (page - 1) * size) }, (_, i) => {
      const symbol = `C${(page - 1) * size + i}`
      return { id: symbol, symbol, last_price: price, change_pct_24h: 1 }
    }),
  },
})

const socket = () => FakeSocket.all.at(-1)!
const frames = (method: string) =>
  (socket().sent as { method: string; params: string[] }[])
    .filter((frame) => frame.method === method)
    .flatMap((frame) => frame.params)
const tick = (symbol: string, last_price: number) =>
  socket().receive({ channel: `${symbol}@ticker`, data: { symbol, last_price, change_pct_24h: 2 } })

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.mocked(coinApi.getList).mockReset()
  vi.mocked(coinApi.getList).mockImplementation(async (query) => coinPage(query!.page!, query!.size!))
  vi.mocked(bitgetMarketApi.getCoins).mockImplementation(async (query) =>
    coinPage(query!.page!, query!.size!, 20),
  )
  vi.mocked(marketApi.getTickers).mockResolvedValue({ data: { items: [] } })
  page.visible = ref(true)
  // The lists of the test before go with its exchange.
  useExchangeStore().setVenue('bitget')
  scope = effectScope()
  scope.run(() => useMarketList())
  scope.stop()
  useExchangeStore().setVenue('weex')
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.runOnlyPendingTimers()
  vi.useRealTimers()
})

const settle = () => vi.advanceTimersByTimeAsync(0)

test('only rows in sight are live, and a price concerns its own row alone', async () => {
  const range = ref({ start: 0, end: 2 })
  const list = scope.run(() => useMarketList({ subscribeRange: range }))!
  await settle()
  socket().open()
  expect(frames('SUBSCRIBE')).toEqual(['C0USDT@ticker', 'C1USDT@ticker'])

  const renders = [0, 0]
  scope.run(() =>
    renders.forEach((_, index) =>
      watchEffect(() => void (renders[index]!++, list.rows[index]!.priceValue), { flush: 'sync' }),
    ),
  )
  for (let price = 11; price <= 60; price++) tick('C1USDT', price)
  expect(list.rows[1]!.priceValue).toBe(10)
  await vi.advanceTimersByTimeAsync(200)
  expect([list.rows[1]!.priceValue, list.rows[1]!.change]).toEqual([60, '+2.00%'])
  expect(renders).toEqual([1, 2])

  range.value = { start: 1, end: 3 }
  await nextTick()
  expect(frames('SUBSCRIBE').slice(2)).toEqual(['C2USDT@ticker'])
  expect(frames('UNSUBSCRIBE')).toEqual(['C0USDT@ticker'])

  page.visible.value = false
  await nextTick()
  expect(frames('UNSUBSCRIBE')).toEqual(['C0USDT@ticker', 'C1USDT@ticker', 'C2USDT@ticker'])
  // Another page may go on with the same pair.
  tick('C1USDT', 70)
  await vi.advanceTimersByTimeAsync(200)
  expect(list.rows[1]!.priceValue).toBe(60)
  page.visible.value = true
  expect(list.rows[1]!.priceValue).toBe(70)
})

test('a hidden page asks for nothing; a page that shows again asks for what is old', async () => {
  scope.run(() => useMarketList({ limit: 4 }))
  await settle()
  await vi.advanceTimersByTimeAsync(1000)
  expect(marketApi.getTickers).not.toHaveBeenCalled()
  page.visible.value = false
  await vi.advanceTimersByTimeAsync(120_000)
  expect(marketApi.getTickers).not.toHaveBeenCalled()
  page.visible.value = true
  await settle()
  const [query] = vi.mocked(marketApi.getTickers).mock.lastCall!
  expect(query).toEqual({ symbols: ['C0USDT', 'C1USDT', 'C2USDT', 'C3USDT'] })
})

test('a refresh keeps a live price for half a minute, then the service is right again', async () => {
  const list = scope.run(() => useMarketList({ limit: 4 }))!
  await settle()
  socket().open()
  tick('C0USDT', 11)
  await vi.advanceTimersByTimeAsync(200)
  await refreshMarketCoins()
  expect(list.rows.slice(0, 2).map((row) => row.priceValue)).toEqual([11, 10])
  await vi.advanceTimersByTimeAsync(31_000)
  await refreshMarketCoins()
  expect(list.rows[0]!.priceValue).toBe(10)
})

test('more rows come page by page; a failed page is not the end', async () => {
  const list = scope.run(() => useMarketList())!
  await settle()
  vi.mocked(coinApi.getList).mockRejectedValueOnce(new Error('offline'))
  await list.more()
  expect(list).toMatchObject({ failed: 'more', ended: false })
  expect(list.rows).toHaveLength(30)
  await list.more()
  await list.more()
  expect(list).toMatchObject({ failed: null, ended: true })
  expect(list.rows.map((row) => row.baseSymbol)).toEqual(Array.from({ length: 70 }, (_, i) => `C${i}`))
})

test('a rank whose load fails has no rows of another one', async () => {
  const rank = ref<'main' | 'gainers'>('main')
  const list = scope.run(() => useMarketList({ rank }))!
  await settle()
  vi.mocked(coinApi.getList).mockRejectedValueOnce(new Error('offline'))
  rank.value = 'gainers'
  await settle()
  expect(list).toMatchObject({ rows: [], view: 'failed' })
})

test('pinned rows stay the same coins, and another exchange brings its own', async () => {
  const list = scope.run(() => useMarketList({ limit: 2, pinned: true }))!
  await settle()
  vi.mocked(coinApi.getList).mockImplementation(async () => coinPage(2, 30, 12))
  await refreshMarketCoins()
  expect(list.rows.map((row) => row.baseSymbol)).toEqual(['C0', 'C1'])
  useExchangeStore().setVenue('bitget')
  await settle()
  expect(list.rows.map((row) => row.priceValue)).toEqual([20, 20])
})
