/*
 * Sends the user's messages and sees to it that one whose reply got lost is looked up before it
 * counts as failed. A message goes on the screen first, then into storage, then to the agents or
 * the AI depending on the status, and leaves storage once it is confirmed. Requests go through
 * sendOrFind, which gets one function that sends and one that looks for the result in the service.
 * The flag isSending admits one message at a time and also holds back reloads in the shared
 * conversation state.
 */
import { requireLogin } from '@/account/gates'
import type { Id } from '@/api/client'
import { customerServiceApi } from '@/api/customerService'
import { CallError, failureSays, showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { sendOrFind } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { currentToken } from '@/api/session'
import { $tr } from '@/locale'
import { toast } from '@/platform/dialogs'
import { useIsLeft } from '@/ui/useLatest'
import { isHumanMode, normalizeSupportStatus } from '@/assistant/supportTalk'
import {
  askAiSupport,
  fetchLiveConversation,
  fetchSupportConversation,
  type AiAnswer,
  type SupportFaq,
  type SupportMessage,
} from './support'
import { findArrived, findSame, forgetUnsent, keepUnsent, readUnsent, type Unsent } from './unsent'
import { own, useSupportConversation } from './useSupportConversation'

/** The chat with support: the AI answers until a person takes over. */
export function useSupportChat() {
  const isLeft = useIsLeft()
  const { chat, load, loaded, show, add, notice, follow, enterHumanMode } = useSupportConversation()

  async function send(text: string): Promise<void> {
    if (!text || chat.isSending || !signedIn()) return
    await deliver(add(own(text)))
  }

  /** Visitors, who may be unable to sign in, get the answer that came with the list. */
  async function askListed({ question, answer }: SupportFaq): Promise<void> {
    if (currentToken.value) return send(question)
    add(own(question))
    add({ ...own(answer), role: 'assistant' })
  }

  /** Sends a message again, unless it has arrived after all. */
  async function sendAgain(message: SupportMessage): Promise<void> {
    if (chat.isSending || !signedIn()) return
    chat.isSending = true
    const kept = readUnsent().find(({ id }) => id === message.id)
    const found = kept && (await fetchSupportConversation().catch(() => null))
    chat.isSending = false
    if (found && findArrived(found, kept).isDone) return show(found)
    // The old entry has to go first, because add returns a known message with the same id instead
    // of adding one. The message moves to the end. It is compared by identity, so callers must
    // pass the object from chat.messages.
    chat.messages = chat.messages.filter((it) => it !== message)
    await deliver(add({ ...message, isUnsent: false }))
  }

  async function deliver(message: SupportMessage): Promise<void> {
    // Copied now, because a successful send replaces message.id with the service's id, while
    // storage knows the message by its local one.
    const { id, content } = message
    chat.isSending = true
    // Stored before waiting, because a load that ends meanwhile rebuilds the list from the service
    // and from storage, and would otherwise drop this message.
    keepUnsent({ id, content, before: null })
    try {
      // Only then is it known who is answering, and what was said before.
      await loaded()
      // The message stays in storage, so the next chat shows it as unsent.
      if (isLeft()) return
      // The message itself and other unsent ones don't count, as the service may not have them. If
      // the user has written "Hi" once before, the result is 1, and findArrived later looks for
      // the copy at index 1.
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
      // The end of sending also sets off the reload that was skipped in the meantime.
      chat.isSending = false
    }
  }

  async function askAi(message: SupportMessage, kept: Unsent): Promise<void> {
    // A new question after a resolved conversation goes back to the AI, so the former agent's name
    // is cleared.
    if (chat.status !== 'ai_handling') Object.assign(chat, { status: 'ai_handling', agentName: '' })
    const waiting = add({ ...own(''), role: 'assistant', pending: true })
    try {
      const { conversationId, questionId, answer } = await sendOrFind(
        () => askAiSupport(message.content, chat.id),
        () => findAiAnswer(kept),
      )
      chat.id = conversationId
      message.id = questionId || message.id
      // An answer without text gets a standard sentence, so that the bubble isn't empty once it
      // stops pending.
      const content = answer.content || $tr('mine_customer_service_pages_text15')
      Object.assign(waiting, answer, { content, pending: false })
    } catch (error) {
      chat.messages = chat.messages.filter((it) => it.id !== waiting.id)
      // If a person has taken over, the same message goes to the agents instead. Any other error,
      // or a missing conversation, is left to deliver, which marks the message as unsent.
      if (!isHumanTransferError(error) || !chat.id) throw error
      await tellAgent(message, kept)
      enterHumanMode('agent_handling')
    }
  }

  async function tellAgent(message: SupportMessage, kept: Unsent): Promise<void> {
    const { id } = chat
    if (!id) throw new CallError($tr('mine_customer_service_pages_text35'))
    // Taking over the service's id lets add recognise the message if it comes again. The local id
    // stays if the reply has none.
    message.id = await sendOrFind(
      async () => {
        const reply = await customerServiceApi.sendMessage({ conversation_id: id, content: message.content })
        return fieldsOf(unwrapData(reply)).id('id') || message.id
      },
      async () => findArrived(await fetchLiveConversation(id), kept).copy?.id ?? null,
    )
  }

  // True means that a person is or will be in charge, even if that was so before the request.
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
      // Read again after follow, which gives no notice of its own for waiting. If an agent is
      // already there, this one is left out.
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

  return { chat, load, send, askListed, sendAgain, requestHumanAgent }
}

const transfer = (id: Id) =>
  sendOrFind(
    async () => {
      const reply = fieldsOf(unwrapData(await customerServiceApi.transfer({ conversation_id: id })))
      return { status: normalizeSupportStatus(reply.value('status')), agentName: reply.line('agent_name') }
    },
    async () => {
      const found = await fetchLiveConversation(id)
      // If the reply was lost, a conversation in human mode shows that the request got through.
      return isHumanMode(found.status) ? found : null
    },
  )

/**
 * Null unless both the question and something that followed it are found, because a question
 * without an answer isn't settled for the AI.
 */
async function findAiAnswer(kept: Unsent): Promise<AiAnswer | null> {
  const found = await fetchSupportConversation()
  const { copy, answer } = found ? findArrived(found, kept) : {}
  return found && copy && answer ? { conversationId: found.id, questionId: copy.id, answer } : null
}

const signedIn = () => currentToken.value !== '' || requireLogin()

/** Once a person has taken over, the service doesn't let the AI answer. */
const isHumanTransferError = (error: unknown) => failureSays(error, /已转人工客服|请使用聊天接口/)
