/*
 * Checks when `useLoaded` asks for its data, and what it shows while an answer is on its way, late
 * or missing. The tests hold each call open and answer or fail it themselves, so they choose the
 * order of the replies. Page visibility comes from a mock, while language and network changes go
 * through the real code and window events. Stopping the scope after a test plays the user who
 * leaves.
 */
import { effectScope, nextTick, ref, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { applyAppLocale } from '@/locale'
import { afterPaint } from '@/platform/system'
import { fakePage } from '@/platform/__mocks__/pages'
import { staleParts } from './shownParts'
import { useLoaded } from './useLoaded'
import type { RenewalOptions } from './useRenewal'

vi.mock('@/platform/pages')

let scope: EffectScope
beforeEach(() => {
  scope = effectScope()
  fakePage.visible.value = true
})
afterEach(async () => {
  scope.stop()
  await applyAppLocale('zh')
})

/** Something whose answers the test gives, in any order. */
function loadedWithAnswers(options?: RenewalOptions & { kept?: Map<unknown, string> }) {
  // In the order in which they were made: `calls[0]` is the load that starts with the composable,
  // unless `when` forbids it.
  const calls: { force: boolean; answer(text: string | null): Promise<void>; fail(): Promise<void> }[] = []
  const loaded = scope.run(() =>
    useLoaded<string>(
      ({ force }) =>
        new Promise((resolve, reject) =>
          calls.push({
            force,
            answer: (text) => (resolve(text), settle()),
            fail: () => (reject(new Error('down')), settle()),
          }),
        ),
      options,
    ),
  )!
  return { loaded, calls }
}
/**
 * A timer fires only after the pending promise callbacks, so `reload` has dealt with the answer
 * before the test looks at it.
 */
const settle = () => new Promise<void>((resolve) => setTimeout(resolve))

/**
 * Each change of the flag gets its own tick. Batched watchers would otherwise compare true with
 * true and not run.
 */
async function showAgain() {
  fakePage.visible.value = false
  await nextTick()
  fakePage.visible.value = true
  await nextTick()
  await new Promise<void>((resolve) => afterPaint(resolve))
}

test('an answer that says nothing is a failure, a failure keeps what is on screen, and late answers count no more', async () => {
  const { loaded, calls } = loadedWithAnswers()
  expect(loaded.view).toBe('loading')
  await calls[0]!.answer(null)
  expect(loaded).toMatchObject({ view: 'failed', data: null })

  void loaded.retry()
  expect(loaded.view).toBe('loading')
  await calls[1]!.answer('first')
  void loaded.reload()
  await calls[2]!.fail()
  expect(loaded).toMatchObject({ view: 'ready', data: 'first', failed: true })

  // Calls 3 and 4 are both open. Once 4 has answered, 3 finds `wanted()` false and returns before
  // it touches `data` or `loading`.
  void loaded.reload()
  void loaded.reload()
  await calls[4]!.answer('latest')
  await calls[3]!.answer('late')
  expect(loaded).toMatchObject({ data: 'latest', failed: false, loading: false })
})

/**
 * Shared by all rows of the table and never set back, which does no harm: a change makes the data
 * outdated, not the number itself.
 */
const deeds = ref(0)
const events: Record<string, () => unknown> = {
  'a strategy is paused': () => deeds.value++,
  'the page shows again': showAgain,
  'the user pulls': () => void fakePage.refresh(),
  'the language changes': () => applyAppLocale('en'),
  'the network is back': () => window.dispatchEvent(new Event('online')),
}

// The last column lists the calls after the first one. An empty list means that nothing more is
// asked, and `force: false` that a kept answer will do.
test.each<[string, 'always' | 'missing', 'loaded' | 'failed', { force: boolean }[]]>([
  ['the page shows again', 'always', 'loaded', [{ force: false }]],
  ['the page shows again', 'missing', 'loaded', []],
  ['the page shows again', 'missing', 'failed', [{ force: true }]],
  ['the user pulls', 'missing', 'loaded', [{ force: true }]],
  ['the language changes', 'missing', 'loaded', [{ force: true }]],
  ['a strategy is paused', 'missing', 'loaded', [{ force: true }]],
  ['the network is back', 'always', 'loaded', []],
  ['the network is back', 'missing', 'failed', [{ force: true }]],
])(
  '%s: what is loaded %s, and has %s before, is asked for with %j',
  async (event, whenShown, before, more) => {
    const { calls } = loadedWithAnswers({ whenShown, outdatedBy: () => deeds.value })
    await (before === 'loaded' ? calls[0]!.answer('first') : calls[0]!.fail())
    await events[event]!()
    await nextTick()
    // On arrays `toMatchObject` compares the length too, so a call too many fails as well as a
    // missing one.
    expect(calls.slice(1)).toMatchObject(more)
  },
)

test.each(['on its way', 'failed'])(
  'a call is %s when the network comes back: the next one to fail is made once more',
  async (state) => {
    const { calls } = loadedWithAnswers()
    if (state === 'failed') await calls[0]!.fail()
    window.dispatchEvent(new Event('online'))
    await calls.at(-1)!.fail()
    // After a failure the event allows two tries and uses one at once: calls 0, 1 and 2. With call
    // 0 still on its way it allows one, used when that call fails: calls 0 and 1.
    const made = state === 'failed' ? 3 : 2
    expect(calls).toHaveLength(made)
    await calls.at(-1)!.fail()
    expect(calls).toHaveLength(made)
  },
)

test('a hidden page loads nothing until it shows, then once', async () => {
  const { loaded, calls } = loadedWithAnswers({ whenShown: 'missing' })
  await calls[0]!.answer('你好')
  fakePage.visible.value = false
  await applyAppLocale('en')
  // Back to the language of the answer on screen. The two changes still lead to one call when the
  // page shows, neither two nor none.
  await applyAppLocale('zh')
  await nextTick()
  expect(calls).toHaveLength(1)
  fakePage.visible.value = true
  await nextTick()
  expect(calls).toHaveLength(2)
  expect(loaded.data).toBe('你好')
})

test('another question drops the old answer, and where there is none, nothing is asked', async () => {
  const period = ref('day')
  const signedIn = ref(false)
  const { loaded, calls } = loadedWithAnswers({ when: () => signedIn.value, about: () => period.value })
  // Even a pull by the user asks for nothing while `when` is false.
  void fakePage.refresh()
  expect(calls).toHaveLength(0)
  signedIn.value = true
  await nextTick()
  await calls[0]!.answer('of the day')
  period.value = 'week'
  await nextTick()
  expect(loaded.view).toBe('loading')
  expect(calls).toHaveLength(2)
})

test('what could not be renewed is old until an answer comes, and only in sight', async () => {
  const { loaded, calls } = loadedWithAnswers()
  await calls[0]!.fail()
  // A first load that failed leaves no data on screen, so there is nothing that could be old.
  expect(staleParts()).toEqual([])
  void loaded.reload()
  await calls[1]!.answer('first')
  void loaded.reload()
  await calls[2]!.fail()
  const [part] = staleParts()
  void part!.retry()
  // The retry is still without an answer and the old data is still on screen, so the part stays in
  // the list.
  expect(staleParts()).toEqual([part])
  fakePage.visible.value = false
  expect(staleParts()).toEqual([])
  fakePage.visible.value = true
  await calls[3]!.answer('second')
  expect(staleParts()).toEqual([])
})

test('a silent renewal that fails says nothing, and never replaces one that would', async () => {
  const { loaded, calls } = loadedWithAnswers()
  await calls[0]!.answer('first')
  void loaded.reload({ silent: true })
  await calls[1]!.fail()
  expect(loaded).toMatchObject({ data: 'first', failed: false })

  void loaded.reload()
  // Returns at once because a call is on its way. It must not overtake that one, whose failure the
  // user should hear of.
  void loaded.reload({ silent: true })
  expect(calls).toHaveLength(3)
  await calls[2]!.fail()
  void loaded.reload({ silent: true })
  await calls[3]!.fail()
  // The silent failure neither sets `failed` nor clears it: it is still true from the loud reload
  // before.
  expect(loaded).toMatchObject({ data: 'first', failed: true })
  void loaded.reload({ silent: true })
  await calls[4]!.answer('second')
  expect(loaded).toMatchObject({ data: 'second', failed: false })
})

test('a kept answer shows at once to who chooses its question again, also one that came too late', async () => {
  const period = ref('day')
  const kept = new Map()
  const { loaded, calls } = loadedWithAnswers({ about: () => period.value, kept })
  period.value = 'week'
  await nextTick()
  // Too late for the screen, which is about the week by now, but kept under 'day': `reload` notes
  // its subject before it waits.
  await calls[0]!.answer('of the day')
  expect(loaded.view).toBe('loading')
  await calls[1]!.answer('of the week')
  period.value = 'day'
  await nextTick()
  expect(loaded).toMatchObject({ data: 'of the day', old: true, loading: true })
  await calls[2]!.fail()
  expect(loaded).toMatchObject({ data: 'of the day', failed: true })

  void loaded.reload()
  scope.stop()
  // The scope has ended, so `isLeft()` is true and the map isn't written. It still holds the
  // answer from before.
  await calls[3]!.answer('of a user who has left')
  expect(kept.get('day')).toBe('of the day')
})

test('what becomes wanted as another subject is asked for once', async () => {
  const account = ref('')
  const { loaded, calls } = loadedWithAnswers({
    when: () => account.value !== '',
    about: () => account.value,
  })
  // `when` and `about` change in the same tick, and each alone would be a reason to load. Together
  // they must make one call.
  account.value = 'A'
  await nextTick()
  expect(calls).toHaveLength(1)
  await calls[0]!.answer('of A')
  account.value = ''
  await nextTick()
  account.value = 'B'
  await nextTick()
  expect(calls).toHaveLength(2)
  // B is a new subject, so the answer of A must not show while B's is on its way.
  expect(loaded.data).toBeNull()
})
