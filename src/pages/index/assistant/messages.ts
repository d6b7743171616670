import type { Id } from '@/api/client'
import { fieldsOf } from '@/api/fields'
import { hasValue, isPlainObject } from '@/api/reply'
import { makeLocalId } from '@/assistant/chat/localId'
import type { AiRecommendedStrategy } from '@/strategy/ai/aiCache'

/** One bubble of a conversation. */
export interface AssistantMessage {
  /** The service's id once it is known. */
  id: string
  role: 'user' | 'assistant'
  /** Markdown, in what the assistant says. */
  content: string
  /** The answer is still arriving. */
  pending: boolean
  /** Why the answer has no end; empty when nobody knows. It can be asked for again. */
  problem?: string
  followupPrompts?: string[]
  showStrategyRecommend?: boolean
  recommendedStrategies?: AiRecommendedStrategy[]
}

export interface Conversation {
  /** As the service gives it: some of its calls take only that. */
  id: Id
  messages: AssistantMessage[]
}

export function newMessage(role: AssistantMessage['role'], content: string, prefix: string = role) {
  const message: AssistantMessage = { id: makeLocalId(prefix), role, content, pending: false }
  return message
}

/** The last question may have lost its answer, such as by a reload in the middle of it. */
export function withLostAnswer(messages: AssistantMessage[]): AssistantMessage[] {
  const isLost = messages.at(-1)?.role === 'user'
  return isLost ? [...messages, { ...newMessage('assistant', ''), problem: '' }] : messages
}

/** Whether the service knows the message, so that it can be deleted. */
export const isSelectableMessage = ({ id, pending }: AssistantMessage) => !pending && Number(id) > 0

/** Null where the service says that there is none. */
export function readConversation(reply: unknown): Conversation | null {
  if (!isPlainObject(reply) || !hasValue(reply.id)) return null
  const field = fieldsOf(reply)
  return { id: reply.id as Id, messages: field.list('messages', 'message_list').map(readMessage) }
}

function readMessage(row: unknown, index: number): AssistantMessage {
  const field = fieldsOf(row)
  const role = /user/i.test(field.line('role')) ? 'user' : 'assistant'
  const message = newMessage(role, field.text('content'), `history-${index}`)
  return { ...message, id: field.id('id') || message.id }
}
