import { shallowReadonly, shallowRef, watch } from 'vue'
import { currentSession } from '@/api/session'
import { localeVersion } from '@/locale'
import { belongsToUser } from './userState'

/**
 * An answer of the service that several screens need: asked for once, and fresh for so many ms. It goes with its
 * user. To be called once, by the module that holds it.
 */
export function sharedAnswer<Answer>(ask: () => Promise<Answer>, { fresh }: { fresh: number }) {
  /** For screens: the last one known, fresh or not; null while there is none. */
  const answer = shallowRef<Answer | null>(null)
  let freshUntil = -Infinity
  let call: Promise<Answer> | null = null

  /** Whoever asks during a call waits for it, also with `force`, which passes over a fresh answer. */
  function get({ force = false } = {}): Promise<Answer> {
    if (!force && Date.now() < freshUntil) return Promise.resolve(answer.value as Answer)
    return (call ??= request())
  }

  /** A failed call reaches whoever waits for it, and the answer of before stays. */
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

  /** For an answer learned in another way. A call that is under way knows less. */
  function keep(known: Answer, freshFor = fresh): void {
    answer.value = known
    freshUntil = Date.now() + freshFor
    call = null
  }

  /** The answer is known to have changed: the next `get` asks anew. */
  function expire(): void {
    freshUntil = -Infinity
    call = null
  }

  function forget(): void {
    expire()
    answer.value = null
  }

  belongsToUser(forget)
  watch([currentSession, localeVersion], expire, { flush: 'sync' })

  return { answer: shallowReadonly(answer), get, keep, expire, forget }
}
