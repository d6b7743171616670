import { watch } from 'vue'
import { currentSession } from '@/api/session'
import { localeVersion } from '@/locale'

const FRESH = 60_000

/** Answers that a pane will need when it first shows, by their question. */
const answers = new Map<string, { answer: Promise<unknown>; until: number }>()
export const forgetAskedAhead = () => answers.clear()
// A visitor's cards don't say what the user runs who then signs in.
watch([currentSession, localeVersion], forgetAskedAhead, { flush: 'sync' })

export function askAhead(question: string, ask: () => Promise<unknown>): void {
  const answer = ask()
  answers.set(question, { answer, until: Date.now() + FRESH })
  // Told to whoever takes it.
  answer.catch(() => {})
}

/** Each answer serves once: who asks again wants a new one. */
export function takeAskedAhead(question: string): Promise<unknown> | undefined {
  const asked = answers.get(question)
  answers.delete(question)
  return asked && asked.until > Date.now() ? asked.answer : undefined
}
