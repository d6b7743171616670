import { BusinessError } from '@/api/failure'
import { sendOrFind } from '@/api/lostAnswer'
import { storage } from '@/platform/storage'
import { storeForUser } from './userState'

interface Attempt<Result, Known> {
  /** What is tried: anything else is a try of its own. */
  what: string
  /** What there is before it, so that what has come of it can be told apart. Rejects where the service doesn't say. */
  look: () => Promise<Known>
  send: (known: Known) => Promise<Result>
  /** What has come of it since; null when nothing has. */
  find: (known: Known) => Promise<Result | null>
  /** For what a try before has left, when this one asks for more than that. */
  adopt?: (result: Result) => Promise<unknown>
  /** After so many ms, the same is a new try. */
  lasts?: number
}

interface OpenAttempt<Known> {
  what: string
  known: Known
  at: number
}

/**
 * Sends what must not be done twice, whatever happens in between: as long as nobody knows what has come of a try, the
 * next one asks before it sends anything, also after a reload.
 */
export async function sendRemembered<Result, Known>(
  key: string,
  { what, look, send, find, adopt, lasts = Infinity }: Attempt<Result, Known>,
): Promise<Result> {
  const open = storage.get(key) as OpenAttempt<Known> | undefined
  const before = open?.what === what && Date.now() - open.at < lasts ? open : null
  const known = before ? before.known : await look()
  const found = before && (await find(known))
  if (found !== null) await adopt?.(found)
  if (!before) storeForUser(key, { what, known, at: Date.now() } satisfies OpenAttempt<Known>)
  try {
    const result =
      found ??
      (await sendOrFind(
        () => send(known),
        () => find(known),
      ))
    storage.remove(key)
    return result
  } catch (error) {
    if (error instanceof BusinessError) storage.remove(key)
    throw error
  }
}
