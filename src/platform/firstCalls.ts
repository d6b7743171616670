import type { ReplyTime } from './serviceTime'

/** A reply that has arrived in full. */
export interface Answer extends ReplyTime {
  status: number
  body: string
}

/** Null if there was no network. */
type Pending = Promise<Answer | null>

declare global {
  interface Window {
    /** The page puts this here: it has sent some calls before the app's script arrived. */
    torvaneFirstCalls?: { take: (address: string, headers: object) => Pending | undefined; drop: () => void }
  }
}

/** In ms. After that, a call wants a newer answer. */
const LIFE = 10_000
const TIMEOUT = 60_000

const key = (address: string, headers: object) => JSON.stringify([address, headers])

/**
 * Sends calls that only read. Their answers wait for the app; nobody gets one without being able to send the same
 * call.
 */
export function sendFirstCalls(addresses: readonly string[], headers: Record<string, string>): void {
  const until = Date.now() + LIFE
  const calls = new Map<string, Pending>()
  for (const address of addresses) calls.set(key(address, headers), ask(address, headers))
  window.torvaneFirstCalls = {
    take(address, wanted) {
      if (Date.now() > until) calls.clear()
      const call = calls.get(key(address, wanted))
      calls.delete(key(address, wanted))
      return call
    },
    drop: () => calls.clear(),
  }
}

async function ask(address: string, headers: Record<string, string>): Pending {
  const sentAt = Date.now()
  try {
    const reply = await fetch(address, { headers, cache: 'no-store', signal: AbortSignal.timeout(TIMEOUT) })
    const arrivedAt = Date.now()
    return { status: reply.status, headers: reply.headers, sentAt, arrivedAt, body: await reply.text() }
  } catch {
    return null
  }
}

/** The answer to a call that the page has already sent with the same headers. Each answer serves once. */
export const takeFirstAnswer = (address: string, headers: object) =>
  window.torvaneFirstCalls?.take(address, headers)

/** After a change, an earlier answer may be wrong. */
export const dropFirstAnswers = () => window.torvaneFirstCalls?.drop()
