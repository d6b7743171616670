import { effectScope, shallowReadonly, shallowRef, watch } from 'vue'
import { currentSession } from '@/api/session'
import { localeVersion } from '@/locale'
import { steadyNow } from '@/platform/steadyClock'
import { belongsToUser } from './userState'

interface SharedAnswerOptions {
  /** In ms. */
  fresh: number
  /** When this changes, the answer is no longer fresh. */
  outdatedBy?: () => unknown
}

/**
 * An answer of the service that several screens need. It is asked for once, stays fresh for a while, and goes
 * when its user does. Call this once, in the module that holds the answer.
 */
export function sharedAnswer<Answer>(
  ask: () => Promise<Answer>,
  { fresh, outdatedBy = () => null }: SharedAnswerOptions,
) {
  /** For screens: the last known answer, fresh or not; null if there is none. */
  const answer = shallowRef<Answer | null>(null)
  let freshUntil = -Infinity
  let call: Promise<Answer> | null = null

  /** During a call, everybody who asks waits for the same answer, even with `force`, which skips a fresh one. */
  function get({ force = false } = {}): Promise<Answer> {
    if (!force && steadyNow() < freshUntil) return Promise.resolve(answer.value as Answer)
    return (call ??= request())
  }

  /** If the call fails, everybody who waits for it is told, and the previous answer stays. */
  function request(): Promise<Answer> {
    const mine = ask()
    mine.then(
      (reply) => {
        if (call === mine) keep(reply)
      },
      () => {
        if (call === mine) call = null
      },
    )
    return mine
  }

  /** For an answer that was learned in another way. A call that is still on its way knows less. */
  function keep(known: Answer, freshFor = fresh): void {
    answer.value = known
    freshUntil = steadyNow() + freshFor
    call = null
  }

  /** Call it when the answer is known to have changed: the next `get` asks again. */
  function expire(): void {
    freshUntil = -Infinity
    call = null
  }

  function forget(): void {
    expire()
    answer.value = null
  }

  belongsToUser(forget)
  watch([currentSession, localeVersion, outdatedBy], expire, { flush: 'sync' })

  return { answer: shallowReadonly(answer), get, keep, expire, forget }
}

/** One answer for each of many things, by their ids. */
export function sharedAnswers<Answer>(ask: (id: string) => Promise<Answer>, options: SharedAnswerOptions) {
  const answers = new Map<string, ReturnType<typeof sharedAnswer<Answer>>>()
  // An answer outlives the component that asks first.
  const scope = effectScope(true)
  return (id: string) => {
    const known = answers.get(id) ?? scope.run(() => sharedAnswer(() => ask(id), options))!
    answers.set(id, known)
    return known
  }
}
