import { formDraft } from '@/session/formDraft'
import { storeForUser } from '@/session/userState'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import { isHumanMode, type SupportConversation, type SupportMessage } from './support'
import { supportPlainText } from './supportText'

/** What is still being written. */
export const { typed } = formDraft('/pages/mine/customer-service', () => ({ text: '' }), '')

const KEY = 'support-unsent'

/** What the user has written and the service has not confirmed: it waits here, through a reload too. */
export interface Unsent {
  id: string
  content: string
  /** How often he had written the same before; null when nobody knew. */
  before: number | null
}

export function readUnsent(): Unsent[] {
  const kept = storage.get(KEY)
  return Array.isArray(kept) ? kept.filter((it) => isPlainObject(it) && typeof it.content === 'string') : []
}

const write = (messages: Unsent[]) => storeForUser(KEY, messages)

export const keepUnsent = (message: Unsent) =>
  write([...readUnsent().filter(({ id }) => id !== message.id), message])

export const forgetUnsent = (id: string) => write(readUnsent().filter((it) => it.id !== id))

/** The user's messages that say this. */
export function findSame(messages: SupportMessage[], content: string): SupportMessage[] {
  const text = supportPlainText(content)
  return messages.filter((it) => it.role === 'user' && supportPlainText(it.content) === text)
}

/**
 * What the service has of a message whose confirmation got lost, and what followed it. Without an answer of the AI
 * it is still to be sent.
 */
export function findArrived({ messages, status }: SupportConversation, { content, before }: Unsent) {
  const copy = before === null ? undefined : findSame(messages, content)[before]
  const answer = copy && messages.slice(messages.indexOf(copy)).find(({ role }) => role !== 'user')
  return { copy, answer, isDone: copy !== undefined && (isHumanMode(status) || answer !== undefined) }
}
