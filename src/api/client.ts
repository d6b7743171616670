import { reloadApp } from '@/platform/system'
import {
  BusinessError,
  CallError,
  codeOf,
  isMissing,
  isWeexAuthExpired,
  ReplyError,
  SignInError,
  statusText,
  type Reply,
} from './failure'
import { askToSignIn } from './loginPage'
import { isMereWords, wasRefused } from './lostAnswer'
import { noteRefusedCall } from './refusedCalls'
import { isPlainObject, unwrapData } from './reply'
import { sendRequest, type Request } from './request'
import { currentSession, forgetTokens, getToken, isOvertaken, isPresent } from './session'
import { renewLogin } from './tokenRefresh'
import { expectWeexRefusal } from './weexAuthorisation'

export type Id = string | number

/** Which part of a list a call asks for. Pages count from 1. */
export interface Paging {
  page?: number
  size?: number
}

export interface CallOptions {
  /** true: only with a login; 'optional': with the login if there is one. */
  auth?: boolean | 'optional'
  /** The token of a login that isn't stored yet. If it is refused, only this call fails. */
  token?: string
  /** Members without a value are left out of the address. */
  query?: object
  /** Twice does no more than once, as for a switch or a deletion: if the answer is lost, the call is sent again. */
  repeatable?: boolean
  /** Money moves: mere words don't prove that it is done. They count as a lost answer, and the caller looks it up. */
  needsProof?: boolean
}

interface Call extends CallOptions, Omit<Request, 'path'> {
  path: Path
  /** The session that the call belongs to. */
  session: string
  /** Sent a second time, with a renewed token. */
  isRepeated?: boolean
}

/** In a body: there is no login any more, and none to renew. */
const LOGIN_ENDED = 20001
/** Codes in a body that mean the login was refused. */
const LOGIN_CODES = [LOGIN_ENDED, 20002, 20003, 20005]
/** A failure that the caller explains. */
const LEFT_TO_CALLER = '11998'

/**
 * Every call resolves with the whole body of a successful reply, and rejects with a `CallError`, which whoever asked
 * tells the user. Without a body it sends an empty object; null sends nothing.
 */
export const client = {
  get: (path: Path, options?: CallOptions) => call('GET', path, options, null),
  post: (path: Path, body: object | null = {}, options?: CallOptions) => call('POST', path, options, body),
  put: (path: Path, body: object | null = {}, options?: CallOptions) => call('PUT', path, options, body),
  patch: (path: Path, body: object | null = {}, options?: CallOptions) => call('PATCH', path, options, body),
  delete: (path: Path, body: object | null = {}, options?: CallOptions) =>
    call('DELETE', path, options, body),
  /** Resolves with the stream of an answer that comes in pieces, or with a complete reply. */
  stream: (path: Path, body: object, options?: CallOptions & Pick<Request, 'signal' | 'send'>) =>
    call('POST', path, { ...options, streamed: true }, body),
}

/** An address at the service, or the reason why it can't be one: a call with that rejects. */
export type Path = string | Error

