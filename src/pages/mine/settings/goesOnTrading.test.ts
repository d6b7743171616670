/*
 * Checks the text that describeTrading gives before a logout, with the APIs of both exchanges
 * mocked. One strategy runs at WEEX and two at Bitget, so the singular and the plural wording both
 * appear.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { exchangeApi } from '@/api/exchange'
import { strategyApi } from '@/api/strategy'
import { applyAppLocale } from '@/locale'
import { describeTrading } from './goesOnTrading'

vi.mock('@/api/bitget')
vi.mock('@/api/exchange')
vi.mock('@/api/strategy')
vi.mock('@/platform/pages')

// The expected texts are English, so the locale is set first.
beforeAll(() => applyAppLocale('en'))

const listOf = (...items: object[]) => ({ code: 0, data: { items } })
const instance = (credential_id: number) => ({
  instance_id: `i${credential_id}`,
  credential_id,
  status: 'enabled',
})

beforeEach(() => {
  vi.mocked(strategyApi.getMine).mockResolvedValue(listOf({ id: 1, name: 'A' }))
  vi.mocked(exchangeApi.getAccounts).mockResolvedValue(listOf({ id: 5, is_active: true }))
  vi.mocked(bitgetApi.getMyStrategies).mockResolvedValue(listOf(instance(61), instance(62)))
  vi.mocked(bitgetApi.getAccounts).mockResolvedValue(listOf({ credential_id: 61 }, { credential_id: 62 }))
})

test('who logs out learns what goes on trading, and of what nobody can say', async () => {
  expect(await describeTrading()).toBe(
    '1 strategy goes on trading at WEEX.\n2 strategies go on trading at Bitget.',
  )
  vi.useFakeTimers()
  // This request never settles, so WEEX can only end by running out of time.
  vi.mocked(strategyApi.getMine).mockReturnValue(new Promise(() => {}))
  const late = describeTrading()
  // Matches the 3000 ms of patience. Bitget's count is still reported, and the line about the
  // unknown exchange comes last.
  await vi.advanceTimersByTimeAsync(3000)
  expect(await late).toMatch(/^2 strategies.*Bitget\.\nWe can't tell.*at WEEX\./)
  vi.useRealTimers()
})
