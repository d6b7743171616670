import { $tr, getCurrentLocale } from '@/locale'
import { getDeviceId } from '@/platform/device'
import { hideLoading, toast } from '@/platform/dialogs'
import { getNetworkType } from '@/platform/network'
import { envConfig } from './environment'
import {
  BusinessError,
  codeText,
  isWeexAuthExpired,
  NetworkError,
  ReplyError,
  SignInError,
  statusText,
  type CallError,
  type Reply,
} from './failure'
import { fieldsOf } from './fields'
import { compactBody, isPlainObject } from './reply'
import {
  currentSession,
  forgetTokens,
  getRefreshToken,
  getToken,
  isPresent,
  openLoginPageAfter,
  renewTokens,
} from './session'

export type Id = string | number

/** The part of a list that a call asks for; pages count from 1. */
export interface Paging {
  page?: number
  size?: number
}

export interface CallOptions {
  /** true: only with a login; 'optional': with the login when there is one. */
  auth?: boolean | 'optional'
  /** Hides the loading indicator that the caller has shown, as soon as the call has ended. */
  loading?: boolean
  /** No toast for a network or status failure. */
  silent?: boolean
  /** Members without a value stay out of the address. */
  query?: object
}

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
type Body = object | null

interface Call extends CallOptions {
  method: Method
  path: Path
  body?: Body
  /** The session that the call belongs to. */
  session: number
  /** The token of the refresh that a repeated call has waited for. */
  freshToken?: string
  /** A session failure is final: it starts no refresh. */
  skipAuthRefresh?: boolean
}

export const TIMEOUT = 60_000
const SIGN_IN_REQUIRED = 20001
const NO_PERMISSION = 20004
const SESSION_CODES = [SIGN_IN_REQUIRED, 20002, 20003, 20005]
/** A failure that the caller explains. */
const LEFT_TO_CALLER = '11998'

async function send(method: Method, path: Path, options: CallOptions = {}, body?: Body): Promise<unknown> {
  try {
    return await run({ ...options, method, path, body, session: currentSession() })
  } finally {
    if (options.loading) hideLoading()
  }
}

/**
 * Every call resolves with the whole body of a successful reply, and rejects with a `CallError`. A body left out
 * is the empty object; null sends none.
 */
export const client = {
  get: (path: Path, options?: CallOptions) => send('GET', path, options, null),
  post: (path: Path, body: Body = {}, options?: CallOptions) => send('POST', path, options, body),
  put: (path: Path, body: Body = {}, options?: CallOptions) => send('PUT', path, options, body),
  patch: (path: Path, body: Body = {}, options?: CallOptions) => send('PATCH', path, options, body),
  delete: (path: Path, body: Body = {}, options?: CallOptions) => send('DELETE', path, options, body),
}

/** An address below the service's, or why it cannot be one: the call that gets it rejects. */
export type Path = string | Error

