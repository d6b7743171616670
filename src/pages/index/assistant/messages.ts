import type { Id } from '@/api/client'
import { fieldsOf } from '@/api/fields'
import { hasValue, isPlainObject } from '@/api/reply'
import { makeLocalId } from '@/assistant/chat/localId'
import type { AiRecommendedStrategy } from '@/strategy/ai/aiCache'

/** One bubble of a conversation. */
export interface AssistantMessage {
  /** The service's id, once it is known. */
  id: string
  role: 'user' | 'assistant'
  /** In the assistant's messages, this is Markdown. */
  content: string
  /** The answer is still arriving. */
  pending: boolean
  /** Why the answer is incomplete; empty if nobody knows. The user can ask for it again. */
  problem?: string
  followupPrompts?: string[]
  showStrategyRecommend?: boolean
  recommendedStrategies?: AiRecommendedStrategy[]
}

export interface Conversation {
  /** In the service's own type, because some of its calls accept only that. */
  id: Id
  messages: AssistantMessage[]
}

export function newMessage(role: AssistantMessage['role'], content: string, prefix: string = role) {
  const message: AssistantMessage = { id: makeLocalId(prefix), role, content, pending: false }
  return message
}

/** The last question may have lost its answer, for example through a reload. */
export function withLostAnswer(messages: AssistantMessage[]): AssistantMessage[] {
  const isLost = messages.at(-1)?.role === 'user'
  return isLost ? [...messages, { ...newMessage('assistant', ''), problem: '' }] : messages
}

/** Whether the service knows the message, so that it can be deleted. */
export const isSelectableMessage = ({ id, pending }: AssistantMessage) => !pending && Number(id) > 0

/** Null if the service says that there is none. */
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
