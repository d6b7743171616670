/*
 * Checks how a paged list asks for its pages, joins the replies into rows and tells that it has
 * ended. In most tests each call stays open until the test answers or fails it, so replies can
 * come late, overtake each other or go missing. The expectations cover the rows as well as the
 * page numbers asked for, since a wrong number would skip rows or load them twice without any
 * error.
 */
import { expect, test, vi } from 'vitest'
import { createPagedList } from './usePagedList'

interface Reply {
  rows: number[]
  total?: number
  size?: number
  hasMore?: boolean
}

/** A list whose replies the test gives, in any order. */
function listWithReplies(options?: { newestFirst: boolean }) {
  const calls: { page: number; answer(reply: Reply): void; fail(): void }[] = []
  // With two rows to a page, `[1, 2]` is a full page and `[3]` a short one. A row is its own key,
  // so the same number in two replies is the same row.
  const list = createPagedList<number>({
    size: 2,
    key: (row) => row,
    ...options,
    load: (page) =>
      new Promise((resolve, reject) =>
        calls.push({ page, answer: resolve, fail: () => reject(new Error()) }),
      ),
  })
  return { list, calls }
}

test.each<[string, Reply[], boolean]>([
  ['a short page', [{ rows: [1, 2] }, { rows: [3] }], true],
  [
    'the total',
    [
      { rows: [1, 2], total: 4 },
      { rows: [3, 4], total: 4 },
    ],
    true,
  ],
  ['neither', [{ rows: [1, 2] }, { rows: [3, 4] }], false],
  [
    "the service's own word",
    [
      { rows: [1], hasMore: true },
      { rows: [2, 3], hasMore: false },
    ],
    true,
  ],
  ['an empty page, whatever it says', [{ rows: [1, 2] }, { rows: [], hasMore: true }], true],
  [
    'no page that the service keeps short',
    [
      { rows: [1], size: 1 },
      { rows: [2], size: 1 },
    ],
    false,
  ],
])('%s tells whether the list has ended', async (_, replies, ended) => {
  const { list, calls } = listWithReplies()
  for (const reply of replies) {
    // The first reply belongs to `reload()`, the others to `more()`. Both have made their call by
    // the time they return, so the last entry of `calls` is the one to answer.
    const done = calls.length ? list.more() : list.reload()
    calls.at(-1)?.answer(reply)
    await done
  }
  // Shows whether the list still asks. If it has not ended, this makes a third call that nobody
  // answers, and racing it against `null` keeps the test from waiting for it.
  await Promise.race([list.more(), null])
  expect(list.ended).toBe(ended)
  expect(calls.map((call) => call.page)).toEqual(ended ? [1, 2] : [1, 2, 3])
})

test('after some pages without a new row the user decides whether to look on until there is one', async () => {
  const { list, calls } = listWithReplies()
  // The argument `start` is evaluated before the body runs, so the last entry of `calls` is the
  // call that it has just made.
  const load = async (start: Promise<void>, rows: number[]) => {
    calls.at(-1)?.answer({ rows })
    await start
  }
  await load(list.reload(), [9, 8])
  // Pages 2 to 4 bring only known rows. After three such pages in a row the list pauses, and the
  // `more()` below makes no call.
  for (let page = 2; page <= 4; page++) await load(list.more(), [9, 8])
  await list.more()
  expect(calls).toHaveLength(4)
  expect(list).toMatchObject({ paused: true, ended: false })
  await load(list.goOn(), [9, 8])
  // Page 5 came from `goOn()`, and four more pages without a new row don't pause the list again:
  // the user has agreed to look on.
  for (let page = 6; page <= 9; page++) await load(list.more(), [9, 8])
  expect(calls).toHaveLength(9)
  await load(list.more(), [7, 6])
  expect(list).toMatchObject({ rows: [9, 8, 7, 6], paused: false })
  // Page 10 had new rows, which ends that consent. The count starts over, and three empty-handed
  // pages pause the list once more.
  for (let page = 11; page <= 13; page++) await load(list.more(), [7, 6])
  expect(list.paused).toBe(true)
  void list.goOn()
  await load(list.more(), [5])
  expect(list.ended).toBe(true)
})

test('a failed page is not the end: the rows stay, and the next scroll or a tap asks for it again', async () => {
  const { list, calls } = listWithReplies()
  const first = list.reload()
  calls[0]?.answer({ rows: [1, 2] })
  await first
  const second = list.more()
  calls[1]?.fail()
  await second
  expect(list).toMatchObject({ rows: [1, 2], failed: 'more', ended: false, loading: null })

  // The next scroll tries again without any reset. The page number moves on only with a page that
  // has arrived, so page 2 is asked for three times in all.
  const scrolled = list.more()
  calls[2]?.fail()
  await scrolled
  const retried = list.retry()
  // Row 2 has slipped to the next page meanwhile.
  calls[3]?.answer({ rows: [2, 3] })
  await retried
  expect(list).toMatchObject({ rows: [1, 2, 3], failed: null })
  expect(calls.map((call) => call.page)).toEqual([1, 2, 2, 2])
})

