/*
 * Checks the coin search: when it asks the service, which answer counts and what is on screen
 * meanwhile. Fake timers control the pause after typing, and requests stay open until a test
 * answers them, so replies can arrive in any order. Both exchanges record into the same list of
 * calls, numbered in the order they were sent.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref, type EffectScope } from 'vue'
import { useExchangeStore } from '@/session/venue'
import { bitgetMarketApi } from '@/api/bitgetMarket'
import { marketApi } from '@/api/market'
import { normalizeCoin } from '@/market/coin'
import { toMarketRow } from '@/market/row'
import { useCoinSearch } from './useCoinSearch'

vi.mock('@/api/market')
vi.mock('@/api/bitgetMarket')
vi.mock('@/platform/pages')

const text = ref('')
let scope: EffectScope

/** The calls, each with the way to answer it. */
let calls: { keyword?: string; answer: (symbol: string) => void }[]
const receive = (query?: { keyword?: string }) =>
  new Promise<unknown>((resolve) =>
    calls.push({
      keyword: query?.keyword,
      // The second item has no symbol and must not become a row, which every expected list of rows
      // checks along the way.
      answer: (symbol) => resolve({ data: { items: [{ symbol }, { name: 'not traded' }] } }),
    }),
  )

beforeEach(() => {
  vi.useFakeTimers()
  useExchangeStore().setVenue('weex')
  calls = []
  vi.mocked(marketApi.searchSymbols).mockImplementation(receive)
  vi.mocked(bitgetMarketApi.getCoins).mockImplementation(receive)
  text.value = ''
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

async function type(...texts: string[]) {
  for (const typed of texts) {
    text.value = typed
    // Lets watchers see each text by itself; otherwise they would run once, for the last one.
    await nextTick()
  }
}
/**
 * Moves the fake clock far enough for a waiting question to go out, and lets settled promises run
 * their callbacks.
 */
const rest = () => vi.advanceTimersByTimeAsync(180)

test('the service is asked when typing rests, and only the last answer counts', async () => {
  const { found } = scope.run(() => useCoinSearch(text, () => []))!
  await type('b', 'bt', ' btc ')
  expect(found.view).toBe('loading')
  await rest()
  await type('eth')
  await rest()
  expect(calls.map(({ keyword }) => keyword)).toEqual(['BTC', 'ETH'])
  // Answered in reverse: BTC arrives last but belongs to an older text, so ETH stays.
  calls[1]!.answer('ETH')
  calls[0]!.answer('BTC')
  await rest()
  expect(found.rows.map((row) => row.pair)).toEqual(['ETH/USDT'])

  // Clearing the text within the pause also cancels the question for "so", which leaves the count
  // at 2.
  await type('so', '  ')
  await rest()
  expect(calls).toHaveLength(2)
})

test('until the answer is here, the rows on screen that fit stay; after a failure it comes with the network', async () => {
  const leading = ['BTC', 'DOGE', 'DOT'].map((symbol) => toMarketRow(normalizeCoin({ symbol })))
  const { found } = scope.run(() => useCoinSearch(text, () => leading))!
  const shown = () => found.rows.map((row) => row.baseSymbol)
  await type('do')
  expect(shown()).toEqual(['DOGE', 'DOT'])
  // This rejection replaces the recording mock for one call, so the failed request isn't in the
  // list of calls. The question for "do" never went out, because typing went on.
  vi.mocked(marketApi.searchSymbols).mockRejectedValueOnce(new Error('offline'))
  await type('dog')
  expect(shown()).toEqual(['DOGE'])
  await rest()
  expect(found.view).toBe('failed')

  // Coming back online repeats the failed question without any typing.
  window.dispatchEvent(new Event('online'))
  await rest()
  calls.at(-1)!.answer('DOGE')
  await rest()
  expect(shown()).toEqual(['DOGE'])
})

test('only a reply with a list can say that nothing was found', async () => {
  const { found } = scope.run(() => useCoinSearch(text, () => []))!
  // An object without a list counts as a failure, while an empty list is a real answer.
  vi.mocked(marketApi.searchSymbols).mockResolvedValueOnce({ data: {} }).mockResolvedValueOnce({ data: [] })
  await type('dog')
  await rest()
  expect(found.view).toBe('failed')
  await type('doge')
  await rest()
  expect(found.view).toBe('empty')
})

test('another exchange is asked for the same text, and nobody after the page has gone', async () => {
  const { found } = scope.run(() => useCoinSearch(text, () => []))!
  await type('btc')
  await rest()
  useExchangeStore().setVenue('bitget')
  await nextTick()
  await rest()
  // The first call went to the previous exchange, so its answer must not show up under the new
  // one.
  calls[0]!.answer('OLD')
  calls[1]!.answer('BTC')
  await rest()
  expect(bitgetMarketApi.getCoins).toHaveBeenCalledWith({ page: 1, size: 50, keyword: 'BTC' })
  expect(found.rows.map((row) => row.pair)).toEqual(['BTC/USDT'])

  await type('eth')
  // Stopping the scope during the pause drops the waiting question, so no third call is made.
  scope.stop()
  await rest()
  expect(calls).toHaveLength(2)
})
