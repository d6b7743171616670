import { BusinessError, CallError, ReplyError, SignInError } from './failure'

/** Whether nothing has come of a call for sure. Without the service's answer, all may have been done. */
export const wasRefused = (error: unknown) =>
  !(error instanceof CallError) ||
  error instanceof SignInError ||
  error instanceof BusinessError ||
  (error instanceof ReplyError && error.statusCode < 500)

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
