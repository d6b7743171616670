import { watch } from 'vue'
import { currentSession } from '@/api/session'
import { localeVersion } from '@/locale'
import { steadyNow } from '@/platform/steadyClock'
import { soon } from '@/platform/system'
import { askPatiently } from './patiently'

const FRESH = 60_000

/**
 * For lists in panes side by side. While one shows, the first pages of the others are loaded, so that their cards show
 * at once. Call this once, with the question for each pane's first page, and what else to load then.
 */
export function askedAhead<Question extends object, Reply>(
  ask: (question: Question) => Promise<Reply>,
  firstPages: Record<string, NoInfer<Question>>,
  askForMore?: () => Promise<unknown>,
) {
  const answers = new Map<string, { answer: Promise<Reply>; until: number }>()
  let areOthersAsked = false

  const forget = () => answers.clear()
  watch(localeVersion, forget, { flush: 'sync' })
  // A visitor's cards don't say what a user runs who then signs in.
  watch(
    currentSession,
    () => {
      forget()
      areOthersAsked = false
    },
    { flush: 'sync' },
  )

  function askForOthers(shown: string) {
    if (areOthersAsked) return
    areOthersAsked = true
    for (const [pane, question] of Object.entries(firstPages)) {
      if (pane === shown) continue
      const answer = ask(question)
      answers.set(nameOf(question), { answer, until: steadyNow() + FRESH })
      // The pane that takes it tells the user.
      answer.catch(() => {})
    }
    askForMore?.().catch(() => {})
  }

  /** Each answer serves once: a pane that asks again wants a new one. */
  function take(question: Question): Promise<Reply> | undefined {
    const asked = answers.get(nameOf(question))
    answers.delete(nameOf(question))
    return asked && asked.until > steadyNow() ? asked.answer : undefined
  }

  return {
    forget,
    async ask(pane: string, question: Question, isWanted: () => boolean): Promise<Reply> {
      const reply = await askPatiently(() => take(question) ?? ask(question), isWanted)
      soon(() => askForOthers(pane))
      return reply
    },
  }
}

/** The order of its members doesn't matter. */
const nameOf = (question: object) =>
  JSON.stringify(
    Object.entries(question)
      .filter(([, value]) => value)
      .sort(),
  )