/** Writes ids into an address. What would lead to another address is no id. */
export function path(parts: TemplateStringsArray, ...ids: Id[]): Path {
  const texts = ids.map((id) => String(id ?? '').trim())
  const wrong = texts.find((text) => !text || text === '.' || /[/?#]|\.\./.test(text))
  if (wrong !== undefined) return new Error(`not an id: "${wrong}"`)
  return parts.reduce((address, part, index) => address + encodeURIComponent(texts[index - 1] ?? '') + part)
}

/** What every request to the service says about the app; the chat stream and uploads send it too. */
export function buildCommonHeaders(): Record<string, string> {
  const locale = getCurrentLocale()
  const deviceId = getDeviceId()
  return {
    'Accept-Language': locale,
    'X-Language': locale,
    Lang: locale,
    ...(deviceId && { 'X-Device-Id': deviceId }),
  }
}

async function run(call: Call): Promise<unknown> {
  if (call.path instanceof Error) throw call.path
  const token = getToken()
  if (call.auth === true && !token) {
    toast($tr('utils_request_utils_text2'))
    openLoginPageAfter(600)
    throw told(new SignInError())
  }
  const reply = await transmit(call, (call.auth && token) || call.freshToken)
  return reply.statusCode >= 200 && reply.statusCode < 300 ? readSuccess(call, reply) : fail(call, reply)
}

async function transmit({ method, path, query = {}, body, silent }: Call, token?: string): Promise<Reply> {
  const entries = Object.entries(compactBody(query)).map(([name, value]) => [name, String(value)])
  const search = new URLSearchParams(entries).toString()
  try {
    const response = await fetch(`${envConfig.baseURL}${path}${search && `?${search}`}`, {
      method,
      headers: {
        ...(body && { 'Content-Type': 'application/json' }),
        ...(token && { Authorization: `Bearer ${token}`, token }),
        ...buildCommonHeaders(),
      },
      body: body && JSON.stringify(body),
      // Prices and balances: an old answer is a wrong one.
      cache: 'no-store',
      signal: AbortSignal.timeout(TIMEOUT),
    })
    return { statusCode: response.status, data: readBody(await response.text()) }
  } catch {
    const isOffline = getNetworkType() === 'none'
    const text = $tr(isOffline ? 'utils_errorcode_utils_text9' : 'utils_errorcode_utils_text10')
    if (!silent) toast(text)
    throw told(new NetworkError(text))
  }
}

function readBody(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

function readSuccess(call: Call, reply: Reply): unknown {
  if (isWeexAuthExpired(reply)) throw new ReplyError(reply)
  const code = codeOf(reply)
  if (SESSION_CODES.includes(Number(code))) return refuse(call, reply, new BusinessError(reply), Number(code))
  if (Number(code) === NO_PERMISSION) {
    const failure = new BusinessError(reply)
    toast(failure.message)
    throw told(failure)
  }
  if (code !== undefined && String(code) !== '0') throw new BusinessError(reply)
  return reply.data
}

function fail(call: Call, reply: Reply): unknown {
  const { statusCode, data } = reply
  const failure = new ReplyError(reply)
  if (statusCode === 401) {
    if (isWeexAuthExpired(reply)) throw failure
    return refuse(call, reply, failure, 401)
  }
  const code = Number(codeOf(reply))
  if (SESSION_CODES.includes(code)) return refuse(call, reply, failure, code)

  const status = (isPlainObject(data) && data.stateCode) || statusCode
  if (String(status) === LEFT_TO_CALLER) throw failure
  if (!call.silent) toast(statusText(status, data))
  throw told(failure)
}

/** The service takes the session for none: for good, or until its token has been refreshed. */
function refuse(call: Call, reply: Reply, failure: CallError, code: number): Promise<unknown> {
  const isFinal = code === SIGN_IN_REQUIRED || call.skipAuthRefresh
  if (!isFinal && call.session === currentSession()) return retryWithFreshToken(call, reply)
  const loginDelay = code === SIGN_IN_REQUIRED ? 600 : code === 401 ? 800 : 2500
  throw endSession(call, failure, codeText(code), loginDelay)
}

/** Whatever fails on the way ends the session; the caller gets the reply that it began with. */
async function retryWithFreshToken(call: Call, reply: Reply): Promise<unknown> {
  try {
    const freshToken = await refreshAccessToken()
    return await run({ ...call, freshToken, skipAuthRefresh: true })
  } catch {
    throw endSession(call, new ReplyError(reply), $tr('utils_request_utils_text1'), 800)
  }
}

/** A user who signs out, or has signed in anew since the call, is left alone: also its caller has nothing to tell. */
function endSession(call: Call, failure: CallError, text: string, loginDelay: number): CallError {
  if (!isPresent(call.session)) return told(failure)
  forgetTokens()
  toast(text)
  openLoginPageAfter(loginDelay)
  return told(failure)
}

let refresh: Promise<string> | null = null

/** One refresh at a time: every call that expires meanwhile waits for the same token. */
function refreshAccessToken(): Promise<string> {
  refresh ??= requestToken().finally(() => (refresh = null))
  return refresh
}

async function requestToken(): Promise<string> {
  const refreshToken = getRefreshToken()
  try {
    if (!refreshToken) throw new Error('missing refresh_token')
    const reply = await run({
      method: 'POST',
      path: '/api/v1/auth/refresh-token',
      body: { refresh_token: refreshToken },
      session: currentSession(),
      skipAuthRefresh: true,
    })
    const data = fieldsOf(reply).record('data')
    const fields = fieldsOf(isPlainObject(data.data) ? data.data : data)
    const token = fields.text('access_token')
    if (!token) throw new Error('refresh returned no access token')
    // Whoever has signed out while the answer was on its way stays signed out.
    if (getRefreshToken() !== refreshToken) throw new Error('the session was left during its refresh')
    renewTokens(token, fields.text('refresh_token'))
    return token
  } catch (error) {
    if (getRefreshToken() === refreshToken) forgetTokens()
    throw error
  }
}

function codeOf({ data }: Reply): unknown {
  return isPlainObject(data) && 'code' in data ? data.code : undefined
}

function told<Failure extends CallError>(failure: Failure): Failure {
  failure.toastShown = true
  return failure
}
