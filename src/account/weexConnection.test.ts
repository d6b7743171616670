import { expect, test, vi } from 'vitest'
import { exchangeApi } from '@/api/exchange'
import { dialogs, toast } from '@/platform/dialogs'
import { emptyUserState } from './userState'
import { cacheExchangeStatus, getExchangeStatus, isWeexAccount } from './weexConnection'

vi.mock('@/api/exchange')
const getAccounts = vi.mocked(exchangeApi.getAccounts)

test('a status stands for eight seconds, and ends with its user', async () => {
  vi.useFakeTimers()
  getAccounts.mockResolvedValue([])
  expect(await Promise.all([getExchangeStatus(), getExchangeStatus()])).toEqual(['missing', 'missing'])
  await vi.advanceTimersByTimeAsync(7999)
  await getExchangeStatus()
  expect(getAccounts).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  await getExchangeStatus()
  expect(getAccounts).toHaveBeenCalledTimes(2)

  cacheExchangeStatus('connected')
  expect(await getExchangeStatus()).toBe('connected')
  emptyUserState()
  const late = getExchangeStatus()
  emptyUserState()
  await late
  await getExchangeStatus()
  expect(getAccounts).toHaveBeenCalledTimes(4)
  vi.useRealTimers()
})

test('an answer that says nothing is no missing account, and the user is told', async () => {
  emptyUserState()
  toast('')
  getAccounts.mockResolvedValue({ code: 0, data: null })
  expect(await getExchangeStatus()).toBe('unknown')
  expect(dialogs.toast?.text).toBe('请求失败，请稍后重试')
})

test.each([
  [{ exchange: '' }, true],
  [{ exchange_name: 'WEEX Pro' }, true],
  [{ exchangeName: 'Bitget' }, false],
])('%j is at WEEX: %s', (account, isOurs) => expect(isWeexAccount(account)).toBe(isOurs))
