/*
 * Checks how the service's martingale replies become texts, tones and counts. The API is mocked,
 * so each test sets a reply and reads what the fetching function makes of it. The locale is fixed
 * first, because the expected texts are English.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { applyAppLocale } from '@/locale'
import { fetchMartingaleCycles, fetchMartingaleState } from './martingale'

vi.mock('@/api/strategy')
const api = vi.mocked(strategyApi)
beforeAll(() => applyAppLocale('en'))

const state = (data: unknown) => {
  api.getMartingaleRuntime.mockResolvedValue({ code: 0, data })
  return fetchMartingaleState('7')
}

// Case doesn't matter for known words. `PAUSED` has neither a text nor a tone here, so it stays as
// it came.
test.each([
  ['reconciling', 'Being checked', 'warn'],
  ['ACTIVE', 'Active', 'up'],
  ['PAUSED', 'PAUSED', undefined],
])('a status of %s reads %s', async (status, text, tone) => {
  expect(await state({ status })).toMatchObject({ status: text, tone })
})

test('orders of which nobody knows are counted once the authorisation has lapsed', async () => {
  // Two of the three count, since case is ignored and `FILLED` is settled. Without the refusal the
  // result is null, not 0.
  const pending_orders = ['pending', 'PENDING', 'FILLED'].map((order_status) => ({ order_status }))
  expect((await state({ status: 'ACTIVE', pending_orders })).lostOrders).toBeNull()
  expect((await state({ add_blocked_reason: 'auth_invalid', pending_orders })).lostOrders).toBe(2)
})

test('cycles are told by their end, and what is unknown is no zero', async () => {
  const started = new Date(2024, 4, 1, 8, 5).getTime()
  // With an end of 0 the start is the time shown; month 4 is May, as months count from 0.
  const cycle = { direction: 'LONG', batch_count: 2, closed_at_ms: 0, started_at_ms: started }
  const items = [
    { ...cycle, exit_reason: 'exchange_position_synced', pnl_est: 0 },
    { ...cycle, exit_reason: 'TIMED_OUT', pnl_est: null },
  ]
  api.getMartingaleCycles.mockResolvedValue({ code: 0, data: { summary: { total_cycles: 2 }, items } })
  expect((await fetchMartingaleCycles('7')).latest).toMatchObject([
    { time: '2024-05-01 08:05', about: 'Long · 2 batches · Position synced', pnl: '0.00 USDT' },
    { about: 'Long · 2 batches · TIMED_OUT', pnl: '--' },
  ])
  // The items are still in this reply, but a total of 0 outweighs them.
  api.getMartingaleCycles.mockResolvedValue({ code: 0, data: { summary: { total_cycles: 0 }, items } })
  expect(await fetchMartingaleCycles('7')).toEqual({ figures: [], latest: [] })
})
