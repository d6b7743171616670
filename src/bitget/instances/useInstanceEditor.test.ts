import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { storeTokens } from '@/api/session'
import { dialogs } from '@/platform/dialogs'
import { api, detail, instance } from './actionsFixture'
import { noteAgreed } from './knownInstance'
import { useInstanceEditor } from './useInstanceEditor'

vi.mock('@/api/bitget')
vi.mock('@/platform/pages')

const settings = { symbol: 'BTCUSDT', leverage: 5, max_total_exposure: '500', status: 'paused' }

let page: ReturnType<typeof mount>
beforeEach(() => {
  storeTokens('token', 'refresh')
})
afterEach(() => page.unmount())

async function openForm(more: object = {}) {
  const close = vi.fn<() => void>()
  let editor!: ReturnType<typeof useInstanceEditor>
  page = mount(
    defineComponent(() => {
      editor = useInstanceEditor(instance({ ...settings, ...more }), close)
      return () => null
    }),
  )
  await vi.waitUntil(() => editor.settings.isShown)
  return { editor, form: editor.settings.form, close }
}

test('the first save names what another phone has changed before the form opened', async () => {
  noteAgreed(instance(settings))
  const changed = { ...settings, max_total_exposure: '9000' }
  api.getInstanceDetail.mockResolvedValue(detail(changed))
  const { editor, form, close } = await openForm(changed)
  form.set({ leverage: '3' })
  await editor.save()
  expect(editor.problem).toContain('持仓总额上限')
  expect(api.updateInstance).not.toHaveBeenCalled()

  api.updateInstance.mockResolvedValue({ code: 0, data: {} })
  await editor.save()
  expect(api.updateInstance).toHaveBeenCalledExactlyOnceWith('i1', { leverage: 3 })
  expect([editor.problem, close.mock.calls.length]).toEqual(['', 1])
  expect(dialogs.toast?.text).toBe('mine_index_pages_bitgetFormEditSuccess')
})
