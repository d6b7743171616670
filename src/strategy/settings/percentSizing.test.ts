/*
 * Checks how a share of the available balance becomes the amount of an order, together with the
 * balance and price lookups it needs. Just the HTTP client is replaced, so the lookups run their
 * own code on the mocked replies. The calculation resolves with a problem or null and writes the
 * amount into the form, which is why tests look at both.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { forgetWeexBalance, getWeexUsdtAvailable } from '@/account/weexBalance'
import { client } from '@/api/client'
import { applyAppLocale } from '@/locale'
import { getSymbolLastPrice } from '@/market/lastPrice'
import type { StrategyConfigForm } from './form'
import type { OrderInputMode } from './orderSize'
import { resolvePercentOrderAmount } from './percentSizing'
import { DEFAULT_START_FORM } from './startForm'

const balance = vi.fn<() => unknown>()
const tickers = vi.fn<() => unknown>()

beforeEach(async () => {
  await applyAppLocale('en')
  // The balance is kept between calls, so without this a test could get the one from the test
  // before.
  forgetWeexBalance()
  balance.mockReset().mockReturnValue({ data: { available: '200' } })
  tickers.mockReset().mockReturnValue({
    data: [
      { symbol: 'BTCUSDT', last_price: 9 },
      { symbol: 'ETH/USDT', last_price: 800 },
    ],
  })
  vi.spyOn(client, 'get').mockImplementation(async (path) =>
    String(path).includes('usdt-balance') ? balance() : tickers(),
  )
})

const formWith = (mode: OrderInputMode, { percent = '25', leverage = '10' } = {}): StrategyConfigForm => ({
  ...DEFAULT_START_FORM,
  symbol: 'ETH/USDT',
  leverage,
  order: { mode, amount: '1', percent },
})

// 25% of 200 USDT is 50. With leverage 10 at a price of 800, that buys 50 × 10 / 800 = 0.625 ETH,
// or 625 contracts of 0.001. Without leverage or a share, the function returns before it clears
// the amount, so "1" stays.
test.each([
  ['quote', {}, '50'],
  ['percent', {}, '50'],
  ['cost', {}, '50'],
  ['base', {}, '0.625'],
  ['contracts', {}, '625'],
  ['base', { leverage: '0' }, '1'],
  ['quote', { percent: '' }, '1'],
] as const)('25 %% of 200 USDT by %s with %j is %s', async (mode, values, amount) => {
  const form = formWith(mode, values)
  expect(await resolvePercentOrderAmount(form)).toBeNull()
  expect(form.order).toMatchObject({ mode, amount })
})

test('without a share, a balance or a price the form says why, and keeps no amount of another day', async () => {
  const form = formWith('base')
  tickers.mockReturnValue({ data: [{ symbol: 'ETHUSDT', last_price: 0 }] })
  expect(await resolvePercentOrderAmount(form)).toMatch(/^Failed to load the latest price/)
  balance.mockReturnValue({ data: { available: 0 } })
  // The 200 USDT loaded a moment ago would otherwise still be used, and the new reply never
  // requested.
  forgetWeexBalance()
  expect(await resolvePercentOrderAmount(formWith('quote'))).toMatch(/Deposit at WEEX/)
  balance.mockReturnValue({ data: {} })
  forgetWeexBalance()
  expect(await resolvePercentOrderAmount(form)).toMatch(/^Failed to load the available balance/)
  expect(await resolvePercentOrderAmount(formWith('percent', { percent: '0' }))).toBe(
    'Please set a valid order percentage first.',
  )
  // The old "1" is cleared before the balance is requested, so a failure at any later step leaves
  // no amount.
  expect(form.order.amount).toBe('')
})

// The share is 1 USDT, or 10 with leverage. For ETH, 10 / (800 × 0.001) = 12.5 is cut to 12
// contracts; for BTC, less than one is left.
test.each([
  ['BTC/USDT', 1_500_000, '', /^0.5% of your available balance isn't enough for one contract/],
  ['ETH/USDT', 800, '12', /^null$/],
  ['BNB/USDT', 800, '', /^We don't know how many BNB/],
])('0.5 %% of 200 USDT in contracts of %s at %d are "%s"', async (symbol, last_price, amount, problem) => {
  tickers.mockReturnValue({ data: [{ symbol, last_price }] })
  const form = { ...formWith('contracts', { percent: '0.5' }), symbol }
  expect(String(await resolvePercentOrderAmount(form))).toMatch(problem)
  expect(form.order.amount).toBe(amount)
})

// A forced refresh joins a request that is still under way, but once the answer is there, it sends
// a new one.
test('callers share one balance request and its answer for eight seconds', async () => {
  vi.useFakeTimers()
  balance.mockReturnValue({ data: { assets: [{ coin: 'BTC' }, { coin: 'usdt', available: 42.5 }] } })
  expect(await Promise.all([getWeexUsdtAvailable(), getWeexUsdtAvailable({ forceRefresh: true })])).toEqual([
    42.5, 42.5,
  ])
  vi.advanceTimersByTime(7999)
  await getWeexUsdtAvailable()
  expect(balance).toHaveBeenCalledTimes(1)
  await getWeexUsdtAvailable({ forceRefresh: true })
  expect(balance).toHaveBeenCalledTimes(2)
  vi.advanceTimersByTime(8000)
  await getWeexUsdtAvailable()
  expect(balance).toHaveBeenCalledTimes(3)
  vi.useRealTimers()
})

// The first caller still gets its 200, but the last call shows that this answer hasn't replaced
// the 7.
test('the answer to a user who has left is not kept for the next one', async () => {
  const first = getWeexUsdtAvailable()
  forgetWeexBalance()
  balance.mockReturnValue({ data: { available: 7 } })
  expect(await getWeexUsdtAvailable()).toBe(7)
  expect(await first).toBe(200)
  expect(await getWeexUsdtAvailable()).toBe(7)
})

// BTCUSDT comes first in the list, so taking the first or a similar symbol would give 9.
test.each(['BTC/USDC', 'BTC/USD'])('the price of %s is its own', async (symbol) => {
  const name = symbol.replace('/', '')
  tickers.mockReturnValue({
    data: [
      { symbol: 'BTCUSDT', last: 9 },
      { symbol: name, last: 8 },
    ],
  })
  expect(await getSymbolLastPrice(symbol)).toBe(8)
  expect(await getSymbolLastPrice(name)).toBe(8)
})

test('a price without a symbol of its own counts', async () => {
  tickers.mockReturnValue({ data: { price: '3.5' } })
  expect(await getSymbolLastPrice('sol')).toBe(3.5)
  await expect(getSymbolLastPrice('')).rejects.toThrow('symbol is missing')
})
