/*
 * Checks how fetchRecords and a paged list settle together whether another page follows. The
 * mocked fills request serves pages of the given sizes plus the fields that a case adds, and walk
 * loads them one after another, noting the list's end flag each time. The last test uses an empty
 * instance id and expects the list to fail.
 */
import { expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import type { BgRecordItem } from '@/bitget/records/recordCard'
import { createPagedList } from '@/ui/usePagedList'
import { fetchRecords } from './records'

/** Whether there is more to come after each page, for pages with this many fills. */
async function walk(sizes: number[], more: (page: number) => object) {
  vi.spyOn(bitgetApi, 'getInstanceFills').mockImplementation((_, { page = 1 } = {}) => {
    // The page number is part of each exec_id, so no two rows share an id and the final count can
    // be the plain sum of the sizes.
    const items = Array.from({ length: sizes[Number(page) - 1]! }, (_, at) => ({ exec_id: `${page}-${at}` }))
    return Promise.resolve({ data: { items, page_size: 20, ...more(Number(page)) } })
  })
  const list = createPagedList({
    size: 20,
    key: (item: BgRecordItem) => item.key,
    load: (page, size) => fetchRecords('fills', 'bgi-1', page, size),
  })
  const ends: boolean[] = []
  for (const _ of sizes) {
    // ends is empty only before the first page, so the first pass starts the list and the later
    // ones add to it.
    await (ends.length ? list.more() : list.reload())
    ends.push(list.ended)
  }
  return { ends, count: list.rows.length }
}

test.each([
  ['a total of 45', [20, 20, 5], () => ({ total: 45 }), [false, false, true]],
  ['a total that was reached', [20, 20], () => ({ total: 40 }), [false, true]],
  ['a full page of an unknown total', [20, 19], () => ({ total: 20, total_is_unknown: true }), [false, true]],
  [
    'its word that there is more',
    [5, 5],
    (page: number) => ({ total: 5, has_more: page === 1 }),
    [false, true],
  ],
])('the list goes on by %s', async (_, sizes, more, ends) =>
  expect(await walk(sizes, more)).toEqual({ ends, count: sizes.reduce((sum, size) => sum + size, 0) }),
)

test('without an instance there is nothing to ask for, and nothing is said of it', async () => {
  const list = createPagedList({ load: (page, size) => fetchRecords('lots', '', page, size) })
  await list.reload()
  expect(list.view).toBe('failed')
})
