import { BusinessError } from '@/api/failure'
import { sendOrFind } from '@/api/lostAnswer'
import { isPlainObject } from '@/api/reply'
import { searchFor, sendForSure, type Wish } from '@/api/sendForSure'
import { storage } from '@/platform/storage'
import { storeForUser } from './userState'

interface Try<Result, Known> {
  /** What is done, with everything that makes it the same. Anything else is a try of its own. */
  what: readonly unknown[]
  /** What there is before the try, to tell apart what comes of it. Rejects if the service doesn't say. */
  look?: () => Promise<Known>
  send: (known: Known) => Promise<Result>
  /** What has come of the try, which began at `since`; null if nothing has. Rejects if the service doesn't say. */
  find: (known: Known, since: number) => Promise<Result | null>
}

interface SingleCall<Result, Known> extends Omit<Try<Result, Known>, 'find'> {
  /** For what moves money: a lost answer is looked for as in `sendForSure`. */
  wish?: Wish
  /** `hangs` as in `sendForSure`. */
  find: (known: Known, hangs: boolean) => Promise<Result | null>
}

interface OpenTry {
  name: string
  known: unknown
  at: number
}

const KEY = 'open-tries'
/** Users who do the same thing again after this time want a second one. */
const LASTS = 10 * 60_000

function openTries(): OpenTry[] {
  const kept = storage.get(KEY)
  const tries = (Array.isArray(kept) ? kept : []).filter(isPlainObject) as unknown as OpenTry[]
  return tries.filter(({ at }) => Date.now() - at < LASTS)
}

/** Whether nobody knows yet what has come of an earlier try. */
export const isTryOpen = (what: readonly unknown[]) =>
  openTries().some(({ name }) => name === JSON.stringify(what))

/** Makes a call that must not be done twice, whatever happens in between. */
export function sendOnce<Result, Known = undefined>(it: SingleCall<Result, Known>): Promise<Result> {
  const { wish } = it
  return tryOnce({
    ...it,
    send(known) {
      const send = () => it.send(known)
      const find = (hangs = false) => it.find(known, hangs)
      return wish ? sendForSure(wish, send, find) : sendOrFind(send, find)
    },
    find(known, since) {
      const find = () => it.find(known, false)
      return wish ? searchFor(wish, find, { since }) : find()
    },
  })
}

/**
 * The same for what may take several calls, each of which looks for its own lost answer. As long as nobody knows what
 * has come of a try, the next one asks first, even after a reload.
 */
export async function tryOnce<Result, Known = undefined>(it: Try<Result, Known>): Promise<Result> {
  const name = JSON.stringify(it.what)
  const note = (...tries: OpenTry[]) =>
    storeForUser(KEY, [...openTries().filter((other) => other.name !== name), ...tries])

  const open = openTries().find((other) => other.name === name)
  const known = (open ? open.known : await it.look?.()) as Known
  let result = open ? await it.find(known, Math.min(open.at, Date.now())) : null
  if (result === null) {
    note({ name, known, at: Date.now() })
    try {
      result = await it.send(known)
    } catch (error) {
      if (error instanceof BusinessError) note()
      throw error
    }
  }
  note()
  return result
}
