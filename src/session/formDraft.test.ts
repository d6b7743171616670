/*
 * Checks that what is typed into a form survives a failed sending and a reload, and goes with a
 * successful sending, a change of user or an explicit forgetting. Each call of `open` acts as a
 * page load: it reads the same storage key and takes over that key's place in `loaded`. The
 * watcher in `formDraft` writes to storage a little after the typing, so tests that rely on the
 * stored draft let a tick pass first.
 */
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { storage } from '@/platform/storage'
import { forgetFormDrafts, formDraft, hasFormDraft } from './formDraft'
import { emptyUserState } from './userState'

const open = () =>
  formDraft('/pages/dev/ui', () => ({ name: '', tags: [] as string[], agreed: false }), 'failed')
const empty = { name: '', tags: [], agreed: false }

test('what was typed outlasts a failure and a reload, and is gone once it has been sent', async () => {
  const form = open()
  Object.assign(form.typed, { name: 'Ann', tags: ['x'] })
  await form.send(() => Promise.reject(new Error('lost')))
  expect([form.problem.value, form.isSent.value]).toEqual(['failed', false])

  const reloaded = open()
  expect(reloaded.typed).toEqual({ name: 'Ann', tags: ['x'], agreed: false })
  await reloaded.send(() => Promise.resolve())
  expect([reloaded.typed, reloaded.isSent.value]).toEqual([empty, true])
  expect(open().typed).toEqual(empty)
})

test('a draft goes with its user, and what he sent late leaves the next one alone', async () => {
  const form = open()
  form.typed.name = 'Ann'
  // Even a reply that is already there is taken up only after the current code, so the change of
  // user below falls between the request and its end.
  const reply = Promise.resolve()
  const sent = form.send(() => reply)
  emptyUserState()
  expect(form.typed).toEqual(empty)

  form.typed.name = 'Bob'
  await sent
  expect([form.typed.name, form.isSent.value]).toEqual(['Bob', false])
  // Lets the watcher store Bob's draft, so that emptying has a stored draft to deal with as well.
  await nextTick()
  emptyUserState()
  expect(open().typed).toEqual(empty)
})

test('drafts can be forgotten, on screen too, but for those of some pages', async () => {
  const form = open()
  form.typed.name = 'Ann'
  await nextTick()
  // Written without a form: `hasFormDraft` looks only at the storage, not at what is loaded.
  storage.set('draft:/pages/mine/feedback', { title: 'Later' })
  forgetFormDrafts(['/pages/dev/ui'])
  expect([form.typed.name, hasFormDraft('/pages/mine/feedback')]).toEqual(['Ann', false])
  forgetFormDrafts()
  expect([form.typed, open().typed]).toEqual([empty, empty])
})

test('of a stored draft that has other kinds of values the rest is kept', () => {
  // Only `name` fits. A string is no list, null is no boolean, so both fields fall back to the
  // empty form's values, and `gone` is dropped because the empty form has no such field.
  storage.set('draft:/pages/dev/ui', { name: 'Ann', tags: 'x', agreed: null, gone: 1 })
  expect(open().typed).toEqual({ ...empty, name: 'Ann' })
})
