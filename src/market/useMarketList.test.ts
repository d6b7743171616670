/*
 * Tests market lists together with the quote store, the live subscriptions and the real row
 * component, while the services, the page, the socket and the clock are fakes. A test usually
 * starts a list inside the scope, lets the first load settle, names the rows in sight through
 * showRows, sends tickers and reads the rendered figures or the frames sent. The quotes outlive a
 * single list, so beforeEach switches the exchange back and forth to start without old prices.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, h, onScopeDispose, ref, type EffectScope } from 'vue'
import { FakeSocket } from '../../scripts/fake-socket'
import { useExchangeStore } from '@/session/venue'
import { bitgetMarketApi } from '@/api/bitgetMarket'
import { coinApi } from '@/api/coin'
import { marketApi } from '@/api/market'
import { fakePage } from '@/platform/__mocks__/pages'
import CoinRow from './CoinRow.vue'
import type { MarketRank } from './coins'
import { useMarketList } from './useMarketList'

vi.mock('@/api/coin')
vi.mock('@/api/market')
vi.mock('@/api/bitgetMarket')
vi.mock('@/api/environment', () => ({ envConfig: { wsURL: 'wss://h/ws/' } }))
vi.mock('@/platform/pages')

let scope: EffectScope

/**
 * One page of a ranking of 70 coins, numbered across pages: with 30 a page, the second starts at
 * C30 and the third holds just C60 to C69.
 */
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
/**
 * The parameters of all frames of one method since the socket was made; the tests use slice to
 * skip those already checked.
 */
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
  // Also drops one-time replies that a test queued but didn't use up.
  vi.mocked(coinApi.getList).mockReset()
  vi.mocked(coinApi.getList).mockImplementation(async (query) => coinPage(query!.page!, query!.size!))
  vi.mocked(bitgetMarketApi.getCoins).mockImplementation(async (query) =>
    coinPage(query!.page!, query!.size!, 20),
  )
  vi.mocked(marketApi.getTickers).mockResolvedValue({ data: { items: [] } })
  fakePage.visible.value = true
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

/**
 * Advancing by 0 ms lets promises and timers that are already due finish.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

/** What the browser says of the rows: whether those of these coins are in sight. */
let showRows: (...symbols: string[]) => void

/** A screen with all rows of a list. */
function showList(options: Parameters<typeof useMarketList>[0]) {
  const rows = new Set<Element>()
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(tell: (entries: object[]) => void) {
        // Rows that aren't named are reported as out of sight, so each call replaces the set
        // before.
        showRows = (...symbols) =>
          tell(
            [...rows].map((target) => ({
              target,
              isIntersecting: symbols.includes(target.querySelector('strong')!.textContent!),
            })),
          )
      }
      observe = (row: Element) => rows.add(row)
      unobserve = (row: Element) => rows.delete(row)
    },
  )
  let list!: ReturnType<typeof useMarketList>
  const screen = mount({
    setup() {
      list = useMarketList(options)
      return () => list.rows.map((row) => h(CoinRow, { row, key: row.id }))
    },
  })
  // Stopping the scope in afterEach thereby unmounts the screen too.
  scope.run(() => onScopeDispose(() => screen.unmount()))
  const figuresOf = (place: number) => {
    const row = screen.findAll('.coin-row')[place]!
    return [row.find('.price').text(), row.find('.change').text()]
  }
  return { list, figuresOf }
}

test('rows in sight are live, also after a scroll, a change of ranking and a page that was hidden', async () => {
  const rank = ref<MarketRank>('main')
  const { figuresOf } = showList({ rank })
  await settle()
  showRows('C0', 'C1')
  await settle()
  socket().open()
  expect(frames('SUBSCRIBE')).toEqual(['C0USDT@ticker', 'C1USDT@ticker'])
  // Fifty tickers fall within one window of 200 ms: the row stays at 10, then goes straight to 60.
  for (let price = 11; price <= 60; price++) tick('C1USDT', price)
  expect(figuresOf(1)).toEqual(['10', '+1.00%'])
  await vi.advanceTimersByTimeAsync(200)
  expect(figuresOf(1)).toEqual(['60', '+2.00%'])

  showRows('C1', 'C25')
  await settle()
  // C1 remains in sight and keeps its subscription, so no new frame mentions it.
  expect(frames('SUBSCRIBE').slice(2)).toEqual(['C25USDT@ticker'])
  expect(frames('UNSUBSCRIBE')).toEqual(['C0USDT@ticker'])

  // The new ranking brings C30 to C59, so the old rows go, and their subscriptions with them.
  vi.mocked(coinApi.getList).mockImplementation(async () => coinPage(2, 30))
  rank.value = 'new'
  await settle()
  expect(frames('UNSUBSCRIBE').slice(1)).toEqual(['C1USDT@ticker', 'C25USDT@ticker'])
  showRows('C30', 'C31')
  await settle()
  expect(frames('SUBSCRIBE').slice(3)).toEqual(['C30USDT@ticker', 'C31USDT@ticker'])

  fakePage.visible.value = false
  await settle()
  expect(frames('UNSUBSCRIBE').slice(3)).toEqual(['C30USDT@ticker', 'C31USDT@ticker'])
  // Another page may go on with the same pair.
  tick('C30USDT', 70)
  await vi.advanceTimersByTimeAsync(200)
  // The store has 70 by now, but the hidden page still shows 10; it catches up once it is visible.
  expect(figuresOf(0)[0]).toBe('10')
  fakePage.visible.value = true
  await settle()
  expect(figuresOf(0)[0]).toBe('70')
  expect(frames('SUBSCRIBE').slice(5)).toEqual(['C30USDT@ticker', 'C31USDT@ticker'])
})

