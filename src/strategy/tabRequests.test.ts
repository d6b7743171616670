/*
 * Checks that requests for a tab's status or category reach their watchers and storage, and go
 * when the user's state is emptied.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { emptyUserState } from '@/session/userState'
import { switchTab } from '@/platform/pages'
import { storage } from '@/platform/storage'
import {
  goToMyStrategies,
  goToStrategyPlaza,
  requestedMineStatus,
  requestedStrategyCategory,
  requestMineStatus,
  requestStrategyCategory,
} from './tabRequests'

vi.mock('@/platform/pages')

beforeEach(emptyUserState)

test('the same status asked for twice is told twice, an unknown one never', () => {
  const seen: unknown[] = []
  // Without the sync flush, the callbacks would wait until after stop() and `seen` would stay
  // empty. The repeated 'active' counts only if each request sets a new value, since watch skips
  // an unchanged one.
  const stop = watch(requestedMineStatus, (request) => seen.push(request?.status), { flush: 'sync' })
  for (const status of ['active', 'active', 'running']) requestMineStatus(status)
  stop()
  expect(seen).toEqual(['active', 'active'])
  requestStrategyCategory('ranking')
  expect(requestedStrategyCategory.value).toBe('')
})

test('a tab finds its category when it shows', async () => {
  // The check runs inside the switch itself, so a category stored only afterwards fails the test.
  vi.mocked(switchTab).mockImplementation(async (path) => {
    expect(storage.get('strategy.activeCategory')).toBe(
      path.endsWith('personal-strategy') ? 'mine' : 'recommend',
    )
    return true
  })
  await goToMyStrategies()
  expect(requestedStrategyCategory.value).toBe('')
  await goToStrategyPlaza()
  expect(requestedStrategyCategory.value).toBe('recommend')
  expect(switchTab).toHaveBeenCalledTimes(2)
  emptyUserState()
  expect([requestedStrategyCategory.value, storage.get('strategy.activeCategory')]).toEqual(['', undefined])
})
