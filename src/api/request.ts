import { $tr, getCurrentLocale } from '@/locale'
import { getDeviceId } from '@/platform/device'
import { dropFirstAnswers, takeFirstAnswer, type Answer } from '@/platform/firstCalls'
import { commonHeaders, tokenHeaders } from '@/platform/identity'
import { getNetworkType } from '@/platform/network'
import { noteServiceTime } from '@/platform/serviceTime'
import { steadyNow } from '@/platform/steadyClock'
import { envConfig } from './environment'
import { NetworkError, type Reply } from './failure'
import { compactBody } from './reply'

export interface Request {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  path: string
  /** Members without a value are left out of the address. */
  query?: object
  /** A form is sent as it is, anything else as JSON. */
  body?: object | null
  /** The answer arrives in pieces: its data is the body's stream. */
  streamed?: boolean
  /** Ends the call, instead of the usual time limit. */
  signal?: AbortSignal
  /** Sends the call, instead of the browser. */
  send?: typeof fetch
}

const TIMEOUT = 60_000
const NO_CONTENT = 204
const EVENT_STREAM = 'text/event-stream'

/** What every request to the service says about the app; the chat stream sends it too. */
export function buildCommonHeaders(): Record<string, string> {
  return commonHeaders(getCurrentLocale(), getDeviceId())
}

/**
 * The one place where a call leaves the app. Any answer of the service is a reply; it rejects only if there is none.
 */
export async function sendRequest(request: Request, token = ''): Promise<Reply> {
  const { method, path, query = {}, body, streamed, send = fetch } = request
  const entries = Object.entries(compactBody(query)).map(([name, value]) => [name, String(value)])
  const search = new URLSearchParams(entries).toString()
  const isForm = body instanceof FormData
  try {
    const address = `${envConfig.baseURL}${path}${search && `?${search}`}`
    const headers = { ...tokenHeaders(token), ...buildCommonHeaders() }
    const signal = request.signal ?? AbortSignal.timeout(TIMEOUT)
    if (method !== 'GET') dropFirstAnswers()
    const first = method === 'GET' ? await takeFirstAnswer(address, headers) : null
    if (first) return readReply(first)
    const sentAt = steadyNow()
    const response = await send(address, {
      method,
      headers: {
        ...(body && !isForm && { 'Content-Type': 'application/json' }),
        ...(streamed && { Accept: EVENT_STREAM }),
        ...headers,
      },
      body: isForm ? body : body && JSON.stringify(body),
      // These are prices and balances: an old answer would be wrong.
      cache: 'no-store',
      signal,
    })
    const arrivedAt = steadyNow()
    const { status, headers: about } = response
    // A refusal comes like any other answer.
    if (streamed && response.ok && about.get('Content-Type')?.startsWith(EVENT_STREAM))
      return { statusCode: status, data: response.body }
    return readReply({ status, headers: about, sentAt, arrivedAt, body: await response.text() })
  } catch {
    const isOffline = getNetworkType() === 'none'
    throw new NetworkError($tr(isOffline ? 'utils_errorcode_utils_text9' : 'utils_errorcode_utils_text10'))
  }
}

/**
 * The service speaks JSON. Anything else that claims success comes from a proxy or was cut off, and doesn't count as
 * an answer.
 */
function readReply({ status: statusCode, body, ...time }: Answer): Reply {
  if (statusCode === NO_CONTENT) return { statusCode, data: null }
  let data: unknown
  try {
    data = JSON.parse(body)
  } catch (error) {
    if (statusCode < 300) throw error
    return { statusCode, data: body }
  }
  noteServiceTime(time)
  return { statusCode, data }
}