test('a failed refresh keeps the rows, and the next page still follows them', async () => {
  const { list, calls } = listWithReplies()
  const first = list.reload()
  calls[0]?.answer({ rows: [1, 2] })
  await first
  const refresh = list.reload()
  calls[1]?.fail()
  await refresh
  expect(list).toMatchObject({ rows: [1, 2], view: 'rows', failed: 'first' })
  // Page 2, not 1: the failed refresh leaves the position in the list as it was, along with the
  // rows.
  void list.more()
  expect(calls[2]?.page).toBe(2)
})

test('a reload for another question drops the old rows and the replies still on their way', async () => {
  const { list, calls } = listWithReplies()
  const old = list.reload()
  const cleared = list.reload({ clear: true })
  expect(list.view).toBe('loading')
  // The newer call is answered first. The full page that comes afterwards for the old question
  // must not bring back any rows.
  calls[1]?.answer({ rows: [] })
  await cleared
  calls[0]?.answer({ rows: [1, 2] })
  await old
  expect(list).toMatchObject({ rows: [], view: 'empty', loading: null })
})

test('a late reply changes nothing, and the list is loading until the newer one is there', async () => {
  const { list, calls } = listWithReplies()
  const old = list.reload()
  const newer = list.reload()
  calls[0]?.answer({ rows: [1, 2] })
  await old
  // The overtaken reply must not end the loading state either, since the call that counts is still
  // open.
  expect(list).toMatchObject({ rows: [], loading: 'first' })
  calls[1]?.answer({ rows: [3] })
  await newer
  expect(list).toMatchObject({ rows: [3], loading: null })
})

test('a quiet renewal moves nothing and keeps further pages; what is gone from a short list goes', async () => {
  const { list, calls } = listWithReplies()
  const load = async (start: Promise<void>, rows: number[]) => {
    calls.at(-1)?.answer({ rows })
    await start
  }
  await load(list.reload(), [1, 2])
  await load(list.more(), [3, 4])
  // 5 is new, and 2 has moved on to the next page.
  await load(list.reload({ quiet: true }), [5, 1, 2, 3])
  // Rows on screen keep their places, and 5 goes to the end although it came first. Row 4 is
  // missing from the reply, but the reply was full, so 4 may just have moved behind it and stays.
  expect(list.rows).toEqual([1, 2, 3, 4, 5])
  await load(list.more(), [4, 6])
  expect(list.rows).toEqual([1, 2, 3, 4, 5, 6])

  const failing = list.reload({ quiet: true })
  calls.at(-1)?.fail()
  await failing
  expect(list).toMatchObject({ rows: [1, 2, 3, 4, 5, 6], view: 'rows' })

  // Now the list is shorter than a page. The reply `[7]` is then the whole list, so row 1 can't be
  // further down and is dropped.
  await load(list.reload(), [1])
  await load(list.reload({ quiet: true }), [7])
  expect(list.rows).toEqual([7])
})

test('however much is on screen, a quiet renewal asks for no more than 50 rows', async () => {
  const asked: number[] = []
  const list = createPagedList<number>({
    size: 15,
    key: (row) => row,
    load: async (page, size) => {
      asked.push(size)
      // Numbers rows by position: page 2 with 15 rows holds 15 to 29, so no two pages of the same
      // size overlap.
      return { rows: Array.from({ length: size }, (_, at) => (page - 1) * size + at) }
    },
  })
  await list.reload()
  for (let page = 2; page <= 4; page++) await list.more()
  await list.reload({ quiet: true })
  // Four pages make 60 rows. 45 is the largest multiple of 15 within the limit, and the last 15
  // rows stay on screen without being renewed.
  expect(asked.at(-1)).toBe(45)
  expect(list.rows).toHaveLength(60)
})

test('who has asked for the first page sees what is new in its place, though the list is renewed meanwhile', async () => {
  const { list, calls } = listWithReplies()
  const first = list.reload()
  calls[0]!.answer({ rows: [1] })
  await first
  void list.reload()
  // The reload before it is still open, and the user waits for that one. The quiet call takes over
  // its effect: the rows come as the service sends them, `[2, 1]`, where a quiet renewal alone
  // would put 2 at the end.
  const renewed = list.reload({ quiet: true })
  calls.at(-1)!.answer({ rows: [2, 1] })
  await renewed
  expect(list.rows).toEqual([2, 1])
})