test('the service is asked for old prices in sight, once for all of them', async () => {
  showList({ limit: 4 })
  await settle()
  showRows('C0', 'C1')
  await vi.advanceTimersByTimeAsync(1000)
  // The prices came with the list a moment ago, so none is old enough to ask for.
  expect(marketApi.getTickers).not.toHaveBeenCalled()
  fakePage.visible.value = false
  await vi.advanceTimersByTimeAsync(120_000)
  expect(marketApi.getTickers).not.toHaveBeenCalled()
  fakePage.visible.value = true
  await vi.advanceTimersByTimeAsync(1000)
  const queries = vi.mocked(marketApi.getTickers).mock.calls.map(([query]) => query)
  // The two hidden minutes caused no request; after the return, a single call covers both rows.
  expect(queries).toEqual([{ symbols: ['C0USDT', 'C1USDT'] }])
})

test('a ranking that is minutes old is renewed quietly, with all its pages', async () => {
  const list = scope.run(() => useMarketList())!
  const home = scope.run(() => useMarketList({ limit: 4, pinned: true }))!
  await settle()
  await list.more()
  expect([list.rows.length, home.rows.length]).toEqual([60, 4])
  // From here on each page comes in reverse, so a renewed list can be told by C29 at its top.
  vi.mocked(coinApi.getList).mockImplementation(async (query) => {
    const reply = coinPage(query!.page!, query!.size!)
    reply.data.items.reverse()
    return reply
  })
  fakePage.visible.value = false
  await vi.advanceTimersByTimeAsync(60_000)
  fakePage.visible.value = true
  await settle()
  // A minute away is too short for a renewal.
  expect(list.rows[0]!.baseSymbol).toBe('C0')

  // The next renewal fails: the rows stay as they were and no failure is shown.
  vi.mocked(coinApi.getList).mockRejectedValueOnce(new Error('offline'))
  await vi.advanceTimersByTimeAsync(150_000)
  expect(list).toMatchObject({ failed: null, view: 'rows' })
  expect(list.rows).toHaveLength(60)
  expect(list.rows[0]!.baseSymbol).toBe('C0')

  await vi.advanceTimersByTimeAsync(200_000)
  expect(list.rows).toHaveLength(60)
  expect(list.rows[0]!.baseSymbol).toBe('C29')
  // Pinned rows keep their coins and their order although the ranking is now reversed.
  expect(home.rows.map((row) => row.baseSymbol)).toEqual(['C0', 'C1', 'C2', 'C3'])
})

test('a refresh keeps a live price for half a minute, then the service is right again', async () => {
  const { list } = showList({ limit: 4 })
  await settle()
  showRows('C0')
  await settle()
  socket().open()
  tick('C0USDT', 11)
  await vi.advanceTimersByTimeAsync(200)
  await list.reload()
  // The reply says 10 for both, but C0 had a ticker less than 30 s ago, so the store ignores the
  // reply's price and keeps 11.
  expect(list.rows.slice(0, 2).map((row) => row.priceValue)).toEqual([11, 10])
  // More than 30 s after the last ticker, the price in a reply counts again.
  await vi.advanceTimersByTimeAsync(31_000)
  await list.reload()
  expect(list.rows[0]!.priceValue).toBe(10)
})

test('more rows come page by page; a failed page is not the end', async () => {
  const list = scope.run(() => useMarketList())!
  await settle()
  vi.mocked(coinApi.getList).mockRejectedValueOnce(new Error('offline'))
  await list.more()
  expect(list).toMatchObject({ failed: 'more', ended: false })
  expect(list.rows).toHaveLength(30)
  // The first call asks for the failed page again, the second brings the last 10 coins: 30 + 30 +
  // 10 reaches the total of 70, which ends the list.
  await list.more()
  await list.more()
  expect(list).toMatchObject({ failed: null, ended: true })
  expect(list.rows.map((row) => row.baseSymbol)).toEqual(Array.from({ length: 70 }, (_, i) => `C${i}`))
})

test('a rank whose load fails has no rows of another one', async () => {
  const rank = ref<'main' | 'gainers'>('main')
  const list = scope.run(() => useMarketList({ rank }))!
  await settle()
  // Unlike a failed renewal, this leaves nothing to show, because the rows at hand belong to the
  // other rank.
  vi.mocked(coinApi.getList).mockRejectedValueOnce(new Error('offline'))
  rank.value = 'gainers'
  await settle()
  expect(list).toMatchObject({ rows: [], view: 'failed' })
})

test('pinned rows stay the same coins, and another exchange brings its own', async () => {
  const { list } = showList({ limit: 2, pinned: true })
  await settle()
  // This reply contains neither C0 nor C1, so the pinned rows can't have been picked from it.
  vi.mocked(coinApi.getList).mockImplementation(async () => coinPage(2, 30, 12))
  await list.reload()
  expect(list.rows.map((row) => row.baseSymbol)).toEqual(['C0', 'C1'])
  useExchangeStore().setVenue('bitget')
  await settle()
  expect(list.rows.map((row) => row.priceValue)).toEqual([20, 20])
})
