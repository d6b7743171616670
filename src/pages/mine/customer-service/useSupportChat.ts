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
import { useIsLeft, useLatest } from '@/ui/useLatest'
import {
  askAiSupport,
  fetchLiveConversation,
  fetchSupportConversation,
  isHumanMode,
  normalizeSupportStatus,
  readSupportMessage,
  type AiAnswer,
  type SupportConversation,
  type SupportMessage,
  type SupportStatus,
} from './support'
import { findArrived, findSame, forgetUnsent, keepUnsent, readUnsent, type Unsent } from './unsent'

interface SupportChat extends Omit<SupportConversation, 'id'> {
  id: Id | null
  view: 'loading' | 'failed' | 'ready'
  isSending: boolean
  isTransferring: boolean
}

/** The talk with support: the AI answers until a person takes over. */
export function useSupportChat() {
  const latest = useLatest()
  const isLeft = useIsLeft()
  const chat: SupportChat = reactive({
    id: null,
    status: 'ai_handling',
    agentName: '',
    messages: [],
    view: 'loading',
    isSending: false,
    isTransferring: false,
  })
  const isLive = () => chat.id !== null && (isHumanMode(chat.status) || chat.status === 'resolved')

  /** What the service has, and below it what it hasn't got. */
  function show(found: SupportConversation | null): void {
    const conversation = found ?? { id: null, status: 'ai_handling' as const, agentName: '', messages: [] }
    let { messages } = conversation
    const waiting: SupportMessage[] = []
    for (const kept of currentToken.value ? readUnsent() : []) {
      const { copy, isDone } = findArrived({ ...conversation, id: '' }, kept)
      if (isDone) forgetUnsent(kept.id)
      else {
        const onScreen = chat.messages.find(({ id }) => id === kept.id)
        waiting.push(onScreen ?? { ...own(kept.content), id: kept.id, isUnsent: true })
        messages = messages.filter((it) => it !== copy)
      }
    }
    Object.assign(chat, { ...conversation, messages: [...messages, ...waiting], view: 'ready' })
  }

  let loading: Promise<void> | undefined
  /** What was to be loaded while a message was on its way. */
  let isBehind = false

  async function load(): Promise<void> {
    isBehind = chat.isSending
    // What the AI says comes with its own reply.
    if (chat.isSending || (chat.view === 'ready' && chat.id !== null && !isLive())) return
    const mine = (loading = renew())
    await mine
    if (loading === mine) loading = undefined
  }

  async function loaded(): Promise<void> {
    if (!loading) return
    await loading
    await loaded()
  }

  async function renew(): Promise<void> {
    const wanted = latest()
    if (!currentToken.value) return show(null)
    if (chat.view === 'failed') chat.view = 'loading'
    try {
      const found = isLive() ? await fetchLiveConversation(chat.id!) : await fetchSupportConversation()
      if (wanted()) show(found)
    } catch {
      if (wanted() && chat.view === 'loading') chat.view = 'failed'
    }
  }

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

  /** Once more what has not arrived, unless it has. */
  async function sendAgain(message: SupportMessage): Promise<void> {
    if (chat.isSending || !signedIn()) return
    chat.isSending = true
    const kept = readUnsent().find(({ id }) => id === message.id)
    const found = kept && (await fetchSupportConversation().catch(() => null))
    chat.isSending = false
    if (found && findArrived(found, kept).isDone) return show(found)
    chat.messages = chat.messages.filter((it) => it !== message)
    await deliver(add({ ...message, isUnsent: false }))
  }

  async function deliver(message: SupportMessage): Promise<void> {
    const { id, content } = message
    chat.isSending = true
    keepUnsent({ id, content, before: null })
    try {
      // Only then is it known who has the conversation, and what was said before.
      await loaded()
      if (isLeft()) return
      const others = chat.messages.filter((it) => it.id !== id && !it.isUnsent)
      const before = chat.view === 'ready' ? findSame(others, content).length : null
      const kept = { id, content, before }
      keepUnsent(kept)
      await (isHumanMode(chat.status) ? tellAgent(message, kept) : askAi(message, kept))
      forgetUnsent(id)
    } catch (error) {
      message.isUnsent = true
      showFailure(error, 'mine_customer_service_pages_text36')
    } finally {
      chat.isSending = false
      if (isBehind) void load()
    }
  }

  async function askAi(message: SupportMessage, kept: Unsent): Promise<void> {
    if (chat.status === 'resolved') Object.assign(chat, { status: 'ai_handling', agentName: '' })
    const waiting = add({ ...own(''), role: 'assistant', pending: true })
    try {
      const { conversationId, questionId, answer } = await sendOrFind(
        () => askAiSupport(message.content, chat.id),
        () => findAiAnswer(kept),
      )
      chat.id = conversationId
      message.id = questionId || message.id
      const content = answer.content || $tr('mine_customer_service_pages_text15')
      Object.assign(waiting, answer, { content, pending: false })
    } catch (error) {
      chat.messages = chat.messages.filter((it) => it.id !== waiting.id)
      if (!isHumanTransferError(error) || !chat.id) throw error
      await tellAgent(message, kept)
      enterHumanMode('agent_handling')
    }
  }

  async function tellAgent(message: SupportMessage, kept: Unsent): Promise<void> {
    const { id } = chat
    if (!id) throw new CallError($tr('mine_customer_service_pages_text35'))
    message.id = await sendOrFind(
      async () => {
        const reply = await customerServiceApi.sendMessage({ conversation_id: id, content: message.content })
        return fieldsOf(unwrapData(reply)).id('id') || message.id
      },
      async () => findArrived(await fetchLiveConversation(id), kept).copy?.id ?? null,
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
      const { status, agentName } = await transfer(chat.id)
      notice($tr('mine_customer_service_pages_text33'))
      // An agent may have been faster than the reply.
      if (!isHumanMode(chat.status)) follow(status, agentName)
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
    // What is being loaded may be older.
    if (loading) void load()
  }

  const page = usePage()
  page.onShow(() => void load())
  watch(
    () => currentToken.value !== '',
    (isSignedIn, before, onCleanup) => {
      if (before !== undefined) {
        Object.assign(chat, { id: null, status: 'ai_handling', agentName: '', messages: [], view: 'loading' })
        void load()
      }
      if (!isSignedIn) return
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

const transfer = (id: Id) =>
  sendOrFind(
    async () => {
      const reply = fieldsOf(unwrapData(await customerServiceApi.transfer({ conversation_id: id })))
      return { status: normalizeSupportStatus(reply.value('status')), agentName: reply.line('agent_name') }
    },
    async () => {
      const found = await fetchLiveConversation(id)
      return isHumanMode(found.status) ? found : null
    },
  )

async function findAiAnswer(kept: Unsent): Promise<AiAnswer | null> {
  const found = await fetchSupportConversation()
  const { copy, answer } = found ? findArrived(found, kept) : {}
  return found && copy && answer ? { conversationId: found.id, questionId: copy.id, answer } : null
}

const signedIn = () => currentToken.value !== '' || requireLogin()

/** The service refuses to let the AI answer where a person has taken over. */
const isHumanTransferError = (error: unknown) => /已转人工客服|请使用聊天接口/.test(failureText(error))
