/*
 * Reads the replies of the AI service and of the agents' service into one shape, so that the chat
 * can treat both alike. A conversation is first looked up on the AI's side and then read again
 * from the agents' side if a person is involved or the matter is resolved; both readings end in
 * readConversation. A question to the AI goes out with askAiSupport, which takes the answer and
 * the suggested questions from the same reply. No state is kept here.
 */
import { aiApi } from '@/api/ai'
import type { Id } from '@/api/client'
import { customerServiceApi } from '@/api/customerService'
import { fieldsOf } from '@/api/fields'
import { findList, hasValue, isPlainObject, unwrapData } from '@/api/reply'
import { makeLocalId } from '@/assistant/chat/localId'
import { isHumanMode, normalizeSupportStatus, type SupportStatus } from '@/assistant/supportTalk'
import { supportPlainText } from './supportText'

export interface SupportFaq {
  id: string
  category: string
  question: string
  answer: string
}

export type SupportRole = 'user' | 'assistant' | 'agent' | 'system'

export interface SupportMessage {
  /** The service's id once it is known. */
  id: string
  /** The user, the AI, an agent, or a notice. */
  role: SupportRole
  content: string
  senderName: string
  /** An AI answer that is on its way. */
  pending?: boolean
  /** Questions that the AI suggests next. */
  suggestedFaqs?: SupportFaq[]
  /** It hasn't arrived, but can be sent again. */
  isUnsent?: boolean
}

export interface SupportConversation {
  id: Id
  status: SupportStatus
  agentName: string
  messages: SupportMessage[]
}

/**
 * Case is ignored, and a role that isn't recognised counts as the AI's: "Agent" gives agent,
 * "app_user" gives user, and null gives assistant.
 */
export function normalizeSupportRole(value: unknown): SupportRole {
  const role = String(value ?? '').toLowerCase()
  if (role === 'agent' || role === 'system') return role
  return role.includes('user') ? 'user' : 'assistant'
}

export function readSupportMessage(row: unknown, prefix: string): SupportMessage {
  const field = fieldsOf(row)
  return {
    id: field.id('id') || makeLocalId(prefix),
    role: normalizeSupportRole(field.value('role')),
    content: supportPlainText(field.value('content')),
    senderName: field.line('sender_name'),
  }
}

/**
 * Undefined means that no list was found in the reply, while an empty array means that no entry
 * had both a question and an answer.
 */
export async function fetchSupportFaqs(): Promise<SupportFaq[] | undefined> {
  return findList(await aiApi.getCustomerServiceFaqs())
    ?.map(readFaq)
    .filter(({ question, answer }) => question && answer)
}

/**
 * Incomplete entries are kept here, because the callers differ in what they need: the list
 * requires an answer too, a suggestion just a question.
 */
function readFaq(row: unknown): SupportFaq {
  const field = fieldsOf(row)
  const question = field.line('question', 'title')
  return {
    id: field.id('id', 'faq_id') || question,
    category: field.line('category', 'group_name'),
    question,
    answer: supportPlainText(field.text('answer', 'content', 'body')),
  }
}

const HANDED_OVER = /用户请求转人工客服|已转人工客服/

/** Null if the user hasn't written yet. */
export async function fetchSupportConversation(): Promise<SupportConversation | null> {
  const reply = unwrapData(await aiApi.getLatestConversation({ scene: 'customer_service' }))
  if (!isPlainObject(reply) || !hasValue(reply.id)) return null
  const known = readConversation(reply.id as Id, reply)
  // The later mark wins. For user, handed over the indexes compared are 1 and -1, so an agent is
  // awaited; for handed over, assistant they are 0 and 1, so the AI has answered since. With
  // neither, -1 > -1 is false.
  const turns = known.messages.map(({ role, content }) => (HANDED_OVER.test(content) ? 'handed over' : role))
  const isAskedFor = turns.lastIndexOf('handed over') > turns.lastIndexOf('assistant')
  // The AI's side of the conversation doesn't always know that the user has asked for an agent.
  if (known.status === 'ai_handling' && isAskedFor) known.status = 'waiting_for_agent'
  const isLive = isHumanMode(known.status) || known.status === 'resolved'
  // If the agents' side can't be read, the AI's record is used with the corrected status instead
  // of failing.
  return isLive ? fetchLiveConversation(known.id).catch(() => known) : known
}

/** The conversation as the agents see it. */
export async function fetchLiveConversation(id: Id): Promise<SupportConversation> {
  const reply = unwrapData(await customerServiceApi.getMessages(id))
  // Throwing lets the caller above fall back to the AI's record, and lets a reload keep what is on
  // the screen.
  if (!isPlainObject(reply)) throw new Error('no conversation')
  return readConversation(id, reply)
}

function readConversation(id: Id, reply: object): SupportConversation {
  const field = fieldsOf(reply)
  return {
    id,
    status: normalizeSupportStatus(field.value('status')),
    agentName: field.line('agent_name'),
    messages: field.list('messages', 'message_list').map((row) => readSupportMessage(row, 'history')),
  }
}

export interface AiAnswer {
  conversationId: Id | null
  questionId: string
  answer: SupportMessage
}

export async function askAiSupport(message: string, conversationId: Id | null): Promise<AiAnswer> {
  const reply = await aiApi.sendCustomerServiceMessage({
    message,
    conversation_id: conversationId ?? undefined,
  })
  const field = fieldsOf(unwrapData(reply))
  const suggested = field.list('suggested_faqs').map(readFaq)
  // The role is set after the spread, so the answer counts as the AI's whatever role its row
  // names.
  return {
    conversationId: (field.value('conversation_id') as Id | undefined) ?? conversationId,
    questionId: fieldsOf(field.record('user_message')).id('id'),
    answer: {
      ...readSupportMessage({ ...field.record('assistant_message'), role: 'assistant' }, 'assistant'),
      suggestedFaqs: suggested.filter(({ question }) => question).slice(0, 3),
    },
  }
}
