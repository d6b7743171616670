/*
 * Checks useDailyReview against spied API calls, above all what it shows when answers are lost,
 * late or refused. Each test starts with a loaded review that is open and not yet written, then
 * changes what the spies answer before it calls write.
 */
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi, type MockInstance } from 'vitest'
import { exchangeApi } from '@/api/exchange'
import { BusinessError, NetworkError } from '@/api/failure'
import { dialogs } from '@/platform/dialogs'
import { useDailyReview } from './useDailyReview'

vi.mock('@/platform/pages')

const OPEN = { data: { can_analyze: true, already_generated: false } }
/**
 * can_analyze stays true on purpose, so isOpen turns false only because the review exists.
 */
const WRITTEN = { data: { can_analyze: true, already_generated: true, analysis: { content: 'A calm day' } } }

/**
 * Waits for one timer turn, which lets promises that are already resolved run their follow-ups.
 */
const settle = () => new Promise<void>((resolve) => setTimeout(resolve))

let ask: MockInstance
let send: MockInstance
let scope: EffectScope
let it: ReturnType<typeof useDailyReview>
beforeEach(async () => {
  ask = vi.spyOn(exchangeApi, 'getWeexDailyAiAnalysis').mockResolvedValue(OPEN)
  send = vi.spyOn(exchangeApi, 'generateWeexDailyAiAnalysis').mockResolvedValue(WRITTEN)
  scope = effectScope()
  // The composable runs in a scope of its own, as there is no component here, and the scope is
  // stopped after each test.
  it = scope.run(() => useDailyReview())!
  await settle()
})
afterEach(() => scope.stop())

// The reload is asked for first and answered last. By then write has raised its counter from 0 to
// 1, so the late OPEN is dropped and the written review stays.
test('once the review is written, no older answer offers it again', async () => {
  let answer!: (reply: object) => void
  ask.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  expect(it.review.data?.isOpen).toBe(true)
  const renewal = it.review.reload()
  await it.write()
  answer(OPEN)
  await renewal
  expect(it.review.data).toMatchObject({
    isOpen: false,
    isWritten: true,
    analysis: { content: 'A calm day' },
  })
})

// In both cases writeReview rejects, and the review is then found by fetching it, so the user sees
// the success toast.
test.each([
  ['a lost answer', () => Promise.reject(new NetworkError('offline'))],
  ['an answer without a review', () => Promise.resolve({ code: 0, data: { success: true } })],
])('%s: the service is asked what has become of it', async (_, reply) => {
  send.mockImplementation(reply)
  ask.mockResolvedValue(WRITTEN)
  await it.write()
  expect(it.review.data?.isWritten).toBe(true)
  expect(dialogs.toast?.text).toBe('mine_pnl_analysis_pages_text39')
})

test('what nobody confirms is not written, and can be tried again', async () => {
  send.mockRejectedValue(new NetworkError('offline'))
  ask.mockRejectedValue(new NetworkError('offline'))
  await it.write()
  // write doesn't wait for the reload it starts after a failure, so its outcome shows only after
  // this.
  await settle()
  expect(it.review).toMatchObject({ failed: true, data: { isOpen: true, isWritten: false } })
  expect(it.writing.value).toBe(false)
  expect(dialogs.toast?.text).toBe('offline')
})

// The service's own message is shown, and the reload after the failure brings in the review that
// already exists.
test('a refusal is told, and the review of another phone shows', async () => {
  send.mockRejectedValue(new BusinessError({ statusCode: 200, data: { code: 1, msg: 'written already' } }))
  ask.mockResolvedValue(WRITTEN)
  await it.write()
  await settle()
  expect(dialogs.toast?.text).toBe('written already')
  expect(it.review.data?.isWritten).toBe(true)
})
