import { beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/account/userState'
import { exchangeApi } from '@/api/exchange'
import { clearTokens, storeTokens } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { hasConnection, loadHomeAssets, useHomeAssets } from './assets'

vi.mock('@/api/exchange')
vi.mock('@/api/strategy')

const exchange = vi.mocked(exchangeApi)
const getOverview = vi.mocked(strategyApi.getMyStrategyOverview)
const { connected, account, earnings, failed, amountsVisible } = useHomeAssets()

beforeEach(() => {
  emptyUserState()
  storeTokens('token', '')
  exchange.getAccounts.mockResolvedValue([{ id: 1 }])
  exchange.getWeexAssets.mockResolvedValue({ data: { total_usdt: '1234.5', totalCny: 0 } })
  getOverview.mockResolvedValue({ data: { running_strategy_count: 3, todayPnl: '-0.5' } })
})

test.each([
  [[], false],
  [[{ id: 1, exchange: ' WEEX ' }], true],
  [[{ id: 1, is_active: false }], false],
  [
    [
      { id: 1, is_active: false },
      { id: 2, exchange: '', isActive: true },
    ],
    true,
  ],
  [[{ id: 1, exchange: 'bitget', is_active: true }], false],
  [[{ exchange: 'weex', is_active: true }], false],
])('with the accounts %j, one is connected: %s', (accounts, is) => expect(hasConnection(accounts)).toBe(is))

test('who has no account has earned nothing, and is asked nothing more', async () => {
  exchange.getAccounts.mockResolvedValue({ data: [] })
  await loadHomeAssets()
  expect([connected.value, account.value, earnings.value?.total]).toEqual([false, null, 0])
  expect(exchange.getWeexAssets).not.toHaveBeenCalled()
})

test('the figures of a known account come at once, and go with the account', async () => {
  await loadHomeAssets()
  let answer!: (accounts: unknown) => void
  exchange.getAccounts.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  exchange.getWeexAssets.mockResolvedValue({ data: { total_usdt: 7 } })
  const load = loadHomeAssets()
  await vi.waitFor(() => expect(account.value?.total).toBe(7))
  answer([])
  await load
  expect([connected.value, account.value, earnings.value?.running]).toEqual([false, null, 0])
})

test('what fails is told and keeps the figures of before', async () => {
  await loadHomeAssets()
  exchange.getWeexAssets.mockRejectedValue(new Error('no answer'))
  getOverview.mockResolvedValue({ data: { running_strategy_count: 4 } })
  await loadHomeAssets()
  expect([account.value?.total, account.value?.yuan, earnings.value?.running]).toEqual([1234.5, 0, 4])
  expect(failed.value).toBe(true)
  exchange.getAccounts.mockRejectedValue(new Error('no answer'))
  await loadHomeAssets()
  expect([connected.value, earnings.value?.running, failed.value]).toEqual([true, 4, true])
})

test('a connection that the exchange has ended is to be made anew, not asked again', async () => {
  exchange.getWeexAssets.mockRejectedValue({ data: { code: '20005' } })
  await loadHomeAssets()
  expect([connected.value, earnings.value?.running, failed.value]).toEqual([false, 3, false])
})

test('nothing of a user is left, nor comes after him', async () => {
  let answer!: (reply: unknown) => void
  exchange.getWeexAssets.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const load = loadHomeAssets()
  await vi.waitFor(() => expect(earnings.value?.today).toBe(-0.5))
  amountsVisible.value = true
  clearTokens()
  emptyUserState()
  answer({ data: { total_usdt: 99 } })
  await load
  expect([connected.value, account.value, earnings.value, amountsVisible.value]).toEqual([
    null,
    null,
    null,
    false,
  ])
})
