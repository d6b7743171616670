/*
 * Puts a question and a pending answer into the chat, then fills the answer from a stream of
 * events. The words pass through typeOut, which writes them into the answer bit by bit, and once
 * the stream is over the answer is completed, marked with a problem, or looked up in the stored
 * conversation. chat.isAnswering is the lock that keeps a second question out until then. Until
 * the service has reacted to a question, its text is also kept as unsent, so that it can return to
 * the input field.
 */
import { onScopeDispose, watch } from 'vue'
import { aiApi } from '@/api/ai'
import type { Id } from '@/api/client'
import { streamChat } from '@/api/chatStream'
import { fieldsOf, type Fields } from '@/api/fields'
import { hasValue, unwrapData } from '@/api/reply'
import { currentToken } from '@/api/session'
import { $tr } from '@/locale'
import { giveBack } from './draft'
import { saveMessageUiMemory } from './messageMemory'
import { newMessage, readConversation, type AssistantMessage } from './messages'
import { wantsStrategy } from './strategyWish'
import { typeOut } from './typeOut'
import { findArrived, forgetUnsent, keepUnsent, returnUnsent } from './unsent'
import type { Chat } from './useConversation'

interface Place {
  chat: Chat
  /** Gives the chat its id if a conversation is just being created for it. */
  takeCreated: () => Promise<void>
  /** Runs after the answer to such a question. */
  onStrategyWish: (answer: AssistantMessage) => void
}

