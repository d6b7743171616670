/*
 * Drives the news from the support through a fake socket and fake timers. Before each test a user
 * signs in, talk 7 waits for an agent, and a component is mounted that only calls `useAgentNews`.
 * The mocked page stack holds just the settings page, so the user counts as being away from the
 * support page. Unmounting, signing out and emptying the user's state afterwards keep one test's
 * talk out of the next.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, nextTick } from 'vue'
import { FakeSocket } from '../../scripts/fake-socket'
import { customerServiceApi } from '@/api/customerService'
import { clearTokens, storeTokens } from '@/api/session'
import { noteTalk, personalTalk } from '@/assistant/supportTalk'
import { emptyUserState } from '@/session/userState'
import { useAgentNews } from './agentNews'

vi.mock('@/api/customerService')
vi.mock('@/platform/pages', async () => {
  const { ref } = await import('vue')
  return { pages: ref([{ id: 1, path: '/pages/mine/settings' }]) }
})
vi.mock('@/api/environment', () => ({ envConfig: { wsURL: 'wss://h/ws/' } }))

const getMessages = vi.mocked(customerServiceApi.getMessages)
let news: ReturnType<typeof useAgentNews>
let app: ReturnType<typeof mount>

async function push(data: object) {
  FakeSocket.all.at(-1)!.receive({ channel: 'notify', data })
  await nextTick()
}
const joined = { type: 'chat_status', conversation_id: 7, status: 'agent_handling', agent_name: '小林' }

beforeEach(async () => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  getMessages.mockResolvedValue({ data: { status: 'waiting_for_agent' } })
  storeTokens('token', '')
  noteTalk(7, 'waiting_for_agent')
  app = mount(
    defineComponent(() => {
      news = useAgentNews()
      return () => null
    }),
  )
  // Lets the first poll finish, which answers that the talk still waits, before the socket opens.
  await vi.advanceTimersByTimeAsync(0)
  FakeSocket.all.at(-1)!.open()
})
afterEach(() => {
  app.unmount()
  clearTokens()
  emptyUserState()
  vi.useRealTimers()
})

test('who joins is announced once, and then what he writes, until the talk ends', async () => {
  // Talk 8 isn't the one being followed, so its frame is dropped before its status is read.
  await push({ ...joined, conversation_id: 8 })
  expect(news.isShown.value).toBe(false)
  await push(joined)
  expect(news.shown.value.title).toBe('小林 已接入')
  news.isShown.value = false
  // The talk no longer waits for anyone, so the same status again must not bring the closed popup
  // back.
  await push(joined)
  expect(news.isShown.value).toBe(false)

  const message = { role: 'agent', content: '你好<br>在吗', sender_name: '小林' }
  await push({ type: 'chat_message', conversation_id: 7, message })
  expect(news.shown.value).toEqual({ title: '小林', summary: expect.stringContaining('在吗') })
  await push({ ...joined, status: 'closed' })
  expect(personalTalk()).toBeNull()
  // His words stay for as long as the user does.
  expect(news.isShown.value).toBe(true)
  clearTokens()
  await nextTick()
  expect(news.isShown.value).toBe(false)
})

test('a socket that missed it costs only a moment', async () => {
  // The poll at mounting still found the talk waiting; the one after 15 seconds finds the agent
  // without any push.
  getMessages.mockResolvedValue({ data: { status: 'agent_handling', agent_name: '小林' } })
  await vi.advanceTimersByTimeAsync(15_000)
  expect(news.isShown.value).toBe(true)
  getMessages.mockClear()
  // Two more ticks of the timer pass, but polling has no purpose once an agent has joined.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(getMessages).not.toHaveBeenCalled()
})
