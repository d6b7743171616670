import { formDraft } from '@/session/formDraft'
import { storeForUser } from '@/session/userState'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import { isHumanMode } from '@/assistant/supportTalk'
import { type SupportConversation, type SupportMessage } from './support'
import { supportPlainText } from './supportText'

/** The text that the user is still writing. */
export const { typed } = formDraft('/pages/mine/customer-service', () => ({ text: '' }), '')

const KEY = 'support-unsent'

/** Something that the user has written and the service hasn't confirmed. It waits here, even through a reload. */
export interface Unsent {
  id: string
  content: string
  /** How often the user had written the same before; null if nobody knew. */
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

/** The user's messages with this text. */
export function findSame(messages: SupportMessage[], content: string): SupportMessage[] {
  const text = supportPlainText(content)
  return messages.filter((it) => it.role === 'user' && supportPlainText(it.content) === text)
}

/**
 * What the service has of a message whose confirmation was lost, and what followed. If the AI hasn't answered it, it
 * still has to be sent.
 */
export function findArrived({ messages, status }: SupportConversation, { content, before }: Unsent) {
  const copy = before === null ? undefined : findSame(messages, content)[before]
  const answer = copy && messages.slice(messages.indexOf(copy)).find(({ role }) => role !== 'user')
  return { copy, answer, isDone: copy !== undefined && (isHumanMode(status) || answer !== undefined) }
}
