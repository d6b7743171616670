/*
 * Checks which messages become a toast, using a fake socket, fake timers and a mocked message API.
 * Before each test a user signs in on a visible page whose newest message is 120, and a mounted
 * component collects the title of each toast in `toasts`. The tested module keeps its last seen id
 * and its waiting message outside the component, so unmounting alone doesn't reset them; the
 * user's state is emptied as well.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, nextTick, watch } from 'vue'
import { FakeSocket } from '../../scripts/fake-socket'
import { useNotificationSettings } from '@/account/notificationSettings'
import { emptyUserState } from '@/session/userState'
import { messageApi } from '@/api/message'
import { clearTokens, storeTokens } from '@/api/session'
import { applyAppLocale } from '@/locale'
import { fakePage } from '@/platform/__mocks__/pages'
import { notePopup } from '@/platform/pageStack'
import { useMessagePopup } from './messagePopup'

vi.mock('@/api/message')
vi.mock('@/api/environment', () => ({ envConfig: { wsURL: 'wss://h/ws/' } }))
vi.mock('@/platform/pages')

const getList = vi.mocked(messageApi.getList)
const toasts: unknown[] = []
let container: ReturnType<typeof mount>

const newest = (id: number | null) =>
  getList.mockResolvedValue({ data: { items: id === null ? [] : [{ id, title: `#${id}` }] } })
async function push(data: object) {
  FakeSocket.all.at(-1)!.receive({ channel: 'notify', data })
  await nextTick()
}
/**
 * Advances by exactly one round of the polling timer.
 */
const poll = () => vi.advanceTimersByTimeAsync(15_000)

beforeEach(async () => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.mocked(messageApi.getUnreadCount).mockResolvedValue({ data: 1 })
  storeTokens('token', '')
  toasts.length = 0
  fakePage.visible.value = true
  newest(120)
  container = mount(
    defineComponent(() => {
      const { currentToast } = useMessagePopup()
      // A synchronous watcher records every toast, even if two follow each other within one tick.
      watch(currentToast, (next) => toasts.push(next?.title), { flush: 'sync' })
      return () => null
    }),
  )
  // The first poll ends here. It sets the last seen id to 120 and announces nothing.
  await vi.advanceTimersByTimeAsync(0)
  FakeSocket.all.at(-1)!.open()
})
afterEach(() => {
  container.unmount()
  clearTokens()
  emptyUserState()
  vi.useRealTimers()
})

// The poll that finds 121 announces it, and the next one sees nothing newer. A push isn't compared
// with the last seen id, so 90 still shows, while the typing event has no id and is ignored.
test('a message newer than the first answer is announced once, a pushed one always', async () => {
  await poll()
  newest(121)
  await poll()
  await poll()
  await push({ id: 90, title: '#90' })
  await push({ event: 'typing' })
  expect(toasts).toEqual(['#121', '#90'])
})

test('what the user has switched off is counted, but not announced', async () => {
  const { turn } = useNotificationSettings()
  turn('securityAlert', false)
  // The calls made while mounting must not count below.
  vi.mocked(messageApi.getUnreadCount).mockClear()
  await push({ id: 121, title: '#121', type: 'system' })
  expect(messageApi.getUnreadCount).toHaveBeenCalledOnce()
  await push({ id: 122, title: '#122', type: 'trade' })
  // A polled row names its kind in `category`, the pushed ones above in `type`; both are read.
  getList.mockResolvedValue({ data: { items: [{ id: 123, title: '#123', category: 'activity' }] } })
  await poll()
  turn('securityAlert', true)
  expect(toasts).toEqual(['#122'])
})

test('without a socket, one that is switched off hides no other', async () => {
  const { turn } = useNotificationSettings()
  turn('securityAlert', false)
  // All but 120 are new. 123 is switched off, so 122 is the first that may show, and 121 is only
  // counted. The last seen id becomes 123, so the second poll announces nothing, even with the
  // switch on again.
  const items = [
    { id: 123, title: '#123', category: 'system' },
    { id: 122, title: '#122', category: 'trade' },
    { id: 121, title: '#121', category: 'trade' },
    { id: 120, title: '#120' },
  ]
  getList.mockResolvedValue({ data: { items } })
  await poll()
  turn('securityAlert', true)
  await poll()
  expect(toasts).toEqual(['#122'])
})

test('under a popup a message waits until nothing covers the page', async () => {
  // The page counts as covered until the returned function is called.
  const close = notePopup(fakePage.id)
  await push({ id: 121, title: '#121' })
  await push({ id: 122, title: '#122' })
  expect(toasts).toEqual([])
  close()
  await nextTick()
  // Only one message can wait, so 122 has replaced 121.
  expect(toasts).toEqual(['#122'])
})

test('a push speaks the language of the app where it can', async () => {
  await applyAppLocale('en')
  await push({ id: 1, title: '新', title_en: 'New' })
  // An empty English title falls back to the Chinese one.
  await push({ id: 2, title: '旧', title_en: '' })
  await applyAppLocale('zh-Hans')
  expect(toasts).toEqual(['New', '旧'])
})

test('nothing is asked while the page is hidden, and older messages of the next user are not announced', async () => {
  fakePage.visible.value = false
  getList.mockClear()
  await poll()
  expect(getList).not.toHaveBeenCalled()

  clearTokens()
  // This forgets the last seen id. Otherwise 130 would count as newer than 120 and be announced to
  // the next user.
  emptyUserState()
  storeTokens('other', '')
  newest(130)
  // Showing the page polls at once, and that first answer only sets the last seen id to 130.
  fakePage.visible.value = true
  await poll()
  expect(toasts).toEqual([])
})
