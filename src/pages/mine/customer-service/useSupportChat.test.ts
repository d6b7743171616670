/*
 * Runs the support chat in a bare component against a fake backend. The object service is what the
 * backend holds: the spied API calls return copies of it and add to it, while frame pushes socket
 * events through the listener that the chat registered. The tests play events, late replies and
 * lost replies, then check which messages are on the screen. Opening another chat stands for a
 * reload, since unsent messages outlast the first one in storage.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { emptyUserState } from '@/session/userState'
import { aiApi } from '@/api/ai'
import { customerServiceApi } from '@/api/customerService'
import { BusinessError, NetworkError } from '@/api/failure'
import { clearTokens, renewTokens, storeTokens } from '@/api/session'
import type { SocketListener } from '@/api/socketListeners'
import { useSupportChat } from './useSupportChat'

/**
 * The listener of the chat that subscribed last, so frames reach that one alone.
 */
let tell: SocketListener
vi.mock('@/api/socket', () => ({
  getAppSocket: () => ({
    subscribeChannel: (_: string, listener: SocketListener) => {
      tell = listener
      return () => {}
    },
    onCommand: () => () => {},
  }),
}))
vi.mock('@/platform/pages')

interface Row {
  id: number
  role: string
  content: string
}
/** What the service has. */
let service: { id: number; status: string; agent_name: string; messages: Row[] }
const screens: ReturnType<typeof mount>[] = []

/**
 * Setup runs during mount, so chat is assigned before the flush, which lets the first load finish.
 * Its inner chat object is reactive and stays current after destructuring.
 */
async function openChat() {
  let chat!: ReturnType<typeof useSupportChat>
  const setup = () => {
    chat = useSupportChat()
    return () => null
  }
  screens.push(mount(defineComponent({ setup })))
  await flushPromises()
  const said = () => chat.chat.messages.map((it) => it.content + (it.isUnsent ? ' (unsent)' : ''))
  return { ...chat, said }
}

const frame = (data: object) =>
  tell({ data: { conversation_id: '7', ...data } } as Parameters<typeof tell>[0])
const write = (role: string, content: string) => {
  // Ids follow the number of rows: the first Hi gets 100 and the next row 101, well below the 500s
  // of the pushed messages.
  const row = { id: 100 + service.messages.length, role, content }
  service.messages.push(row)
  return row
}
/**
 * The copy freezes the state at the time of the call. Without it, rows written later would turn up
 * in a reply that was fetched earlier.
 */
const current = async () => ({ code: 0, data: structuredClone(service) })

beforeEach(() => {
  storeTokens('token', 'refresh')
  service = { id: 7, status: 'agent_handling', agent_name: 'Lin', messages: [] }
  write('user', 'Hi')
  vi.spyOn(aiApi, 'getLatestConversation').mockImplementation(current)
  vi.spyOn(customerServiceApi, 'getMessages').mockImplementation(current)
  vi.spyOn(customerServiceApi, 'sendMessage').mockImplementation(async ({ content }) => ({
    code: 0,
    data: { id: write('user', String(content)).id },
  }))
})
afterEach(() => {
  // Unmounting comes first, because it stops the watcher that would answer the cleared token by
  // resetting the chat and loading again.
  screens.splice(0).forEach((screen) => screen.unmount())
  emptyUserState()
  clearTokens()
})

test('the agent and the state of the conversation come live, each once', async () => {
  const { chat, said } = await openChat()
  const answer = { type: 'chat_message', message: { id: 500, role: 'agent', content: 'Hello<br>you' } }
  frame(answer)
  frame(answer)
  // An event of another conversation is ignored, and so is the user's own message below.
  frame({ ...answer, conversation_id: '8' })
  frame({ type: 'chat_message', message: { id: 501, role: 'user', content: 'Mine' } })
  expect(said()).toEqual(['Hi', 'Hello\nyou'])
  frame({ type: 'chat_status', status: 'resolved' })
  frame({ type: 'chat_status', status: 'resolved' })
  expect(chat).toMatchObject({ status: 'resolved', agentName: 'Lin' })
  expect(said()).toHaveLength(3)
  // Renewing a login behind the scenes changes nothing.
  renewTokens('next', 'next')
  // A reload would show here: the service has just Hi, so the pushed answer and the notice would
  // vanish and one message would be left.
  await flushPromises()
  expect([chat.id, said().length]).toEqual([7, 3])
})

test('what an agent says while the conversation is being loaded is not lost', async () => {
  const { load, said } = await openChat()
  let answer!: (found: object) => void
  vi.mocked(customerServiceApi.getMessages).mockImplementationOnce(
    () => new Promise((resolve) => (answer = resolve)),
  )
  // Taken before News is written, so this reply is out of date when it is delivered. The event has
  // to start a second load, whose result replaces it.
  const older = await current()
  const loaded = load()
  frame({ type: 'chat_message', message: write('agent', 'News') })
  answer(older)
  await loaded
  await flushPromises()
  expect(said()).toEqual(['Hi', 'News'])
})

test('a message counts as sent when the service has it, and is never sent twice', async () => {
  const { send, sendAgain, chat, said } = await openChat()
  const sendMessage = vi.mocked(customerServiceApi.sendMessage)
  const arrive = sendMessage.getMockImplementation()!
  // The reply gets lost.
  sendMessage.mockImplementationOnce(async (form) => {
    await arrive(form)
    throw new NetworkError('lost')
  })
  // One Hi is there already, so before is 1, and the lookup needs a second Hi, at index 1, as
  // proof that this one arrived.
  await send('Hi')
  expect(said()).toEqual(['Hi', 'Hi'])

  // So is the next one, and then the network is gone.
  sendMessage.mockImplementationOnce(async (form) => {
    await arrive(form)
    throw new NetworkError('lost')
  })
  vi.mocked(customerServiceApi.getMessages).mockRejectedValueOnce(new NetworkError('lost'))
  await send('One')
  expect(said()).toEqual(['Hi', 'Hi', 'One (unsent)'])
  // The lookup works this time and finds One, so it is shown as sent without another call.
  await sendAgain(chat.messages.at(-1)!)
  expect(said()).toEqual(['Hi', 'Hi', 'One'])

  // This one never arrived. It is still waiting after a reload.
  sendMessage.mockRejectedValueOnce(new NetworkError('lost'))
  await send('Hi')
  const later = await openChat()
  expect(later.said()).toEqual(['Hi', 'Hi', 'One', 'Hi (unsent)'])
  await later.sendAgain(later.chat.messages.at(-1)!)
  expect((await openChat()).said()).toEqual(['Hi', 'Hi', 'One', 'Hi'])
  // The four calls are the second Hi, One, the Hi that failed and its repetition.
  expect(sendMessage).toHaveBeenCalledTimes(4)
})

test('the AI hands a question on that an agent has to answer', async () => {
  Object.assign(service, { status: 'ai_handling', agent_name: '' })
  const { send, chat, said } = await openChat()
  vi.spyOn(aiApi, 'sendCustomerServiceMessage').mockImplementation(async () => {
    Object.assign(service, { status: 'agent_handling', agent_name: 'Lin' })
    throw new BusinessError({ statusCode: 200, data: { code: 1, msg: '已转人工客服，请使用聊天接口' } })
  })
  await send('Help')
  // The reload that was put off during sending starts when sending ends. It brings the agent's
  // name and drops the local notice, so two messages remain.
  await flushPromises()
  expect(chat).toMatchObject({ status: 'agent_handling', agentName: 'Lin', isSending: false })
  expect(said()).toEqual(['Hi', 'Help'])
})
