/*
 * Checks which shapes of a performance report let `fetchOwnStanding` count open positions, and
 * which make it reject.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { fetchOwnStanding } from './ownStanding'

vi.mock('@/api/strategy')
const api = vi.mocked(strategyApi)

const summary = { total_return_pct: 1 }
const items = [{ side: 'LONG', size: '0.05', entry_price: '80000' }]

beforeEach(() => {
  // Mustn't be a draft, which holds nothing by definition: its report would never be read.
  api.getDetail.mockResolvedValue({ data: { id: 7, symbol: 'BTC/USDT', user_run_status: 'active' } })
})

// With a summary, `{ status: '' }` lacks `items` and counts as 0, but 'many' is no list, so
// `rowsOf` throws.
test.each([
  [{ summary, position: { items } }, 1],
  [{ position: { items } }, 1],
  [{ summary }, 0],
  [{ summary, position: null }, 0],
  [{ summary, position: { status: '' } }, 0],
  [{ summary, position: { items: 'many' } }, 'unknown'],
  [{ summary, position: 'long' }, 'unknown'],
  [{ position: {} }, 'unknown'],
  [{}, 'unknown'],
])('after the report %j, open positions: %s', async (report, count) => {
  api.getPerformance.mockResolvedValue({ data: report })
  // A rejection must stay distinct from 0 positions.
  const found = await fetchOwnStanding('7').catch(() => null)
  expect(found ? found.positions?.length : 'unknown').toBe(count)
})