/** Asks the assistant and shows the answer as it arrives. */
export function useQuestions({ chat, takeCreated, onStrategyWish }: Place) {
  // Belongs to the latest question. At first it only marks the screen as left; once there is a
  // stream, it also ends that and the typing.
  let stop: (() => void) | undefined
  onScopeDispose(() => stop?.())
  // After a reload, or a look at another conversation.
  watch(
    () => chat.messages,
    () => void returnUnsent(chat),
  )

  async function ask(text: string): Promise<void> {
    if (chat.isAnswering) return
    // Set before the first await, so that a second call made in the meantime turns back.
    chat.isAnswering = true
    chat.view = 'ready'
    chat.messages.push(newMessage('user', text), { ...newMessage('assistant', ''), pending: true })
    // Read back from the list so that these are Vue's reactive objects: later writes show on
    // screen, and the comparisons by identity further down hold.
    const [question, answer] = chat.messages.slice(-2) as [AssistantMessage, AssistantMessage]
    // The start event may replace question.id, but the unsent text was kept under this one.
    const { id: localId } = question
    let isLeft = false
    stop = () => (isLeft = true)
    keepUnsent(question, chat)
    if (!chat.id) {
      await takeCreated()
      if (isLeft) return
      // Kept once more because the chat may have received its id only now.
      keepUnsent(question, chat)
    }

    let end: Fields | undefined
    let markEnd: (() => void) | undefined
    // Resolves at the done event, so a connection that stays open afterwards doesn't hold up the
    // answer.
    const ended = new Promise<void>((resolve) => (markEnd = resolve))
    const typing = typeOut((shown) => (answer.content = shown))
    const fail = (problem: string) => {
      // If the connection fails after the last word, nothing is lost.
      if (end) return
      answer.problem = problem
      // After a problem the typing isn't awaited, so the words that have come must appear at once.
      typing.showAll()
    }
    const stream = streamChat(
      { message: text, conversation_id: chat.id },
      {
        onEvent(event) {
          const field = fieldsOf(event)
          // Any event but an error shows that the question has arrived, so it needn't be offered
          // again.
          if (event.event !== 'error') forgetUnsent(localId)
          if (event.event === 'delta') typing.add(field.text('content'))
          else if (event.event === 'done') {
            end = field
            markEnd?.()
          } else if (event.event === 'start') {
            if (hasValue(event.conversation_id)) chat.id = event.conversation_id as Id
            question.id = serverId(field, 'user_message_id') || question.id
          } else if (event.event === 'error') {
            fail(field.line('msg') || $tr('index_assistant_pages_text66'))
            stream.abort()
          }
        },
        // Nothing to do here: an end without a done event is recognised later by end being unset.
        onFinish() {},
        onError: fail,
      },
    )
    stop = () => {
      isLeft = true
      stream.abort()
      typing.stop()
    }

    await Promise.race([stream.finished, ended])
    if (!answer.problem) await typing.finish()
    if (isLeft) return
    // The login ran out before any word came. Both messages go and the text returns to the field.
    // The unsent copy is dropped in the same step, before Vue runs the watcher on chat.messages,
    // or the text could come back twice.
    if (answer.problem && !answer.content && !currentToken.value) {
      chat.messages = chat.messages.filter((it) => it !== question && it !== answer)
      forgetUnsent(localId)
      giveBack(text)
      chat.isAnswering = false
      return
    }
    if (end) readEnd(answer, end)
    if (!answer.problem && !answer.content.trim()) await findWords(question, answer, end)
    else if (!answer.problem && !end) answer.problem = $tr('assistant_answer_broke_off')
    if (isLeft) return
    answer.pending = false
    const isWish = !answer.problem && wantsStrategy(text)
    if (isWish) answer.showStrategyRecommend = true
    saveMessageUiMemory(chat.id, chat.messages)
    chat.isAnswering = false
    if (isWish) onStrategyWish(answer)
  }

  async function findWords(
    question: AssistantMessage,
    answer: AssistantMessage,
    end?: Fields,
  ): Promise<void> {
    if (end?.flag('refused')) answer.content = $tr('index_assistant_pages_text65')
    else if (!(await takeKept(question, answer))) answer.problem = $tr('index_assistant_pages_text64')
  }

  /** The service may have stored more of the answer than arrived here. Only an answer to this question counts. */
  async function takeKept(question: AssistantMessage, answer: AssistantMessage): Promise<boolean> {
    // A failed request counts as no reply, so the caller reports a missing answer instead of
    // throwing.
    const reply = chat.id && (await aiApi.getConversationDetail(chat.id).catch(() => null))
    const messages = readConversation(unwrapData(reply))?.messages ?? []
    const copy = messages.find(({ id }) => id === question.id) ?? findArrived(messages, question.id)
    const next = copy && messages[messages.indexOf(copy) + 1]
    // Only a longer text is taken: 'new' replaces an empty answer, but a stored text of the same
    // length as the one shown does not.
    if (next?.role !== 'assistant' || next.content.trim().length <= answer.content.length) return false
    // This has to come before the id is overwritten, since the unsent text is looked up by the old
    // one.
    forgetUnsent(question.id)
    question.id = copy!.id
    Object.assign(answer, { id: next.id, content: next.content, problem: undefined })
    return true
  }

  /** Asks again for an answer that is missing or incomplete. */
  async function askAgain(answer: AssistantMessage): Promise<void> {
    // For an answer at index 0, or one no longer in the list, this reads index -1 or -2 and gives
    // undefined, so the guard below returns.
    const question = chat.messages[chat.messages.indexOf(answer) - 1]
    if (chat.isAnswering || question?.role !== 'user') return
    chat.isAnswering = true
    const isKept = await takeKept(question, answer)
    // The lock must be released before ask, which would otherwise return without doing anything.
    chat.isAnswering = false
    if (isKept) return
    forgetUnsent(question.id)
    // Only the last pair is replaced. An older one stays, and its question is asked again at the
    // end.
    if (answer === chat.messages.at(-1)) chat.messages.splice(-2)
    await ask(question.content)
  }

  return { ask, askAgain }
}

function readEnd(answer: AssistantMessage, end: Fields): void {
  answer.id = serverId(end, 'assistant_message_id') || answer.id
  const prompts = end.list('followup_prompts').filter((it) => typeof it === 'string' && it.trim() !== '')
  if (prompts.length) answer.followupPrompts = prompts as string[]
  if (end.value('show_strategy_recommend') === true) answer.showStrategyRecommend = true
}

/**
 * An id of '0' counts as none, so callers fall back to the id the message already has.
 */
function serverId(field: Fields, name: string): string {
  const id = field.id(name)
  return id === '0' ? '' : id
}
