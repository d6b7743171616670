/*
 * Runs the editor's `save` against a mocked service and checks what is sent, what the user is told
 * and how long the instance counts as busy. Each test opens a form, changes the leverage and
 * saves; some hold back an answer of the service, to act while that step is pending.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, ref } from 'vue'
import { storeTokens } from '@/api/session'
import { dialogs } from '@/platform/dialogs'
import { RESUME_QUESTION } from '@/strategy/editing/resumeQuestion'
import { api, detail, instance } from './actionsFixture'
import { isInstanceBusy } from './busyInstances'
import { runInstanceAction } from './instanceActions'
import { noteAgreed } from './knownInstance'
import { useInstanceEditor } from './useInstanceEditor'

vi.mock('@/api/bitget')
vi.mock('@/platform/pages')

const settings = { name: 'Mine', symbol: 'BTCUSDT', leverage: 5, max_total_exposure: '500', status: 'paused' }

let page: ReturnType<typeof mount>
beforeEach(() => {
  // Without a token, `save` would return after its steps and tell no result.
  storeTokens('token', 'refresh')
})
afterEach(() => page.unmount())

async function openForm(more: object = {}) {
  const show = ref(true)
  let editor!: ReturnType<typeof useInstanceEditor>
  // The editor registers an `onScopeDispose`, so it has to be made within a component's setup.
  // Unmounting the page then calls off its attempt.
  page = mount(
    defineComponent(() => {
      editor = useInstanceEditor(instance({ ...settings, ...more }), show)
      return () => null
    }),
  )
  await vi.waitUntil(() => editor.settings.isShown)
  return { editor, form: editor.settings.form, show }
}

test('the first save names what another phone has changed before the form opened', async () => {
  noteAgreed(instance(settings))
  const changed = { ...settings, max_total_exposure: '9000' }
  api.getInstanceDetail.mockResolvedValue(detail(changed))
  const { editor, form, show } = await openForm(changed)
  form.set({ leverage: '3' })
  // The user agreed to 500 and the service has 9000, so this save stops at the news. It also drops
  // `known`, so the next save no longer names that difference and sends only the leverage.
  await editor.save()
  expect(editor.problem).toContain('持仓总额上限')
  expect(api.updateInstance).not.toHaveBeenCalled()

  api.updateInstance.mockResolvedValue({ code: 0, data: {} })
  await editor.save()
  expect(api.updateInstance).toHaveBeenCalledExactlyOnceWith('i1', { leverage: 3 })
  expect([editor.problem, show.value]).toEqual(['', false])
  expect(dialogs.toast?.text).toBe('mine_index_pages_bitgetFormEditSuccess')
})

test('who closes the form before anything was sent has called the edit off', async () => {
  const { editor, form, show } = await openForm()
  let answer!: () => void
  // Set once the form is shown, so that what hangs is the read within `save`, before anything is
  // sent.
  api.getInstanceDetail.mockImplementation(() => new Promise((end) => (answer = () => end(detail(settings)))))
  form.set({ leverage: '3' })
  const saved = editor.save()
  await vi.waitUntil(() => answer)
  show.value = false
  await saved
  expect(dialogs.toast?.text).toBe('bg_edit_called_off')
  answer()
  // Gives `store` time to go on after the late read: it finds the attempt closed and returns
  // before `send`.
  await new Promise((resolve) => setTimeout(resolve))
  expect(api.updateInstance).not.toHaveBeenCalled()
})

test('an edit that was sent keeps its card busy until its result is known and told', async () => {
  const running = { ...settings, status: 'enabled' }
  api.getInstanceDetail.mockResolvedValue(detail(running))
  const { editor, form, show } = await openForm(running)
  let answer!: () => void
  api.editApplyInstance.mockImplementation(
    () => new Promise((end) => (answer = () => end({ data: { ok: true } }))),
  )
  form.set({ leverage: '3' })
  const saved = editor.save()
  await vi.waitUntil(() => answer)
  // Once the edit is sent, neither closing the form nor leaving the page calls it off. As the form
  // is closed, the message carries the instance's name.
  show.value = false
  page.unmount()
  expect(isInstanceBusy('i1')).toBe(true)
  answer()
  await saved
  expect([dialogs.toast?.text, isInstanceBusy('i1')]).toEqual(['「Mine」：参数已保存。', false])
})

test.each([
  ['starts it again', 'enabled', 2],
  ['leaves it paused', 'paused', 1],
])('a pause during an edit holds, also if the service %s at its end', async (_, status, pauses) => {
  const running = { ...settings, status: 'enabled' }
  api.getInstanceDetail.mockResolvedValue(detail(running))
  const { editor, form, show } = await openForm(running)
  let answer!: () => void
  api.editApplyInstance.mockImplementation(
    () => new Promise((end) => (answer = () => end({ data: { ok: true } }))),
  )
  api.pauseInstance.mockResolvedValue({ code: 0, data: {} })
  form.set({ leverage: '3' })
  const saved = editor.save()
  await vi.waitUntil(() => answer)
  show.value = false
  // The pause must be done while the edit is unanswered: `send` forgets earlier pauses as the edit
  // begins, and looks for a new one when it ends.
  void runInstanceAction('pause', instance(running))
  await vi.waitUntil(() => dialogs.toast?.text === 'mine_index_pages_bitgetActionPauseDone')
  api.getInstanceDetail.mockResolvedValue(detail({ ...running, status }))
  answer()
  await saved
  // `save` doesn't wait for `keepPaused`, so the second pause may come after it has returned.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(api.pauseInstance).toHaveBeenCalledTimes(pauses)
  // Nobody asks whether to resume what he has paused himself.
  expect(dialogs.questions.map(({ options }) => options.title)).not.toContain(RESUME_QUESTION.title)
})
