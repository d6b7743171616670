import { toast } from '@/platform/dialogs'
import { $tr } from '@/locale'
import { hasValue, isPlainObject } from './reply'

/**
 * Every failed call rejects with one of these. None of them holds the request's headers, since those contain the login
 * token.
 */
export class CallError extends Error {
  /** The user knows: code that catches this shows nothing more. */
  isTold = false
  /** The user is on the way to the login, and knows why. */
  leadsToLogin = false
  /** There was no answer, but the service shows that nothing was done. */
  isUndone = false
}

/** The call needs a login and was made without one. It was not sent. */
export class SignInError extends CallError {
  override isTold = true
  override leadsToLogin = true
}

/** The service gave no answer: no network, a time-out, a broken connection, or a proxy's page. */
export class NetworkError extends CallError {
  readonly isNetworkError = true
  readonly msg = this.message
  readonly errMsg = this.message
}

export interface Reply {
  readonly statusCode: number
  /** The body. */
  readonly data: unknown
}

/** An answer that isn't a success, as it came. */
export class ReplyError extends CallError implements Reply {
  readonly statusCode: number
  readonly data: unknown

  constructor({ statusCode, data }: Reply, message = '') {
    super(message)
    this.statusCode = statusCode
    this.data = data
  }
}

/** The service got the call and refused it, with a code in the body. */
export class BusinessError extends ReplyError {
  readonly isBusinessError = true
  readonly code: unknown
  readonly msg: unknown
  readonly errMsg: string
  readonly detail: unknown

  constructor(reply: Reply) {
    const body = isPlainObject(reply.data) ? reply.data : {}
    const message = serviceText(body) || codeText(body.code)
    super(reply, message)
    this.code = body.code
    this.msg = hasValue(body.msg) ? body.msg : message
    this.errMsg = message
    this.detail = body.detail
  }
}

/** The code that the service gives besides the HTTP status; undefined if there is none. */
export const codeOf = ({ data }: Reply): unknown =>
  isPlainObject(data) && 'code' in data ? data.code : undefined

/** The service has nothing with that id. */
export const isMissing = (error: unknown) =>
  error instanceof ReplyError && [error.statusCode, Number(codeOf(error))].includes(404)

/** For a status or a code: the service can't say anything now, neither yes nor no. */
export const isTrouble = (status: number) => [408, 429].includes(status) || (status >= 500 && status < 600)

const DEFAULT_TEXT = 'utils_errorcode_utils_text8'

/** For HTTP statuses and for codes in bodies. */
const TEXTS = new Map([
  ['401', 'utils_errorcode_utils_text1'],
  ['403', 'utils_errorcode_utils_text2'],
  ['404', 'utils_errorcode_utils_text3'],
  ['426', 'utils_errorcode_utils_text4'],
  ['428', 'utils_errorcode_utils_text5'],
  ['429', 'utils_errorcode_utils_text_429'],
  ['500', 'utils_errorcode_utils_text_500'],
  ['502', 'utils_errorcode_utils_text_502'],
  ['503', 'utils_errorcode_utils_text_503'],
  ['20001', 'utils_request_utils_text2'],
  ['20002', 'utils_errorcode_utils_text6'],
  ['20003', 'utils_errorcode_utils_text7'],
  ['20004', 'utils_errorcode_utils_text2'],
  ['20005', 'utils_errorcode_utils_text6'],
])

export const codeText = (code: unknown) => $tr(TEXTS.get(String(code)) ?? DEFAULT_TEXT)

/**
 * Why the service didn't do something: in its own words, or else in ours. Its text for a failure of its own is not
 * meant for users.
 */
export function statusText(status: unknown, body: unknown): string {
  const isOwnFault = Number(status) >= 500 && Number(status) < 600
  return (!isOwnFault && serviceText(body)) || codeText(status)
}

/** What frameworks write where nobody gave a reason. */
const NO_REASON = /^(bad request|forbidden|not found|too many requests)\.?$/i

/** All that a body says. If there is a `detail`, that is the actual reason. */
function textsIn(body: unknown): string[] {
  if (!isPlainObject(body)) return []
  const { detail } = body
  const reasons = isPlainObject(detail) ? [detail.msg, detail.message] : [detail]
  return [...reasons, body.msg, body.message].flatMap((text) => (typeof text === 'string' ? text.trim() : []))
}

/** What the service says about a failure, in its own words. */
export const serviceText = (body: unknown): string =>
  textsIn(body).find((text) => text && !NO_REASON.test(text)) ?? ''

/** For refusals that only their words tell apart. */
export const failureSays = (error: unknown, words: RegExp): boolean =>
  error instanceof ReplyError && textsIn(error.data).some((text) => words.test(text))

/** What to tell the user about a failure: the call's own text, or else the service's words, or else the fallback. */
export function failureText(error: unknown, fallback = DEFAULT_TEXT): string {
  const own = error instanceof CallError ? error.message : ''
  return $tr(own || (error instanceof ReplyError && serviceText(error.data)) || fallback)
}

/** The same, but empty if the user already knows. */
export const untoldFailure = (error: unknown, fallback?: string) =>
  error instanceof CallError && error.isTold ? '' : failureText(error, fallback)

export const showFailure = (error: unknown, fallback?: string) => toast(untoldFailure(error, fallback))

/**
 * Whether WEEX no longer accepts the user's authorisation. The code 20005 says so: in the body, in the body's data, or
 * in the detail of either. This isn't about our own login.
 */
export function isWeexAuthExpired(failure: unknown): boolean {
  const { data } = membersOf(failure)
  const body = isPlainObject(data) ? data : membersOf(failure)
  return [body, body.detail, body.data, membersOf(body.data).detail].some((record) => {
    const { code, weex_code, weexCode } = membersOf(record)
    return [code, weex_code, weexCode].some((value) => String(value).trim() === '20005')
  })
}

const membersOf = (value: unknown) =>
  (typeof value === 'object' && value !== null ? value : {}) as Record<string, unknown>
