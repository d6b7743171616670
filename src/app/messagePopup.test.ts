import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, ref, watch } from 'vue'
import { FakeSocket } from '../../scripts/fake-socket'
import { emptyUserState } from '@/account/userState'
import { messageApi } from '@/api/message'
import { clearTokens, storeTokens } from '@/api/session'
import { applyAppLocale } from '@/locale'
import { useMessagePopup } from './messagePopup'

vi.mock('@/api/message')
vi.mock('@/api/environment', () => ({ envConfig: { wsURL: 'wss://h/ws/' } }))
const page = vi.hoisted(() => ({ visible: undefined as unknown as { value: boolean } }))
vi.mock('@/platform/pages', async (original) => ({
  ...(await original<typeof import('@/platform/pages')>()),
  usePage: () => page,
}))

const getList = vi.mocked(messageApi.getList)
const toasts: unknown[] = []
let container: ReturnType<typeof mount>

const newest = (id: number | null) =>
  getList.mockResolvedValue({ data: { items: id === null ? [] : [{ id, title: `#${id}` }] } })
const push = (data: object) => FakeSocket.all.at(-1)!.receive({ channel: 'notify', data })
const poll = () => vi.advanceTimersByTimeAsync(15_000)

beforeEach(async () => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.mocked(messageApi.getUnreadCount).mockResolvedValue({ data: 1 })
  storeTokens('token', '')
  toasts.length = 0
  page.visible = ref(true)
  newest(120)
  container = mount(
    defineComponent(() => {
      const { currentToast } = useMessagePopup()
      watch(currentToast, (next) => toasts.push(next?.title), { flush: 'sync' })
      return () => null
    }),
  )
  await vi.advanceTimersByTimeAsync(0)
  FakeSocket.all.at(-1)!.open()
})
afterEach(() => {
  container.unmount()
  clearTokens()
  emptyUserState()
  vi.useRealTimers()
})

test('a message that came since the first look is announced once, a pushed one always', async () => {
  await poll()
  newest(121)
  await poll()
  await poll()
  push({ id: 90, title: '#90' })
  push({ event: 'typing' })
  expect(toasts).toEqual(['#121', '#90'])
})

test('a push speaks the language of the app where it can', async () => {
  await applyAppLocale('en')
  push({ id: 1, title: '新', title_en: 'New' })
  push({ id: 2, title: '旧', title_en: '' })
  await applyAppLocale('zh-Hans')
  expect(toasts).toEqual(['New', '旧'])
})

test('nobody looks while the page is covered, and the box of the next user is no news', async () => {
  page.visible.value = false
  getList.mockClear()
  await poll()
  expect(getList).not.toHaveBeenCalled()

  clearTokens()
  emptyUserState()
  storeTokens('other', '')
  newest(130)
  page.visible.value = true
  await poll()
  expect(toasts).toEqual([])
})
