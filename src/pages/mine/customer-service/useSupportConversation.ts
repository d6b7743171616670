/*
 * Holds the state of the support chat and keeps it in step with the service. Loads replace the
 * whole list through show, while socket events add single messages and status changes between
 * loads. Showing the page, signing in or out, a reopened connection and the end of sending can
 * each start a load; one that is asked for during sending is put off until afterwards. When loads
 * overlap, the latest one counts. Callers that depend on the status should await loaded first.
 */
import { reactive, watch } from 'vue'
import type { Id } from '@/api/client'
import { fieldsOf } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { currentToken } from '@/api/session'
import { getAppSocket } from '@/api/socket'
import { makeLocalId } from '@/assistant/chat/localId'
import { $tr } from '@/locale'
import { usePage } from '@/platform/pages'
import { useLatest } from '@/ui/useLatest'
import {
  agentText,
  isHumanMode,
  normalizeSupportStatus,
  noteTalk,
  type SupportStatus,
} from '@/assistant/supportTalk'
import {
  fetchLiveConversation,
  fetchSupportConversation,
  readSupportMessage,
  type SupportConversation,
  type SupportMessage,
} from './support'
import { findArrived, forgetUnsent, readUnsent } from './unsent'

interface SupportChat extends Omit<SupportConversation, 'id'> {
  id: Id | null
  view: 'loading' | 'failed' | 'ready'
  isSending: boolean
  isTransferring: boolean
}