test('a page that was on its way when the list is renewed quietly comes after that', async () => {
  const { list, calls } = listWithReplies()
  const first = list.reload()
  calls[0]!.answer({ rows: [1, 2] })
  await first
  void list.more()
  const renewed = list.reload({ quiet: true })
  // This reply for page 2 was asked for before the renewal, so it is dropped, and row 4 never
  // shows. Page 2 is asked for again once the renewal is in.
  calls[1]!.answer({ rows: [3, 4] })
  calls[2]!.answer({ rows: [1, 2] })
  // The list makes the fourth call by itself, some promise callbacks later, and no promise in the
  // test marks that moment.
  await vi.waitFor(() => expect(calls).toHaveLength(4))
  expect(calls[3]!.page).toBe(2)
  calls[3]!.answer({ rows: [3] })
  await renewed
  expect([list.rows, list.loading, list.ended]).toEqual([[1, 2, 3], null, true])
})

test('after rows were taken out, the next page skips none', async () => {
  const { list, calls } = listWithReplies()
  const load = async (start: Promise<void>, rows: number[]) => {
    calls.at(-1)?.answer({ rows, total: 7 })
    await start
  }
  await load(list.reload(), [1, 2])
  await load(list.more(), [3, 4])
  // Three rows are left, which is one full page and a half, so the next call is for page 2 again.
  // Going on to page 3 would miss row 5. Row 4 comes a second time and is recognised by its key.
  await list.remove(1)
  // At the service 5 has moved up to the second page.
  await load(list.more(), [4, 5])
  await load(list.more(), [6, 7])
  expect(list).toMatchObject({ rows: [2, 3, 4, 5, 6, 7] })
  expect(calls.map((call) => call.page)).toEqual([1, 2, 2, 3])
})

test('when all rows on screen were taken out, the others come; only then the list is empty', async () => {
  const { list, calls } = listWithReplies()
  const first = list.reload()
  calls[0]?.answer({ rows: [1, 2] })
  await first
  // One row is still on screen after this, so nothing is loaded. Only the removal of the last one
  // asks the service again.
  void list.remove(1)
  const refilled = list.remove(2)
  expect(list.view).toBe('loading')
  calls[1]?.answer({ rows: [3] })
  await refilled
  // The short reply `[3]` has ended the list, so there is nothing left to ask for and it may be
  // called empty.
  await list.remove(3)
  expect(list).toMatchObject({ rows: [], view: 'empty' })
})

test('where the newest stand first, a quiet renewal puts new rows there and drops what is gone', async () => {
  const { list, calls } = listWithReplies({ newestFirst: true })
  const load = async (start: Promise<void>, rows: number[]) => {
    calls.at(-1)?.answer({ rows })
    await start
  }
  await load(list.reload(), [9, 8])
  await load(list.more(), [7, 6])
  // Row 8 is missing between 9 and 7, which are both there, so it can't have moved further down:
  // it is gone.
  await load(list.reload({ quiet: true }), [10, 9, 7, 6])
  expect(list.rows).toEqual([10, 9, 7, 6])
  // So many are new that nobody knows what lies between them and the old ones.
  await load(list.reload({ quiet: true }), [20, 19, 18, 17])
  expect(list).toMatchObject({ rows: [20, 19, 18, 17], ended: false })
})

test('a kept first page shows at once, with what it says of the whole list, and is asked for again', async () => {
  const kept = new Map()
  let day = 'monday'
  const answers: ((reply: { rows: number[]; total: number; summary: string }) => void)[] = []
  const open = () =>
    createPagedList<number, string>({
      size: 2,
      kept,
      about: () => day,
      load: () => new Promise((resolve) => answers.push(resolve)),
    })
  const list = open()
  const late = list.reload()
  day = 'tuesday'
  const wanted = list.reload({ clear: true })
  answers[1]!({ rows: [3], total: 1, summary: 'tuesday' })
  // Monday's reply comes after the question has changed. It doesn't show, but it is kept under its
  // own day, where the second list finds it.
  answers[0]!({ rows: [1, 2], total: 9, summary: 'monday' })
  await Promise.all([late, wanted])
  expect([list.rows, list.summary, list.old]).toEqual([[3], 'tuesday', false])

  day = 'monday'
  const again = open()
  expect([again.rows, again.total, again.summary, again.old]).toEqual([[1, 2], 9, 'monday', true])
  // A kept first page counts as page 1, so the list can go on from it before it has been renewed.
  // The new rows follow the kept ones, and the summary is that of the latest reply.
  const more = again.more()
  answers[2]!({ rows: [4, 5], total: 9, summary: 'now' })
  await more
  expect([again.rows, again.summary]).toEqual([[1, 2, 4, 5], 'now'])
  // Nothing is kept for this day, so both the rows and the summary of the old one have to go.
  day = 'friday'
  void again.reload({ clear: true })
  expect([again.view, again.summary]).toEqual(['loading', null])
})

test('a quiet renewal takes the word of the service on whether another page follows', async () => {
  const { list, calls } = listWithReplies()
  // The same single row each time, shorter than a page, so only `hasMore` can decide. The third
  // round shows that a list that had ended can go on again.
  for (const [at, hasMore] of [true, false, true].entries()) {
    const done = list.reload({ quiet: true })
    calls[at]?.answer({ rows: [1], hasMore })
    await done
    expect(list.ended).toBe(!hasMore)
  }
})
