/*
 * Checks that a call whose end is unknown is looked up before it is sent again, within one try and
 * from one try to the next. Made-up `send` and `find` functions play the service, and counting
 * their calls shows whether anything went out twice. What links two tries is the note under
 * `open-tries`, found by the same `what`, which is why the tests reuse or vary `what` on purpose.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BusinessError, NetworkError } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { UnansweredError } from '@/api/sendForSure'
import { storage } from '@/platform/storage'
import { sendOnce } from './sendOnce'
import { emptyUserState } from './userState'

const lost = new NetworkError('no answer')
const refusal = new BusinessError({ statusCode: 200, data: { code: 400, msg: 'no' } })

beforeEach(() => {
  emptyUserState()
  // Only the date is faked: tests can move the clock, while timeouts still run by themselves.
  vi.useFakeTimers({ toFake: ['Date'] })
})
afterEach(() => vi.useRealTimers())

/** Gives the answers one after the other, and throws the errors. */
const inTurn = (answers: unknown[]) => {
  // Taken from a copy, because `finds.length` is still needed at the end to count the calls.
  const left = [...answers]
  return vi.fn<() => Promise<unknown>>(async () => {
    const answer = left.shift()
    if (answer instanceof Error) throw answer
    return answer
  })
}

/** What send and find answer in turn, in two tries, and what is sent until the end. */
test.each([
  { what: 'a lost answer is looked up', sends: [lost], finds: ['found'], results: ['found'], sent: 1 },
  {
    what: 'a try after an unknown end asks first',
    sends: [lost],
    finds: [null, 'found'],
    results: [lost, 'found'],
    sent: 1,
  },
  {
    what: 'what has not come of it is sent again',
    sends: [lost, 'done'],
    finds: [null, null],
    results: [lost, 'done'],
    sent: 2,
  },
  {
    what: 'as long as nobody knows, nothing is sent again',
    sends: [lost],
    finds: [lost, lost],
    results: [lost, lost],
    sent: 1,
  },
  {
    what: 'a refusal is an answer',
    sends: [refusal, 'done'],
    finds: [],
    results: [refusal, 'done'],
    sent: 2,
  },
])('$what', async ({ what, sends, finds, results, sent }) => {
  const [send, find] = [inTurn(sends), inTurn(finds)]
  // Each round is one try. With sends [lost] and finds [null, 'found'], the first sends, finds
  // nothing and rejects, but leaves its note; the second finds that note, asks `find` and sends
  // nothing.
  for (const result of results) {
    // A rejection is turned into a value, so that one comparison covers answers and errors.
    const answer = await sendOnce({ what: [what], send, find }).catch((error: unknown) => error)
    expect(answer).toBe(result)
  }
  expect(send).toHaveBeenCalledTimes(sent)
  expect(find).toHaveBeenCalledTimes(finds.length)
})

test('a try is told apart by what there was before it, for ten minutes, and beside other tries', async () => {
  const there = ['1']
  const make = (what: string, isLost = false) =>
    sendOnce<string, string[]>({
      what: [what],
      // A copy, because `send` adds to `there`, and what was there before the try must not grow
      // with it.
      look: async () => [...there],
      async send() {
        const id = String(there.length + 1)
        there.push(id)
        if (isLost) throw lost
        return id
      },
      async find(before) {
        if (isLost) throw lost
        return there.find((id) => !before.includes(id)) ?? null
      },
    })
  // The lost try has made '2' but remembers only ['1']. Then b makes '3', and the next a finds
  // '2', the first id that it didn't know. That settles the try, so one more a sends again and
  // makes '4'.
  await expect(make('a', true)).rejects.toBe(lost)
  expect(await make('b')).toBe('3')
  expect(await make('a')).toBe('2')
  expect(await make('a')).toBe('4')

  await expect(make('a', true)).rejects.toBe(lost)
  // The lost try made '5'. A note counts only while it is younger than ten minutes, so at exactly
  // ten it is ignored, and '6' is made without looking for '5'.
  vi.setSystemTime(Date.now() + 10 * 60_000)
  expect(await make('a')).toBe('6')
})

test('what moves money is looked for while the line is down, and the next try asks first', async () => {
  let isOnline = false
  const send = vi.fn<() => Promise<string>>(() => Promise.reject(new NetworkError('no answer')))
  const find = async () => {
    if (!isOnline) throw lost
    return 'found'
  }
  const start = () => quickly(() => sendOnce({ what: ['start', 1], wish: { what: '启动' }, send, find }))
  await expect(start()).rejects.toBeInstanceOf(UnansweredError)
  // The first failure was no refusal, so its note has stayed. This try only searches, and fails
  // because `find` can't get through either.
  await expect(start()).rejects.toBeInstanceOf(UnansweredError)
  isOnline = true
  expect(await start()).toBe('found')
  expect(send).toHaveBeenCalledOnce()
})

test("a try from before the phone's clock was put back is looked for no longer than others", async () => {
  // An hour ahead gives an age below zero, which is less than ten minutes, so the try counts as
  // open. `tryOnce` then passes the present time as its beginning, since otherwise the search
  // would seem to start an hour from now.
  storage.set('open-tries', [{ name: '["start",2]', at: Date.now() + 3_600_000 }])
  const begun = Date.now()
  let sentAfter = 0
  const send = async () => (sentAfter = Date.now() - begun)
  await quickly(() => sendOnce({ what: ['start', 2], wish: { what: '启动' }, send, find: async () => null }))
  expect(sentAfter).toBeLessThan(10_000)
})

test('a broken note of earlier tries stops nothing', async () => {
  // Anything but a list is read as no earlier tries, so the call is sent as if it were the first.
  storage.set('open-tries', { at: 'any' })
  expect(await sendOnce({ what: ['start'], send: async () => 'done', find: async () => null })).toBe('done')
})