/** Writes ids into an address. Refuses an id that would lead to another address. */
export function path(parts: TemplateStringsArray, ...ids: Id[]): Path {
  const texts = ids.map((id) => String(id ?? '').trim())
  const wrong = texts.find((text) => !text || text === '.' || /[/?#]|\.\./.test(text))
  if (wrong !== undefined) return new Error(`not an id: "${wrong}"`)
  return parts.reduce((address, part, index) => address + encodeURIComponent(texts[index - 1] ?? '') + part)
}

async function call(
  method: Request['method'],
  path: Path,
  options: CallOptions & Pick<Request, 'streamed' | 'signal' | 'send'> = {},
  body: object | null,
): Promise<unknown> {
  try {
    return await runForSure({ ...options, method, path, body, session: currentSession() })
  } catch (error) {
    if (error instanceof ReplyError && !error.leadsToLogin) noteRefusedCall(String(path), error)
    throw error
  }
}

async function runForSure(call: Call): Promise<unknown> {
  try {
    return await run(call)
  } catch (error) {
    if (!call.repeatable || wasRefused(error) || !isPresent(call.session)) throw error
  }
  try {
    return await run(call)
  } catch (error) {
    // The first call has deleted it.
    if (call.method === 'DELETE' && isMissing(error)) return null
    throw error
  }
}

async function run(call: Call): Promise<unknown> {
  const { path } = call
  if (path instanceof Error) throw path
  const token = tokenFor(call)
  const noteWeexRefusal = expectWeexRefusal()
  const reply = await sendRequest({ ...call, path }, token)
  const isSuccess = reply.statusCode < 300
  if ((isSuccess || reply.statusCode === 401) && isWeexAuthExpired(reply)) {
    noteWeexRefusal()
    throw new ReplyError(reply)
  }
  if (refusesLogin(reply)) return goOnOrEnd(call, reply, token)
  return isSuccess ? readSuccess(call, reply) : fail(reply)
}

function tokenFor({ auth, token, isRepeated }: Call): string {
  if (token) return token
  if (!auth && !isRepeated) return ''
  startAnewIfOvertaken()
  const kept = getToken()
  if (auth === true && !kept) {
    askToSignIn('utils_request_utils_text2', 600)
    throw new SignInError()
  }
  return kept
}

/** No call of one user may leave, or end, with the next one's login. */
function startAnewIfOvertaken(): void {
  if (!isOvertaken()) return
  reloadApp()
  throw new SignInError()
}

function readSuccess({ method, needsProof }: Call, reply: Reply): unknown {
  const { statusCode, data } = reply
  const code = codeOf(reply)
  if (code === undefined ? method !== 'GET' && [data, unwrapData(data)].some(saysNo) : String(code) !== '0')
    throw new BusinessError(reply)
  if (needsProof && code === undefined && statusCode !== 204 && isMereWords(data)) throw new CallError()
  return data
}

const saysNo = (record: unknown) =>
  isPlainObject(record) && (record.success === false || Boolean(record.error))

function fail(reply: Reply): never {
  const { statusCode, data } = reply
  const status = (isPlainObject(data) && data.stateCode) || statusCode
  if (String(status) === LEFT_TO_CALLER) throw new ReplyError(reply)
  throw new ReplyError(reply, statusText(status, data))
}

const refusesLogin = (reply: Reply) => reply.statusCode === 401 || LOGIN_CODES.includes(Number(codeOf(reply)))

/** A call that came with an older login, or without the user's, doesn't show that this one has ended. */
const endsLogin = (reply: Reply, token: string) =>
  reply.statusCode !== 401 && Number(codeOf(reply)) === LOGIN_ENDED && token === getToken()

/**
 * The service refuses the login that a call came with. If the login can be renewed, the call is sent again, and may
 * fail like any other. The session ends only if the service has ended it, or if the login can't be renewed, or is
 * refused even then.
 */
async function goOnOrEnd(call: Call, reply: Reply, token: string): Promise<unknown> {
  const failure = reply.statusCode < 300 ? new BusinessError(reply) : new ReplyError(reply)
  // Without a login, such as to sign in, a change is refused for what it says: a wrong password, for example.
  if (call.token || (!call.auth && call.method !== 'GET')) throw failure
  const isEnded = endsLogin(reply, token)
  const mayRenew = !isEnded && !call.isRepeated && call.session === currentSession()
  const isRenewed = mayRenew && (await renew(token))
  startAnewIfOvertaken()
  if (isRenewed && call.session === currentSession()) return run({ ...call, isRepeated: true })
  if (isPresent(call.session)) endSession(token !== '' && !isEnded)
  throw leadsToLogin(failure)
}

async function renew(token: string): Promise<boolean> {
  try {
    return await renewLogin(token)
  } catch (error) {
    if (error instanceof ReplyError) fail(error)
    throw error
  }
}

/**
 * What belongs to the user waits for him. Visitors have no session that could end, and are only asked to sign in; so is
 * whoever the service has signed out.
 */
export function endSession(hasRunOut: boolean): void {
  forgetTokens()
  if (hasRunOut) askToSignIn('utils_errorcode_utils_text1', 800)
  else askToSignIn('utils_request_utils_text2', 600)
}

const leadsToLogin = <Failure extends CallError>(failure: Failure): Failure =>
  Object.assign(failure, { isTold: true, leadsToLogin: true })
