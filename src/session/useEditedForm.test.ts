/*
 * Checks that a user's changes to a record are kept apart from the record and laid over whichever
 * version is loaded later. `show` hands the form a loaded record, and opening the same id again
 * plays the next visit. The results name top-level fields, such as `order` or `steps`, although
 * the merging goes deeper, into their members and entries. Where a later visit has to find a
 * change, the test lets a tick pass after the typing.
 */
import { nextTick } from 'vue'
import { expect, test } from 'vitest'
import { forgetEdit, useEditedForm } from './useEditedForm'

const PAGE = '/pages/strategy/edit-strategy'
const empty = () => ({ leverage: '', stopLoss: '', order: { unit: 'usdt', size: '' } })
const edit = (id: string) => useEditedForm(PAGE, id, empty)

test('what was changed outlasts the page and lies over the newer record, until it is saved', async () => {
  const before = edit('1')
  before.show({ leverage: '5', stopLoss: '2', order: { unit: 'usdt', size: '10' } })
  expect(before.isChanged.value).toBe(false)
  before.form.stopLoss = '3'
  before.form.order.size = '15'
  await nextTick()

  const after = edit('1')
  // The user didn't touch leverage, so the newer 7 shows. His stop loss of 3 lies over an
  // unchanged 2. The order's size went from 10 to 12 elsewhere and to 15 here: his 15 stays, but
  // the order counts as overtaken.
  after.show({ leverage: '7', stopLoss: '2', order: { unit: 'usdt', size: '12' } })
  expect(after.form).toEqual({ leverage: '7', stopLoss: '3', order: { unit: 'usdt', size: '15' } })
  expect(after.changes.value).toEqual({ stopLoss: '3', order: { unit: 'usdt', size: '15' } })

  expect([before, after].map((it) => it.isResumed.value)).toEqual([false, true])
  // Saving would undo what somebody else has set.
  expect(after.overtaken.value).toEqual(['order'])

  const other = edit('2')
  other.show(empty())
  expect(other.isChanged.value).toBe(false)

  after.markSaved()
  await nextTick()
  expect(after.overtaken.value).toEqual([])
  const saved = edit('1')
  saved.show({ leverage: '7', stopLoss: '3', order: { unit: 'usdt', size: '15' } })
  expect(saved.isChanged.value).toBe(false)
})

test('what is changed back is no change', async () => {
  const { form, isChanged, show, undo } = edit('3')
  show({ ...empty(), leverage: '5' })
  form.leverage = '50'
  await nextTick()
  expect(isChanged.value).toBe(true)
  undo()
  await nextTick()
  expect(isChanged.value).toBe(false)
  const again = edit('3')
  // Had the 50 been kept in spite of `undo`, it would lie over this 6.
  again.show({ ...empty(), leverage: '6' })
  expect(again.form.leverage).toBe('6')
})

test('one change can be taken back, and a reload keeps what is typed in the same moment', async () => {
  const before = edit('4')
  before.show(empty())
  Object.assign(before.form, { leverage: '5', stopLoss: '2' })
  // Comes before the tick, while the typing is only in the form. The typed 2 must still win over
  // the loaded 1.
  before.show({ ...empty(), stopLoss: '1' })
  expect(before.form).toMatchObject({ leverage: '5', stopLoss: '2' })
  await nextTick()

  // Forgets a single field: leverage is gone on the next visit, while the stop loss stays changed.
  forgetEdit(PAGE, '4', 'leverage')
  const after = edit('4')
  after.show(empty())
  expect(after.changes.value).toEqual({ stopLoss: '2' })
})

test('before a save, what was changed elsewhere is named, except numbers that the user has changed too', async () => {
  const { form, show, findNews } = edit('4')
  const record = { leverage: '5', stopLoss: '2', order: { unit: 'usdt', size: '10' } }
  // Plays a loader, whose `reload` shows the given record and whose `failed` tells whether that
  // went wrong.
  const loadedAs = (now: typeof record) => ({ reload: async () => show(now), failed: false })
  show(record)
  form.leverage = '7'
  form.order.size = '15'
  expect(await findNews(loadedAs(record))).toEqual([])
  const now = { leverage: '50', stopLoss: '9', order: { unit: 'coins', size: '10' } }
  // Leverage is a number changed on both sides, 7 here and 50 there, so it isn't named. The stop
  // loss was changed only elsewhere. The order is named for its unit, and the form keeps his 15
  // together with usdt, the unit in which he typed it.
  expect(await findNews(loadedAs(now))).toEqual(['stopLoss', 'order'])
  expect(form).toEqual({ leverage: '7', stopLoss: '9', order: { unit: 'usdt', size: '15' } })
  // The same record again brings nothing, because news is told once.
  expect(await findNews(loadedAs(now))).toEqual([])
  // A failed reload must not pass for "no news", so it rejects.
  await expect(findNews({ reload: async () => {}, failed: true })).rejects.toThrow('not known')
})

