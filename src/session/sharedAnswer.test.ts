/*
 * Checks when callers share one answer and when a new one is asked for. Each call of `ask` leaves
 * a function in `answers`, with which a test settles that call whenever it likes, even after a
 * later one. `shared` is made once and serves all tests, so its answer, the count of calls and the
 * waiting functions are cleared before each of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearTokens, storeTokens } from '@/api/session'
import { applyAppLocale } from '@/locale'
import { sharedAnswer } from './sharedAnswer'
import { noteStrategyDeed, strategyDeeds } from './strategyDeeds'
import { emptyUserState } from './userState'

const answers: ((answer: string | Error) => void)[] = []
const ask = vi.fn<() => Promise<string>>(
  () =>
    new Promise((resolve, reject) =>
      answers.push((answer) => (answer instanceof Error ? reject(answer) : resolve(answer))),
    ),
)
const shared = sharedAnswer(ask, { fresh: 1000, outdatedBy: strategyDeeds })

beforeEach(() => {
  vi.useFakeTimers()
  shared.forget()
  ask.mockClear()
  answers.length = 0
})
afterEach(() => void vi.useRealTimers())

test('one call serves everybody, for as long as its answer is fresh', async () => {
  const asked = [shared.get(), shared.get({ force: true })]
  answers[0]?.('one')
  expect(await Promise.all(asked)).toEqual(['one', 'one'])
  vi.advanceTimersByTime(999)
  expect(await shared.get()).toBe('one')
  expect(ask).toHaveBeenCalledTimes(1)

  // The answer is still fresh, but `force` skips it. The failure leaves both the answer and its
  // remaining time as they were.
  const forced = shared.get({ force: true })
  answers[1]?.(new Error('no network'))
  await expect(forced).rejects.toThrow('no network')
  expect(await shared.get()).toBe('one')

  // This is the thousandth millisecond, and freshness ends there, so the next `get` asks again.
  vi.advanceTimersByTime(1)
  void shared.get()
  // `keep` drops the call that is on its way, so its reply 'older' no longer replaces what was
  // learned.
  shared.keep('learned')
  answers[2]?.('older')
  await vi.advanceTimersByTimeAsync(0)
  expect(await shared.get()).toBe('learned')
  expect(ask).toHaveBeenCalledTimes(3)
})

test('an answer grows old even if the clock of the phone is set back', async () => {
  shared.keep('old')
  vi.setSystemTime(Date.now() - 86_400_000)
  expect(await shared.get()).toBe('old')
  vi.advanceTimersByTime(1000)
  void shared.get()
  expect(ask).toHaveBeenCalledTimes(1)
})

// The last column is what screens show right after the change: only a change of user removes the
// old answer, the others just make it outdated.
test.each<[string, () => unknown, string | null]>([
  ['whoever leaves', emptyUserState, null],
  ['whoever signs out', clearTokens, 'old'],
  ['whoever signs in', () => storeTokens('token', ''), 'old'],
  ['whoever pauses a strategy', noteStrategyDeed, 'old'],
  ['whoever changes the language', () => applyAppLocale('en'), 'old'],
])('%s gets a new answer, not the one that was asked for before', async (_, change, shown) => {
  // Set before `keep`, because a change of language makes the answer outdated, and so that 'en' is
  // a real change later.
  await applyAppLocale('zh-Hans')
  shared.keep('old')
  const early = shared.get({ force: true })
  await change()
  expect(shared.answer.value).toBe(shown)
  const late = shared.get()
  expect(ask).toHaveBeenCalledTimes(2)
  // The newer call is answered first. The older one still answers whoever waited for it, but isn't
  // kept.
  answers[1]?.('new')
  answers[0]?.('late')
  expect([await early, await late, await shared.get()]).toEqual(['late', 'new', 'new'])
  expect(shared.answer.value).toBe('new')
})
