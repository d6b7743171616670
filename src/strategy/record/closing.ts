import { shallowReactive } from 'vue'
import { currentSession } from '@/api/session'
import { belongsToUser } from '@/session/userState'

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

const TRIES = 24
const PAUSE_MS = 2500

/** What the service has agreed to close, while the exchange hasn't done it yet. */
const closing = shallowReactive(new Set<string>())
belongsToUser(() => closing.clear())

/** By the strategy's id, or its key among those of both exchanges. */
export const isClosing = (key: string): boolean => closing.has(key)

/**
 * Asks what has become of a closing until there is an answer, for a minute at most. In the meantime, users can do
 * everything else. `tell` gets undefined if nobody knows by then, and isn't called for another user.
 */
export async function untilClosed<Result>(
  key: string,
  look: () => Promise<Result | undefined>,
  tell: (result: Result | undefined) => unknown,
): Promise<void> {
  const session = currentSession()
  const isLeft = () => session !== currentSession() || !closing.has(key)
  let result: Result | undefined
  closing.add(key)
  for (let tries = 0; tries < TRIES && result === undefined; tries++) {
    await wait(PAUSE_MS)
    if (isLeft()) break
    result = await look().catch(() => undefined)
  }
  const isWanted = !isLeft()
  closing.delete(key)
  if (isWanted) tell(result)
}
