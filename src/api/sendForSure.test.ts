/*
 * Checks what `sendForSure` gives the caller and shows the user when a call is refused, loses its
 * answer or hangs. Fake timers replace the waits, so the expected times are exact sums of the
 * limits in `sendForSure`. `lose` covers a call that fails at once, `hang` one that stays open;
 * both report the outcome, its time and the message shown meanwhile.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { dialogs } from '@/platform/dialogs'
import { BusinessError, NetworkError, SignInError } from './failure'
import { wasRefused } from './lostAnswer'
import { sendForSure, UnansweredError } from './sendForSure'
import { storeTokens } from './session'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const lost = () => Promise.reject(new NetworkError('no answer'))
/**
 * A look like this ends only when its time limit gives up on it.
 */
const never = () => new Promise<never>(() => {})

/** Sends with a lost answer. After these many ms, `find` says what has come of it. */
async function lose(find: (time: number) => Promise<string | null>) {
  const start = Date.now()
  // Both outcomes become plain values here, so a rejection is already handled while the timers
  // advance.
  const result = sendForSure<string>({ what: '暂停' }, lost, () => find(Date.now() - start)).then(
    (value) => ({ value, time: Date.now() - start }),
    (error: Error) => ({ error, time: Date.now() - start }),
  )
  // The message is read during the search, as it is taken away at the end. Together, the 30 s
  // outlast the 20 s of patience.
  await vi.advanceTimersByTimeAsync(10_000)
  const note = dialogs.toast?.text
  await vi.advanceTimersByTimeAsync(20_000)
  return { ...(await result), note }
}

// On the slow line, the first look is given up at 5 s and the limit doubles to 10 s. After a pause
// of 1 s, the second look starts at 6 s and needs 6 s, which makes 12 s.
test.each([
  ['shows at once', async () => 'paused', 0],
  [
    'shows once the line is back',
    (time: number) => (time < 12_000 ? lost() : Promise.resolve('paused')),
    12_000,
  ],
  ['comes late from a slow service', async (time: number) => (time < 3000 ? null : 'paused'), 3000],
  [
    'shows after a look without an answer',
    (time: number) => (time ? Promise.resolve('paused') : never()),
    6000,
  ],
  [
    'comes over a slow line',
    () => new Promise<string>((resolve) => setTimeout(() => resolve('paused'), 6000)),
    12_000,
  ],
])('a result that %s is found', async (_, find, time) => {
  expect(await lose(find)).toMatchObject({ value: 'paused', time })
  expect(dialogs.toast).toBeNull()
})

/** Sends a call that hangs. It fails after 60 s, or answers at `answersAt`. `find` says what the service shows. */
async function hang(find: () => Promise<string | null>, answersAt = Infinity) {
  const start = Date.now()
  const send = () =>
    new Promise<string>((resolve, reject) => {
      setTimeout(() => reject(new NetworkError('')), 60_000)
      if (answersAt < Infinity) setTimeout(() => resolve('answered'), answersAt)
    })
  const looks: boolean[] = []
  const result = sendForSure<string>({ what: '暂停' }, send, (hangs) => {
    looks.push(hangs)
    return find()
  }).then(
    (value) => ({ value, time: Date.now() - start }),
    (error: Error) => ({ error, time: Date.now() - start }),
  )
  // The first look comes at 5 s, so by now a message is up if it found nothing.
  await vi.advanceTimersByTimeAsync(7000)
  const note = dialogs.toast?.text
  // Long enough for the failure at 60 s and the search of 5 s after it.
  await vi.advanceTimersByTimeAsync(90_000)
  expect(dialogs.toast).toBeNull()
  return { ...(await result), note, looks }
}

describe('a call that hangs', () => {
  test('is looked for after 5 s', async () => {
    expect(await hang(async () => 'paused')).toMatchObject({ value: 'paused', time: 5000, looks: [true] })
  })

  test.each([
    ['the service shows nothing', async () => null],
    ['nobody can say', lost],
  ])('counts as long as %s', async (_, find) => {
    const { note, ...answer } = await hang(find, 30_000)
    expect(answer).toMatchObject({ value: 'answered', time: 30_000 })
    expect(note).toContain('“暂停”还没有收到回复')
  })

  // The call fails at 60 s, and only a look 5 s later may settle on "nothing", hence 65 s. Looks
  // during the hang pass `true` and come before those that pass `false`.
  test('may still be done until it ends, so "not done" counts only after that', async () => {
    const { error, time, looks } = (await hang(async () => null)) as Awaited<ReturnType<typeof hang>> & {
      error: Error
    }
    expect([wasRefused(error), time, looks.lastIndexOf(true) < looks.indexOf(false)]).toEqual([
      true,
      65_000,
      true,
    ])
  })

  // An error that leads to the login ends the looking, but the call itself is still awaited and
  // answers at 30 s.
  test('sends nobody to the login every second', async () => {
    const find = vi.fn<() => Promise<never>>(() => Promise.reject(new SignInError()))
    await hang(find, 30_000)
    expect(find).toHaveBeenCalledOnce()
  })
})

// The looks before 5 s find nothing either, but a slow service may still do it. The text comes
// from `undoneText`, as the message of a `NetworkError` isn't passed on.
test('"nothing has happened" counts only if it still holds after 5 s', async () => {
  const { error, time } = (await lose(async () => null)) as { error: Error; time: number }
  expect([wasRefused(error), error.message, time]).toEqual([true, '“暂停”没有完成，请重试。', 5000])
})

test('if nobody knows for 20 s, the user learns where to look, and what is done meanwhile', async () => {
  const { error, time, note } = (await lose(lost)) as { error: Error; time: number; note: string }
  expect(note).toContain('“暂停”还没有收到回复')
  expect([wasRefused(error), time]).toEqual([false, 20_000])
  expect(error).toBeInstanceOf(UnansweredError)
  expect(error.message).toContain('请到“我的策略”查看')
})

test('who has to sign in meanwhile is sent there once, not every second', async () => {
  const find = vi.fn<() => Promise<never>>(() => Promise.reject(new SignInError()))
  expect(await lose(find)).toMatchObject({ error: { isTold: true, leadsToLogin: true }, time: 0 })
  expect(find).toHaveBeenCalledOnce()
})

// Lost at 3 s, the call fails after the change of user, so no search starts. Lost at 0.5 s, the
// search is pausing at 2 s and stops when that pause ends.
test.each([
  ['before the loss', 3000],
  ['during the search', 500],
])(
  'if somebody else signs in %s, nothing is asked in his name, and he is told nothing',
  async (_, lostAt) => {
    const fail = () =>
      new Promise<never>((_, reject) => setTimeout(() => reject(new NetworkError('')), lostAt))
    const find = vi.fn<() => Promise<null>>(async () => null)
    const failure = sendForSure({ what: '暂停' }, fail, find).catch((error: Error) => error)
    await vi.advanceTimersByTimeAsync(2000)
    // Looks made for the first user are fine; only later ones count.
    find.mockClear()
    storeTokens('of somebody else', '')
    await vi.advanceTimersByTimeAsync(20_000)
    expect(await failure).toMatchObject({ isTold: true })
    expect(find).not.toHaveBeenCalled()
  },
)

test('what the service has refused is not looked for', async () => {
  const refusal = new BusinessError({ statusCode: 200, data: { code: 1, msg: 'no' } })
  const find = vi.fn<() => Promise<null>>()
  await expect(sendForSure({ what: '暂停' }, () => Promise.reject(refusal), find)).rejects.toBe(refusal)
  expect(find).not.toHaveBeenCalled()
})