/** The conversation with support, and who is answering. An agent's messages arrive live. */
export function useSupportConversation() {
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
  // These are the states in which news can come from the agents' side, so they are reloaded from
  // there. A conversation with the AI isn't live.
  const isLive = () => chat.id !== null && (isHumanMode(chat.status) || chat.status === 'resolved')

  /** Shows what the service has, and below it what hasn't arrived there. */
  function show(found: SupportConversation | null): void {
    const conversation = found ?? { id: null, status: 'ai_handling' as const, agentName: '', messages: [] }
    let { messages } = conversation
    const waiting: SupportMessage[] = []
    for (const kept of currentToken.value ? readUnsent() : []) {
      const { copy, isDone } = findArrived({ ...conversation, id: '' }, kept)
      if (isDone) forgetUnsent(kept.id)
      else {
        // The object on the screen is reused, because a send that is waiting for this load still
        // holds it and will change its id and flags. After a reload of the app there is none, so
        // an unsent one is built from storage.
        const onScreen = chat.messages.find(({ id }) => id === kept.id)
        waiting.push(onScreen ?? { ...own(kept.content), id: kept.id, isUnsent: true })
        // A copy that the AI hasn't answered still has to be sent. Leaving it in would show the
        // text twice, once from the service and once as waiting.
        messages = messages.filter((it) => it !== copy)
      }
    }
    // Local notices aren't part of the service's list, so they disappear here.
    Object.assign(chat, { ...conversation, messages: [...messages, ...waiting], view: 'ready' })
  }

  let loading: Promise<void> | undefined
  /** Something should have been loaded while a message was on its way. */
  let isBehind = false

  async function load(): Promise<void> {
    // Remembers a load that is skipped because of sending; the watcher below makes up for it.
    isBehind = chat.isSending
    // The AI's answer comes with the reply to the user's message.
    if (chat.isSending || (chat.view === 'ready' && chat.id !== null && !isLive())) return
    const mine = (loading = renew())
    await mine
    // A newer load may have taken the place of this one, and clearing it would let loaded resolve
    // too early.
    if (loading === mine) loading = undefined
  }

  watch(
    () => chat.isSending,
    (isSending) => {
      // Loading may have failed before a sent message brought the conversation's id. What came
      // earlier is then still missing from the screen.
      const isUnknown = chat.view === 'failed' && chat.id !== null
      if (!isSending && (isBehind || isUnknown)) void load()
    },
  )

  /** Resolves once nothing is loading any more. */
  async function loaded(): Promise<void> {
    if (!loading) return
    await loading
    // Another load may have begun during the wait, so this checks again until none is left.
    await loaded()
  }

  async function renew(): Promise<void> {
    // Taken before the request, so that a slow reply can tell that a later load has replaced it
    // and is dropped.
    const wanted = latest()
    // Visitors keep the answers that they are reading.
    if (!currentToken.value) return chat.view === 'ready' ? undefined : show(null)
    if (chat.view === 'failed') chat.view = 'loading'
    try {
      const found = isLive() ? await fetchLiveConversation(chat.id!) : await fetchSupportConversation()
      if (wanted()) show(found)
    } catch {
      // A failed refresh of a chat that is already shown leaves its view at ready and its messages
      // in place.
      if (wanted() && chat.view === 'loading') chat.view = 'failed'
    }
  }

  /** Shows a notice between the messages, but never the same one twice in a row. */
  function notice(text: string): void {
    const last = chat.messages.at(-1)
    if (last?.role !== 'system' || last.content !== text) add({ ...own(text), role: 'system' })
  }

  function add(message: SupportMessage): SupportMessage {
    const known = chat.messages.find(({ id }) => id === message.id)
    if (!known) chat.messages.push(message)
    // Returns the entry read from the reactive list, not the object passed in. Changes made to the
    // plain object wouldn't update the screen.
    return known ?? chat.messages.at(-1)!
  }

  /** A person has already taken over. */
  function enterHumanMode(status: SupportStatus): void {
    // A live status may be newer than the caller's: if an event has already set agent_handling, it
    // mustn't fall back to waiting_for_agent. Setting the status before load matters too, as load
    // skips a ready conversation with the AI.
    if (!isLive()) chat.status = status
    notice($tr('mine_customer_service_pages_text33'))
    void load()
  }

  function follow(status: SupportStatus, agentName: string): void {
    chat.status = status
    // An event without a name keeps the known agent, so "Lin" is still there after a bare resolved
    // event.
    chat.agentName = agentName || chat.agentName
    if (status === 'agent_handling') notice(agentText('joined', chat.agentName))
    else if (status === 'resolved') notice($tr('mine_customer_service_pages_text28'))
    else if (status === 'closed') notice($tr('mine_customer_service_pages_text29'))
  }

  function handleNotifyEvent({ data }: { data: unknown }): void {
    const frame = fieldsOf(data)
    // Ids are compared as text, because an event may carry "7" where the chat has the number 7.
    if (chat.id === null || frame.id('conversation_id') !== String(chat.id)) return
    if (frame.line('type') === 'chat_status')
      follow(normalizeSupportStatus(frame.value('status')), frame.line('agent_name'))
    else if (frame.line('type') === 'chat_message') {
      const message = readSupportMessage(frame.record('message'), 'ws')
      // The user's own messages are left out, since they are on the screen from sending, perhaps
      // still under a local id.
      if (message.role !== 'user') add(message)
    }
    // Whatever is still loading may be older.
    if (loading) void load()
  }

  // Waits for ready, so that the initial values aren't passed on as if they were the state of a
  // real conversation.
  watch(
    () => [chat.view, chat.id, chat.status],
    () => chat.view === 'ready' && currentToken.value && noteTalk(chat.id, chat.status),
  )

  const page = usePage()
  page.onShow(() => void load())
  // Watches whether there is a token and not which one, so renewing it neither resets the chat nor
  // subscribes again.
  watch(
    () => currentToken.value !== '',
    (isSignedIn, before, onCleanup) => {
      // Undefined on the immediate first run, which just subscribes; the first load comes from
      // onShow. Later runs mean a login or logout, and the former user's messages must go.
      if (before !== undefined) {
        Object.assign(chat, { id: null, status: 'ai_handling', agentName: '', messages: [], view: 'loading' })
        void load()
      }
      if (!isSignedIn) return
      const release = getAppSocket().subscribeChannel('notify', handleNotifyEvent)
      // Loads what there was no connection for, such as messages that came in the meantime.
      const stopFollowing = getAppSocket().onCommand('status', ({ data }) => {
        const isMissing = chat.view === 'failed' || isLive()
        if (isPlainObject(data) && data.state === 'open' && isMissing) void load()
      })
      // Runs before the watcher's next run and when the component is unmounted, so no listener
      // outlives its login.
      onCleanup(() => {
        release()
        stopFollowing()
      })
    },
    { immediate: true },
  )

  return { chat, load, loaded, show, add, notice, follow, enterHumanMode }
}

/**
 * Callers that need another role override it after spreading, as notices and pending answers do.
 */
export const own = (content: string): SupportMessage => ({
  id: makeLocalId('user'),
  role: 'user',
  content,
  senderName: '',
})
