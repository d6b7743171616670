import type { Id } from '@/api/client'
import { formDraft } from '@/session/formDraft'

/** A question that the service hasn't confirmed. */
export interface Unsent {
  /** Of its message on screen. */
  id: string
  content: string
  conversation: Id | null
  /** How often the same had been asked there before. */
  before: number
}

/** The text stays until it has been sent, and a question until it has arrived. */
export const { typed } = formDraft('/pages/index/assistant', () => ({ text: '', unsent: [] as Unsent[] }), '')

/** Returns a question to the field, before what has been typed since. */
export const giveBack = (question: string) => (typed.text = [question, typed.text].filter(Boolean).join('\n'))