test("the user's own change is no news to him, though it was saved while its answer got lost", async () => {
  const { form, show, findNews } = edit('6')
  const record = { leverage: '5', stopLoss: '2', order: { unit: 'usdt', size: '10' } }
  show(record)
  Object.assign(form, { leverage: '7', order: { unit: 'usdt', size: '15' } })
  await nextTick()
  const now = { leverage: '7', stopLoss: '9', order: { unit: 'usdt', size: '15.0' } }
  // He may have left to look for it.
  const later = edit('6')
  // The second argument is the record as he saw it before. Compared with that, leverage 7 and size
  // 15.0 are what he had entered himself, and only the stop loss is new.
  later.show(now, record)
  expect(later.takeNews()).toEqual(['stopLoss'])
  // The form of the first visit hasn't loaded the newer record yet, so it still has the same news
  // to tell.
  expect(await findNews({ reload: async () => show(now), failed: false })).toEqual(['stopLoss'])
})

const step = (threshold: string, cost: string) => ({ threshold, cost })
const ladder = (leverage: string, ...steps: ReturnType<typeof step>[]) => ({
  leverage,
  steps: { fixed: steps },
})

test('what was loaded unseen is news too, and of a list each keeps what he has changed', async () => {
  const { form, show, takeNews, markSaved } = useEditedForm(PAGE, '5', () => ladder(''))
  show(ladder('5', step('', '100'), step('1', '200')))
  form.steps.fixed[0]!.cost = '110'
  await nextTick()
  // 5.0 is the same number as 5 and no news, but the second step's cost has dropped from 200 to
  // 20.
  show(ladder('5.0', step('', '100'), step('1', '20')))
  show(ladder('50', step('', '100'), step('8', '20')))
  expect(form).toEqual(ladder('50', step('', '110'), step('8', '20')))
  // The news of both loads adds up until it is taken: the steps changed in each of them, leverage
  // only in the second.
  expect(takeNews()).toEqual(['leverage', 'steps'])
  expect(takeNews()).toEqual([])

  // On the next visit too.
  await nextTick()
  const later = useEditedForm(PAGE, '5', () => ladder(''))
  // His 110 was kept as a change to the first step alone, so the second step's newer cost of 30
  // comes through.
  later.show(ladder('50', step('', '100'), step('8', '30')))
  expect(later.form).toEqual(ladder('50', step('', '110'), step('8', '30')))

  markSaved()
  expect(takeNews()).toEqual([])
})

/**
 * Each case below gives the user's list, the list that the next visit loads, and the merged one.
 * They share these entries.
 */
const [first, second, third] = [step('', '100'), step('1', '200'), step('2', '300')]
test.each([
  [
    'was added elsewhere',
    [first, step('1', '250')],
    [first, second, third],
    [first, step('1', '250'), third],
  ],
  ['was removed elsewhere', [step('', '110'), second], [first], [step('', '110')]],
  ['was added here', [first, second, third], [step('', '90'), second], [step('', '90'), second, third]],
  [
    'was removed elsewhere after a change here',
    [first, step('1', '250')],
    [first],
    [first, step('1', '250')],
  ],
])('if an entry %s, the next visit has both changes where they go together', async (_, mine, now, shown) => {
  const { form, show } = useEditedForm(PAGE, '6', () => ladder(''))
  // Both sides start from these two entries. In the second case the user raises the first cost
  // from 100 to 110 while the second entry is removed elsewhere, which leaves one entry of 110. An
  // entry that he has changed himself stays, even if it was removed elsewhere.
  show(ladder('5', first, second))
  // Cloned, so that the form doesn't work on entries that other cases use too.
  form.steps.fixed = structuredClone(mine)
  await nextTick()
  const later = useEditedForm(PAGE, '6', () => ladder(''))
  later.show(ladder('5', ...now))
  expect(later.form.steps.fixed).toEqual(shown)
  expect(later.overtaken.value).toEqual(['steps'])
})
