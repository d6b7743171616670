/*
 * Runs `createEntryFilters` against an in-memory service that stands in for three calls of
 * `strategyApi`. Each of these calls takes the next entry of `service.answers`, so a test scripts
 * failures by counting calls: a save first fetches the current groups, then sends, and after a
 * failed send it may fetch again to look for the result. Once the entries are used up, calls
 * succeed. The tests compare what the filters show with what the service holds, because the two
 * may differ after a failure.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { emptyUserState } from '@/session/userState'
import { createEntryFilters, type EntryFilters } from './entryFilters'
import { newRow, type FilterGroup } from './filterGroups'
import { findFilterNews } from './seenFilters'

const item = {
  id: 1,
  indicator_code: 'volume_ratio',
  params: { min_ratio: 1.2 },
  negate: false,
  sort_order: 0,
}
const stored = (id: number, group_name: string) => ({ id, group_name, group_logic: 'ALL', items: [item] })

/** Stores the groups of one strategy. The next calls end as `answers` says; others succeed. */
const service = {
  groups: [] as object[],
  saves: [] as string[][],
  answers: [] as ('done' | 'refused' | 'lost')[],
}

async function answer<Result>(run: () => Result): Promise<Result> {
  // Taken when the call is made, not when it ends, so entries match the order of calls.
  const next = service.answers.shift()
  // A timer, not just a resolved promise: `begun` only runs microtasks and so stops while the
  // answer is still outstanding.
  await new Promise((resolve) => setTimeout(resolve))
  // A refused call fails before `run` and changes nothing. A lost one fails after it, so the
  // service has the change although the caller sees an error.
  if (next === 'refused') throw new Error('down')
  const result = run()
  if (next === 'lost') throw new Error('time-out')
  return result
}

beforeEach(() => {
  emptyUserState()
  // The arrays are replaced inside the same object, which the mocks keep using.
  Object.assign(service, { groups: [stored(1, 'calm'), stored(2, 'night')], saves: [], answers: [] })
  vi.spyOn(strategyApi, 'getFilterGroups').mockImplementation(() =>
    answer(() => ({ data: { groups: service.groups, group_relation: 'or' } })),
  )
  vi.spyOn(strategyApi, 'saveFilterGroups').mockImplementation((_, groups) => {
    // Noted when the call is made, so a refused save would be listed too.
    service.saves.push(groups.map((group) => group.group_name))
    return answer(() => {
      // A new group gets its id from the number of saves and its place: the third group in the
      // first save becomes 102, clear of the ids 1, 2 and 9 used elsewhere.
      service.groups = groups.map((group, at) => ({
        ...group,
        id: group.id ?? 100 * service.saves.length + at,
      }))
    })
  })
  vi.spyOn(strategyApi, 'applyEntryFilterTemplate').mockImplementation(() =>
    answer(() => void service.groups.push(stored(9, 'template'))),
  )
})

async function loadedFilters() {
  const filters = createEntryFilters('7')
  await filters.reload()
  return filters
}

/** The next call is on its way, and its answer takes longer. */
async function begun() {
  for (let step = 0; step < 10; step++) await Promise.resolve()
}

const names = ({ groups }: EntryFilters) => groups.map(({ name }) => name)
const stillThere = () => service.groups.map((group) => (group as { group_name: string }).group_name)
/**
 * Copies the first group, so there must be one. `newRow` gives the copy its own key and no id,
 * which makes it count as an added group.
 */
const add = (filters: EntryFilters, name: string) => {
  const [first] = filters.groups
  const group: FilterGroup = { ...first!, ...newRow(), name }
  return filters.change({ groups: [...filters.groups, group] })
}

test('changes made during a save are sent together after it', async () => {
  const filters = await loadedFilters()
  const first = add(filters, 'a')
  await begun()
  expect(filters.saving).toBe(true)
  // By now the first save has left the waiting slot. Both changes share the next one, which is why
  // three changes lead to two saves. The slice is taken after 'b' was added and drops only 'calm'.
  const others = [add(filters, 'b'), filters.change({ groups: filters.groups.slice(1), relation: 'AND' })]
  expect(await Promise.all([first, ...others])).toEqual([true, true, true])
  expect(service.saves).toEqual([
    ['calm', 'night', 'a'],
    ['night', 'a', 'b'],
  ])
  expect(filters.hasUnsaved()).toBe(false)
})

test('before the groups are known, nothing is changed or saved', async () => {
  service.answers = ['refused']
  const filters = await loadedFilters()
  expect(filters.view).toBe('failed')
  expect(await filters.change({ groups: [] })).toBe(false)
  expect(await filters.save()).toBe(false)

  // A reply whose groups aren't a list must count as a failed load, not as an empty set, or the
  // next save would delete everything.
  service.groups = 'many' as never
  await filters.retry()
  expect(filters.view).toBe('failed')

  service.groups = [stored(1, 'calm')]
  await filters.retry()
  expect([filters.view, filters.relation, names(filters)]).toEqual(['ready', 'OR', ['calm']])
  expect(service.saves).toEqual([])
})

