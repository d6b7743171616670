import { beforeEach, expect, test, vi } from 'vitest'
import { saveUserInfo } from '@/session/userInfo'
import { emptyUserState } from '@/session/userState'
import { clearTokens, storeTokens } from '@/api/session'
import { open } from '@/platform/pages'
import { ensureStrategyGuide } from './gates'

vi.mock('@/platform/pages')
vi.mock('@/api/client', async (original) => ({
  ...(await original<typeof import('@/api/client')>()),
  client: { get: async () => ({ code: 0, data: { id: 1, strategy_guide_completed: false } }) },
}))

beforeEach(() => {
  vi.clearAllMocks()
  emptyUserState()
  storeTokens('token', 'refresh')
})

test('a new user sees the guide before the first start, also when the profile has not told of it', async () => {
  saveUserInfo({ id: 1, strategy_guide_completed: false })
  expect(await ensureStrategyGuide()).toBe(false)
  expect(open).toHaveBeenCalledWith('/pages/strategy/guide')

  emptyUserState()
  saveUserInfo({ id: 1 })
  expect(await ensureStrategyGuide()).toBe(false)
})

test.each([true, null])('with the guide marked as %s the way is free', async (completed) => {
  saveUserInfo({ id: 1, strategy_guide_completed: completed })
  expect(await ensureStrategyGuide()).toBe(true)
  clearTokens()
  saveUserInfo({ strategy_guide_completed: false })
  expect(await ensureStrategyGuide()).toBe(true)
  expect(open).not.toHaveBeenCalled()
})
