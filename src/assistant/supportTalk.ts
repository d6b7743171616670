import { shallowRef } from 'vue'
import type { Id } from '@/api/client'
import { fieldsOf } from '@/api/fields'
import { $tr } from '@/locale'
import { storage } from '@/platform/storage'
import { belongsToUser, storeForUser } from '@/session/userState'

/** Who answers the user's questions to support. */
export type SupportStatus = 'ai_handling' | 'waiting_for_agent' | 'agent_handling' | 'resolved' | 'closed'

const STATUSES: SupportStatus[] = ['waiting_for_agent', 'agent_handling', 'resolved', 'closed']

export const normalizeSupportStatus = (value: unknown): SupportStatus =>
  STATUSES.find((status) => status === String(value ?? '').toLowerCase()) ?? 'ai_handling'

export const isHumanMode = (status: SupportStatus) =>
  status === 'waiting_for_agent' || status === 'agent_handling'

/** What a person of the support does, by name if the service gives one. */
export const agentText = (deed: 'helps' | 'joined', name: string): string =>
  name
    ? $tr(`mine_customer_service_pages_text${deed === 'helps' ? 31 : 26}`, { name })
    : $tr(`support_agent_${deed}`)

interface PersonalTalk {
  id: string
  /** Nobody has joined yet. */
  isWaiting: boolean
}

const KEY = 'support-talk'
const talk = shallowRef(readTalk())
belongsToUser(() => (talk.value = null))

function readTalk(): PersonalTalk | null {
  const field = fieldsOf(storage.get(KEY))
  const id = field.id('id')
  return id ? { id, isWaiting: field.value('isWaiting') === true } : null
}

/** The talk with support that a person answers, or will. The app follows it on every page, even after a reload. */
export const personalTalk = () => talk.value

export function noteTalk(id: Id | null, status: SupportStatus): void {
  const now =
    id !== null && isHumanMode(status) ? { id: String(id), isWaiting: status === 'waiting_for_agent' } : null
  if (now?.id === talk.value?.id && now?.isWaiting === talk.value?.isWaiting) return
  talk.value = now
  if (now) storeForUser(KEY, now)
  else storage.remove(KEY)
}