test('a change that could not be saved stays through a reload until it is saved or given up', async () => {
  const filters = await loadedFilters()
  // The first refusal hits the fetch that opens the save. The second hits the save that `reload`
  // tries first, so the reload never gets to load.
  service.answers = ['refused', 'refused']
  expect(await add(filters, 'a')).toBe(false)
  expect([filters.problem, filters.hasUnsaved()]).toEqual(['保存失败', true])
  await filters.reload()
  expect(names(filters)).toEqual(['calm', 'night', 'a'])
  await filters.retry()
  expect([filters.problem, filters.hasUnsaved(), stillThere()]).toEqual(['', false, ['calm', 'night', 'a']])

  // Here the second refusal hits the load of the first `discard`. Nothing is given up until the
  // service's groups have arrived: 'b' remains as the fourth group, and the second try removes it.
  service.answers = ['refused', 'refused']
  await add(filters, 'b')
  await filters.discard()
  expect([names(filters).length, filters.hasUnsaved()]).toEqual([4, true])
  await filters.discard()
  expect([names(filters), filters.hasUnsaved()]).toEqual([['calm', 'night', 'a'], false])
})

test('a reload replaces nothing that was changed while it was under way', async () => {
  const filters = await loadedFilters()
  const reload = filters.reload()
  await begun()
  expect(filters.loading).toBe(true)
  // Added after the load had asked, so 'a' is laid over the loaded groups and still counts as
  // unsaved until its own save, which waits for the load.
  const saved = add(filters, 'a')
  await Promise.all([reload, saved])
  expect([names(filters), stillThere()]).toEqual([
    ['calm', 'night', 'a'],
    ['calm', 'night', 'a'],
  ])
})

test('a change is laid over what has been changed elsewhere, which stays', async () => {
  const filters = await loadedFilters()
  const elsewhere = await loadedFilters()
  // At the service, this removes 'calm' and gives 'night' two items. The other instance doesn't
  // notice until it next fetches.
  await elsewhere.change({
    groups: elsewhere.groups.slice(1).map((group) => ({ ...group, items: [...group.items, ...group.items] })),
  })
  await add(elsewhere, 'new')
  expect(names(filters)).toEqual(['calm', 'night'])

  // The changes are in the list of groups and in one group. Switching a deleted group on or off doesn't bring it back.
  await filters.change({ groups: filters.groups.map((group) => ({ ...group, isActive: false })) })
  await add(filters, 'mine')
  expect(stillThere()).toEqual(['night', 'new', 'mine'])
  // In the order 'night', 'new', 'mine'. 'night' combines the switch made here with the two items
  // from elsewhere, and 'mine' is a copy of it, so it is off as well.
  expect(filters.groups.map(({ isActive, items }) => [isActive, items.length])).toEqual([
    [false, 2],
    [true, 2],
    [false, 2],
  ])
})

test('users know the filters as they were first met, with their own changes, not with those from elsewhere', async () => {
  const filters = await loadedFilters()
  await add(filters, 'mine')
  await filters.applyTemplate('3')
  expect(await findFilterNews('7')).toEqual([])

  // 'calm' vanishes without a change made here. The user's next save must record only its own
  // difference, otherwise this one piece of news would be lost.
  service.groups = service.groups.slice(1)
  await filters.reload()
  await add(filters, 'another')
  expect(await findFilterNews('7')).toHaveLength(1)
})

test('a save whose answer was lost counts when the service has it', async () => {
  const filters = await loadedFilters()
  // The fetch succeeds and the save is stored without an answer. The fetch that follows finds the
  // wanted set, so the change counts as saved.
  service.answers = ['done', 'lost']
  expect(await add(filters, 'a')).toBe(true)
  // If the connection breaks, the next save finds the group instead of creating a second one.
  service.answers = ['done', 'lost', 'refused']
  expect(await add(filters, 'b')).toBe(false)
  // 'b' has no id here yet. It is matched by name with the stored group and takes over its id.
  expect(await filters.save()).toBe(true)
  expect([stillThere(), filters.hasUnsaved()]).toEqual([['calm', 'night', 'a', 'b'], false])
})

test('a change that arrived although nobody knew is not taken for one from elsewhere', async () => {
  const filters = await loadedFilters()
  service.answers = ['done', 'lost', 'refused']
  expect(await add(filters, 'a')).toBe(false)
  expect(stillThere()).toContain('a')
  // The fetch before this save already returns 'a'. Since that equals what is being sent, the
  // difference is taken from the last known state, and 'a' is noted as the user's own.
  expect(await filters.save()).toBe(true)
  expect(await findFilterNews('7')).toEqual([])
})

test('the group of a template is never deleted by what was on screen before', async () => {
  const filters = await loadedFilters()
  const saved = add(filters, 'a')
  // Set before any call has begun: fetch and save for 'a', then the template, then the reload
  // after it.
  service.answers = ['done', 'done', 'done', 'refused']
  await filters.applyTemplate('3')
  await saved
  // The reload has failed: the template's group exists, but isn't known here.
  expect([filters.view, await filters.change({ groups: [] })]).toEqual(['failed', false])
  await filters.retry()
  expect(names(filters)).toEqual(['calm', 'night', 'a', 'template'])
})

test('a template whose answer was lost counts as applied when its group is there', async () => {
  const filters = await loadedFilters()
  service.answers = ['lost']
  await filters.applyTemplate('3')
  expect(names(filters)).toEqual(['calm', 'night', 'template'])
  // Now no group is added: the reload finds three, no more than before, so the service's error is
  // passed on. That reload succeeded, hence "ready".
  service.answers = ['refused']
  await expect(filters.applyTemplate('3')).rejects.toThrow('down')
  expect(filters.view).toBe('ready')
})
