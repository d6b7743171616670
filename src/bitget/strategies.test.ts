/*
 * Tests the strategy store against a mocked service: overlapping loads, partial failures, filters,
 * the look-up of a strategy behind an instance, and the emptying when the user's state goes. The
 * store is one object shared by all tests, so each test starts from emptied state and fresh
 * default answers.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/account/userState'
import { bitgetApi } from '@/api/bitget'
import { useBitgetPortfolioStore } from './portfolio'
import { useBitgetStrategyStore } from './strategies'

vi.mock('@/api/bitget')
const api = vi.mocked(bitgetApi)

const rows = (...ids: string[]) => ({
  data: { items: ids.map((id) => ({ instance_id: id, bg_strategy_id: `s-${id}`, strategy_link: 'linked' })) },
})

// Clearing the mocks resets the counted calls. The answers are set anew because a test may have
// replaced them with lasting failures.
beforeEach(() => {
  vi.clearAllMocks()
  emptyUserState()
  api.getMyStrategies.mockResolvedValue(rows('a'))
  api.getMyStrategiesOverview.mockResolvedValue({ data: { running_instances: 1 } })
  api.getQuota.mockResolvedValue({ data: { limit: 3 } })
})

test('of overlapping loads the last one asked for counts', async () => {
  const store = useBitgetStrategyStore()
  let answer!: (reply: unknown) => void
  // Only the first request hangs on this promise; the one that the filter causes gets the default
  // answer and finishes first.
  api.getMyStrategies.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const slow = store.load()
  await store.setStatusFilter(' running ')
  // The overtaken request answers last, and its row must not replace the newer list.
  answer(rows('old'))
  await slow
  expect(api.getMyStrategies).toHaveBeenLastCalledWith(expect.objectContaining({ status: 'running' }))
  expect(store.mineRows).toEqual(rows('a').data.items)
  expect(store.loading).toBe(false)
})

test('a failed list says why, and leaves the rest', async () => {
  const store = useBitgetStrategyStore()
  api.getMyStrategies.mockRejectedValue({})
  api.getQuota.mockRejectedValue({})
  api.getMyStrategiesOverview.mockRejectedValueOnce({})
  await store.load()
  expect(store).toMatchObject({ mineRows: [], errorText: 'load_failed', overviewFailed: true, loaded: false })
  // The list and the quota still fail here, but the overview's single failure is used up, so its
  // data must arrive on its own.
  await store.load({ silent: true })
  expect(store).toMatchObject({ overviewFailed: false, overview: { running_instances: 1 } })
})

test('filters load when they change, and a keyword also when it is given again', async () => {
  const store = useBitgetStrategyStore()
  // Blank input trims to the empty filters that are already set, so neither call loads.
  await store.applyKeyword('  ')
  await store.setStatusFilter('')
  expect(api.getMyStrategies).not.toHaveBeenCalled()
  // Three loads: a new keyword, the same one after trimming, and the removal of it.
  for (const keyword of ['btc', 'btc ', '']) await store.applyKeyword(keyword)
  expect(api.getMyStrategies).toHaveBeenCalledTimes(3)
})

test('the strategy behind an instance is looked up once, unless the look-up fails', async () => {
  const store = useBitgetStrategyStore()
  api.getMyStrategies.mockRejectedValueOnce(new Error('no answer'))
  expect(await store.resolveStrategyLink('a')).toMatchObject({ resolved: false })
  const linked = { resolved: true, bgStrategyId: 's-a', strategyLink: 'linked' }
  expect(await store.resolveStrategyLink(' a ')).toEqual(linked)
  expect(await store.resolveStrategyLink('gone')).toEqual({
    resolved: true,
    bgStrategyId: '',
    strategyLink: '',
  })
  await store.resolveStrategyLink('gone')
  // One call failed, one found "a", and one found no "gone". The second question about "gone" was
  // answered from memory, as a successful look-up without a match is kept too.
  expect(api.getMyStrategies).toHaveBeenCalledTimes(3)
})

test('nothing of a user is left, not even what was still on its way', async () => {
  const store = useBitgetStrategyStore()
  const portfolio = useBitgetPortfolioStore()
  portfolio.setOverview({
    credentialId: 'c',
    available_usdt: '12.50',
    total_assets_usdt: 0,
    position_count: '3',
  })
  expect(portfolio).toMatchObject({ availableUsdt: '12.50', totalAssetsUsdt: '0', positionCount: 3 })
  await store.applyKeyword('btc')
  const load = store.load()
  // The load is still waiting here. Its answer must be dropped, and `loading` must be cleared by
  // the reset, since the overtaken load no longer does it.
  emptyUserState()
  await load
  expect(store).toMatchObject({ mine: null, overview: null, quota: null, keywordFilter: '', loading: false })
  expect(portfolio).toMatchObject({ credentialId: '', availableUsdt: null, positionCount: null })
})
