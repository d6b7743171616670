import { BusinessError, CallError, ReplyError, SignInError } from './failure'
import { compactBody, isPlainObject, unwrapData } from './reply'

/**
 * Whether it is certain that the call did nothing. Without an answer from the service, it may have done everything.
 */
export const wasRefused = (error: unknown) =>
  !(error instanceof CallError) ||
  error.isUndone ||
  error instanceof SignInError ||
  error instanceof BusinessError ||
  (error instanceof ReplyError && error.statusCode < 500)

/** Whether the service itself has said no, and not for want of a login. */
export const isRefusal = (error: unknown): boolean =>
  error instanceof ReplyError && wasRefused(error) && !error.leadsToLogin

/** What the service says in words, and where it puts its result. */
const WORDS = ['msg', 'message', 'detail', 'error', 'data', 'result']

const saysMore = (answer: unknown) =>
  isPlainObject(answer)
    ? Object.keys(compactBody(answer)).some((name) => !WORDS.includes(name))
    : typeof answer !== 'string' && Boolean(answer)

/** Whether an answer without a code consists only of words, or of nothing: that doesn't prove that anything was done. */
export const isMereWords = (body: unknown) => ![body, unwrapData(body)].some(saysMore)

/**
 * Sends something that must not be done twice. If the answer is lost, `find` asks the service what has come of it;
 * null means that nothing has.
 */
export async function sendOrFind<Result>(
  send: () => Promise<Result>,
  find: () => Promise<Result | null>,
): Promise<Result> {
  try {
    return await send()
  } catch (error) {
    // An error that isn't a call's own comes from reading the answer.
    const isRefused = error instanceof CallError && wasRefused(error)
    const found = isRefused ? null : await find().catch(() => null)
    if (found === null) throw error
    return found
  }
}
