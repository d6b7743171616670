/*
 * Runs a paged list through five searches and reads what steadyList shows of it, once while the
 * question is pending and once after it has settled. Loading hangs on a promise that the test
 * settles itself, and each search starts from what the previous one has left.
 */
import { nextTick } from 'vue'
import { expect, test } from 'vitest'
import { createPagedList } from '@/ui/usePagedList'
import { steadyList } from './steadyList'

test('the rows of a search stay until the next has an answer, be it none or a failure', async () => {
  let answer: ((rows: Promise<string[]>) => void) | undefined
  const asked = createPagedList({
    load: async () => {
      const rows = await new Promise<string[]>((resolve) => (answer = resolve))
      return { rows, total: rows.length }
    },
  })
  const list = steadyList(asked)
  /** The rows on screen while the next question is on its way, and after its answer. */
  async function search(found: string[] | Error) {
    const done = asked.reload({ clear: true })
    await nextTick()
    const meanwhile = [list.view, ...list.rows]
    answer?.(found instanceof Error ? Promise.reject(found) : Promise.resolve(found))
    await done
    await nextTick()
    return [meanwhile, [list.view, ...list.rows], list.total]
  }
  expect(await search(['a', 'b'])).toEqual([['loading'], ['rows', 'a', 'b'], 2])
  expect(await search(['c'])).toEqual([['rows', 'a', 'b'], ['rows', 'c'], 1])
  expect(await search(new Error('no network'))).toEqual([['rows', 'c'], ['failed'], null])
  // The failure has replaced the remembered rows with none, so there is nothing to keep and the
  // list shows as loading.
  expect(await search(['d'])).toEqual([['loading'], ['rows', 'd'], 1])
  expect(await search([])).toEqual([['rows', 'd'], ['empty'], 0])
})
