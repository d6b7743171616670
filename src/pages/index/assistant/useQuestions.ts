import { onScopeDispose } from 'vue'
import { aiApi } from '@/api/ai'
import type { Id } from '@/api/client'
import { streamChat } from '@/api/chatStream'
import { fieldsOf, type Fields } from '@/api/fields'
import { hasValue, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { saveMessageUiMemory } from './messageMemory'
import { newMessage, readConversation, type AssistantMessage } from './messages'
import { typeOut } from './typeOut'
import type { Chat } from './useConversation'

/** Who asks like this wants a strategy, and not only words. */
const GENERATION_INTENT_PATTERN = /帮我生成|生成策略|帮我创建策略|自动生成|生成一个策略/

/** Asks the assistant and writes its answer as it comes. `onStrategyWish` follows an answer to such a question. */
export function useQuestions(chat: Chat, onStrategyWish: (answer: AssistantMessage) => void) {
  let stop: (() => void) | undefined
  onScopeDispose(() => stop?.())

  async function ask(text: string): Promise<void> {
    if (chat.isAnswering) return
    chat.isAnswering = true
    chat.view = 'ready'
    chat.messages.push(newMessage('user', text), { ...newMessage('assistant', ''), pending: true })
    const [question, answer] = chat.messages.slice(-2) as [AssistantMessage, AssistantMessage]

    let end: Fields | undefined
    const typing = typeOut((shown) => (answer.content = shown))
    const fail = (problem: string) => {
      answer.problem = problem
      typing.showAll()
    }
    const stream = streamChat(
      { message: text, conversation_id: chat.id },
      {
        onEvent(event) {
          const field = fieldsOf(event)
          if (event.event === 'delta') typing.add(field.text('content'))
          else if (event.event === 'done') end = field
          else if (event.event === 'start') {
            if (hasValue(event.conversation_id)) chat.id = event.conversation_id as Id
            question.id = serverId(field, 'user_message_id') || question.id
          } else if (event.event === 'error') {
            fail(field.line('msg') || $tr('index_assistant_pages_text66'))
            stream.abort()
          }
        },
        onFinish() {},
        onError: fail,
      },
    )
    let isLeft = false
    stop = () => {
      isLeft = true
      stream.abort()
      typing.stop()
    }

    await stream.finished
    if (!answer.problem) await typing.finish()
    if (isLeft) return
    if (end) readEnd(answer, end)
    if (!answer.problem && !answer.content.trim()) await findWords(question, answer, end)
    else if (!answer.problem && !end) answer.problem = $tr('assistant_answer_broke_off')
    answer.pending = false
    const wantsStrategy = !answer.problem && GENERATION_INTENT_PATTERN.test(text)
    if (wantsStrategy) answer.showStrategyRecommend = true
    saveMessageUiMemory(chat.id, chat.messages)
    chat.isAnswering = false
    if (wantsStrategy) onStrategyWish(answer)
  }

  /** The service may have an answer that didn't come through; only one to this question counts. */
  async function findWords(
    question: AssistantMessage,
    answer: AssistantMessage,
    end?: Fields,
  ): Promise<void> {
    if (end?.flag('refused')) {
      answer.content = $tr('index_assistant_pages_text65')
      return
    }
    const reply = chat.id && (await aiApi.getConversationDetail(chat.id).catch(() => null))
    const messages = readConversation(unwrapData(reply))?.messages ?? []
    const askedAt = messages.findIndex(({ id }) => id === question.id)
    const later = askedAt < 0 ? [] : messages.slice(askedAt + 1)
    const found = later.find(({ role, content }) => role === 'assistant' && content.trim())
    if (found) Object.assign(answer, { id: found.id, content: found.content })
    else answer.problem = $tr('index_assistant_pages_text64')
  }

  /** Asks once more what has got no answer, or half of one. */
  async function askAgain(answer: AssistantMessage): Promise<void> {
    const at = chat.messages.indexOf(answer)
    const question = chat.messages[at - 1]
    if (chat.isAnswering || question?.role !== 'user') return
    if (at === chat.messages.length - 1) chat.messages.splice(at - 1, 2)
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

function serverId(field: Fields, name: string): string {
  const id = field.id(name)
  return id === '0' ? '' : id
}
