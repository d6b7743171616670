import { reactive, watch } from 'vue'
import { requireLogin } from '@/account/gates'
import { customerServiceApi } from '@/api/customerService'
import type { Id } from '@/api/client'
import { CallError, failureText, showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { sendOrFind } from '@/api/lostAnswer'
import { isPlainObject, unwrapData } from '@/api/reply'
import { currentToken } from '@/api/session'
import { getAppSocket } from '@/api/socket'
import { makeLocalId } from '@/assistant/chat/localId'
import { $tr } from '@/locale'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { useLatest } from '@/ui/useLatest'
import {
  askAiSupport,
  fetchLiveConversation,
  fetchSupportConversation,
  isHumanMode,
  normalizeSupportStatus,
  readSupportMessage,
  type SupportConversation,
  type SupportMessage,
  type SupportStatus,
} from './support'
import { keepUnsent, readUnsent } from './unsent'

interface SupportChat extends Omit<SupportConversation, 'id'> {
  id: Id | null
  view: 'loading' | 'failed' | 'ready'
  isSending: boolean
  isTransferring: boolean
}

/** The talk with support: the AI answers until a person takes over. */
export function useSupportChat() {
  const latest = useLatest()
  const chat: SupportChat = reactive({
    id: null,
    status: 'ai_handling',
    agentName: '',
    messages: [],
    view: 'loading',
    isSending: false,
    isTransferring: false,
  })
  watch(
    () => chat.messages.map(({ isUnsent }) => isUnsent).join(),
    () => keepUnsent(chat.messages),
  )

  function show(conversation: SupportConversation | null): void {
    const { id = null, status = 'ai_handling', agentName = '', messages = [] } = conversation ?? {}
    const known = new Set(messages.map((message) => message.id))
    const unsent = readUnsent().filter((message) => !known.has(message.id))
    Object.assign(chat, { id, status, agentName, messages: [...messages, ...unsent], view: 'ready' })
  }

  async function load(): Promise<void> {
    // What the AI says comes with its own reply.
    if (chat.isSending || (chat.id !== null && !isLive())) return
    const wanted = latest()
    if (!currentToken.value) return show(null)
    if (chat.view === 'failed') chat.view = 'loading'
    try {
      const found = chat.id ? await fetchLiveConversation(chat.id) : await fetchSupportConversation()
      if (wanted() && !chat.isSending) show(found)
    } catch {
      if (wanted() && chat.view === 'loading') chat.view = 'failed'
    }
  }

  const isLive = () => chat.id !== null && (isHumanMode(chat.status) || chat.status === 'resolved')

  /** A notice stands between the messages, and not twice in a row. */
  function notice(text: string): void {
    const last = chat.messages.at(-1)
    if (last?.role !== 'system' || last.content !== text) add({ ...own(text), role: 'system' })
  }

  function add(message: SupportMessage): SupportMessage {
    const known = chat.messages.find(({ id }) => id === message.id)
    if (!known) chat.messages.push(message)
    return known ?? chat.messages.at(-1)!
  }

  async function send(text: string): Promise<void> {
    if (!text || chat.isSending || !signedIn()) return
    await deliver(add(own(text)))
  }

  /** Once more what has not arrived. */
  async function sendAgain(message: SupportMessage): Promise<void> {
    if (chat.isSending || !signedIn()) return
    chat.messages = chat.messages.filter((it) => it !== message)
    await deliver(add({ ...message, isUnsent: false }))
  }

  async function deliver(message: SupportMessage): Promise<void> {
    chat.isSending = true
    try {
      await (isHumanMode(chat.status) ? tellAgent(message) : askAi(message))
    } catch (error) {
      message.isUnsent = true
      showFailure(error, 'mine_customer_service_pages_text36')
    } finally {
      chat.isSending = false
    }
  }

  async function askAi(message: SupportMessage): Promise<void> {
    if (chat.status === 'resolved') Object.assign(chat, { status: 'ai_handling', agentName: '' })
    const waiting = add({ ...own(''), role: 'assistant', pending: true })
    try {
      const { conversationId, questionId, answer } = await askAiSupport(message.content, chat.id)
      chat.id = conversationId
      message.id = questionId || message.id
      const content = answer.content || $tr('mine_customer_service_pages_text15')
      Object.assign(waiting, answer, { content, pending: false })
    } catch (error) {
      chat.messages = chat.messages.filter((it) => it.id !== waiting.id)
      if (!isHumanTransferError(error) || !chat.id) throw error
      await tellAgent(message)
      enterHumanMode('agent_handling')
    }
  }

  async function tellAgent(message: SupportMessage): Promise<void> {
    const { id } = chat
    if (!id) throw new CallError($tr('mine_customer_service_pages_text35'))
    const known = new Set(chat.messages.map((it) => it.id))
    const isThis = (it: SupportMessage) =>
      it.role === 'user' && it.content === message.content && !known.has(it.id)
    message.id = await sendOrFind(
      async () => {
        const reply = await customerServiceApi.sendMessage({ conversation_id: id, content: message.content })
        return fieldsOf(unwrapData(reply)).id('id') || message.id
      },
      async () => (await fetchLiveConversation(id))?.messages.find(isThis)?.id ?? null,
    )
  }

  async function requestHumanAgent(): Promise<boolean> {
    if (chat.isTransferring || !signedIn()) return false
    if (!chat.id) {
      toast('mine_customer_service_pages_text35')
      return false
    }
    chat.isTransferring = true
    try {
      const reply = fieldsOf(unwrapData(await customerServiceApi.transfer({ conversation_id: chat.id })))
      notice($tr('mine_customer_service_pages_text33'))
      follow(normalizeSupportStatus(reply.value('status')), reply.line('agent_name'))
      if (chat.status === 'waiting_for_agent') notice($tr('mine_customer_service_pages_text27'))
      return true
    } catch (error) {
      if (isHumanTransferError(error)) enterHumanMode('waiting_for_agent')
      else showFailure(error, 'mine_customer_service_pages_text34')
      return isHumanTransferError(error)
    } finally {
      chat.isTransferring = false
    }
  }

  /** A person has the conversation already. */
  function enterHumanMode(status: SupportStatus): void {
    if (!isLive()) chat.status = status
    notice($tr('mine_customer_service_pages_text33'))
    void load()
  }

  function follow(status: SupportStatus, agentName: string): void {
    chat.status = status
    chat.agentName = agentName || chat.agentName
    const name = chat.agentName || $tr('mine_customer_service_pages_text37')
    if (status === 'agent_handling') notice($tr('mine_customer_service_pages_text26', { name }))
    else if (status === 'resolved') notice($tr('mine_customer_service_pages_text28'))
    else if (status === 'closed') notice($tr('mine_customer_service_pages_text29'))
  }

  function handleNotifyEvent({ data }: { data: unknown }): void {
    const frame = fieldsOf(data)
    if (chat.id === null || frame.id('conversation_id') !== String(chat.id)) return
    if (frame.line('type') === 'chat_status')
      follow(normalizeSupportStatus(frame.value('status')), frame.line('agent_name'))
    else if (frame.line('type') === 'chat_message') {
      const message = readSupportMessage(frame.record('message'), 'ws')
      if (message.role !== 'user') add(message)
    }
  }

  const page = usePage()
  page.onShow(() => void load())
  watch(currentToken, () => {
    chat.id = null
    void load()
  })
  watch(
    () => currentToken.value !== '',
    (signedIn, _before, onCleanup) => {
      if (!signedIn) return
      const release = getAppSocket().subscribeChannel('notify', handleNotifyEvent)
      // What was said while the connection was gone.
      const stopFollowing = getAppSocket().onCommand('status', ({ data }) => {
        if (isPlainObject(data) && data.state === 'open' && isLive()) void load()
      })
      onCleanup(() => {
        release()
        stopFollowing()
      })
    },
    { immediate: true },
  )

  return { chat, load, send, sendAgain, requestHumanAgent }
}

const own = (content: string): SupportMessage => ({
  id: makeLocalId('user'),
  role: 'user',
  content,
  senderName: '',
})

const signedIn = () => currentToken.value !== '' || requireLogin()

/** The service refuses to let the AI answer where a person has taken over. */
const isHumanTransferError = (error: unknown) => /已转人工客服|请使用聊天接口/.test(failureText(error))
