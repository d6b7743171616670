import { BusinessError, CallError, ReplyError, SignInError } from './failure'

/** Whether nothing has come of a call for sure. Without the service's answer, all may have been done. */
export const wasRefused = (error: unknown) =>
  !(error instanceof CallError) ||
  error instanceof SignInError ||
  error instanceof BusinessError ||
  (error instanceof ReplyError && error.statusCode >= 400 && error.statusCode < 500)

/**
 * Sends what must not be done twice. Where the answer gets lost on its way, `find` asks the service what has become of
 * it, and gives null when nothing has.
 */
export async function sendOrFind<Result>(
  send: () => Promise<Result>,
  find: () => Promise<Result | null>,
): Promise<Result> {
  try {
    return await send()
  } catch (error) {
    const found = error instanceof BusinessError ? null : await find().catch(() => null)
    if (found === null) throw error
    return found
  }
}

/**
 * The same for what the user may try again: as long as nobody knows what has come of a try, the next one asks before it
 * sends anything. `find` rejects where the service doesn't say.
 */
export function sendOnce() {
  let isOpen = false
  return async <Result>(send: () => Promise<Result>, find: () => Promise<Result | null>): Promise<Result> => {
    const found = isOpen ? await find() : null
    try {
      const result = found ?? (await sendOrFind(send, find))
      isOpen = false
      return result
    } catch (error) {
      isOpen = !(error instanceof BusinessError)
      throw error
    }
  }
}
