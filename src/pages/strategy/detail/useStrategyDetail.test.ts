/*
 * Checks which source decides whether a strategy counts as running: its record, then the status
 * request, then the page's address or a change told within the app. Each test opens the page in an
 * effect scope of its own with a mocked service.
 */
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearTokens, storeTokens } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { fakePage } from '@/platform/__mocks__/pages'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { useStrategyDetail } from './useStrategyDetail'

vi.mock('@/api/strategy')
vi.mock('@/platform/pages')

const api = vi.mocked(strategyApi)
/**
 * A timer runs after the promise callbacks that are already waiting, so the mocked answers have
 * arrived by then.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve))

let scope: EffectScope
beforeEach(() => {
  // Calls of earlier tests must not count where a test expects no status request.
  vi.clearAllMocks()
  scope = effectScope()
  storeTokens('token', 'refresh')
  fakePage.query = { id: '7', userRunStatus: 'active' }
})
afterEach(() => {
  // Ends the page's effects, so that they don't run on into the next test.
  scope.stop()
  clearTokens()
  fakePage.query = {}
})

async function openPage(record: object, status?: object) {
  api.getDetail.mockResolvedValue({ data: { id: 7, name: 'A', ...record } })
  if (status) api.getStatus.mockResolvedValue({ data: status })
  else api.getStatus.mockRejectedValue(new Error('no answer'))
  const page = scope.run(useStrategyDetail)!
  await settle()
  return page
}

// The address says "active" in each case, so "active" is expected only where neither reply says
// anything.
test.each<[string, object, object | undefined, string | undefined]>([
  ['the record says that nothing runs', { user_run_status: null }, undefined, undefined],
  ['the record says something else', { user_run_status: 'paused' }, { user_run_status: 'active' }, 'paused'],
  ['only the status says that nothing runs', {}, { user_run_status: null }, undefined],
  ['only the status says something else', {}, { user_run_status: 'paused' }, 'paused'],
  ['neither says anything', {}, { id: 7 }, 'active'],
  ['the status has no answer', {}, undefined, 'active'],
])('the address says that it runs, and %s', async (_, record, status, shown) => {
  const { card } = await openPage(record, status)
  expect(card.value?.userRunStatus).toBe(shown)
})

test('for a visitor the address never counts', async () => {
  clearTokens()
  const { card } = await openPage({})
  expect(card.value?.userRunStatus).toBeUndefined()
  // Without a token there is no run to ask about.
  expect(api.getStatus).not.toHaveBeenCalled()
})

test('what has just been started is not offered again, though the service says nothing', async () => {
  fakePage.query = { id: '7' }
  const { card } = await openPage({})
  expect(card.value?.userRunStatus).toBeUndefined()
  // The reload that follows still brings no status, so the one told here has to outlast it.
  tellStrategyChange({ id: '7', status: 'active' })
  await settle()
  expect(card.value?.userRunStatus).toBe('active')
})
