import { $tr, getCurrentLocale } from '@/locale'
import { getDeviceId } from '@/platform/device'
import { dropFirstAnswers, takeFirstAnswer } from '@/platform/firstCalls'
import { commonHeaders, tokenHeaders } from '@/platform/identity'
import { getNetworkType } from '@/platform/network'
import { envConfig } from './environment'
import { NetworkError, type Reply } from './failure'
import { compactBody } from './reply'

export interface Request {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  path: string
  /** Members without a value stay out of the address. */
  query?: object
  /** A form is sent as it is, anything else as JSON. */
  body?: object | null
}

const TIMEOUT = 60_000
const NO_CONTENT = 204

/** What every request to the service says about the app; the chat stream sends it too. */
export function buildCommonHeaders(): Record<string, string> {
  return commonHeaders(getCurrentLocale(), getDeviceId())
}

/** The one place where a call leaves the app. Whatever the service answers is a reply; rejects without an answer. */
export async function sendRequest({ method, path, query = {}, body }: Request, token = ''): Promise<Reply> {
  const entries = Object.entries(compactBody(query)).map(([name, value]) => [name, String(value)])
  const search = new URLSearchParams(entries).toString()
  const isForm = body instanceof FormData
  try {
    const address = `${envConfig.baseURL}${path}${search && `?${search}`}`
    const headers = { ...tokenHeaders(token), ...buildCommonHeaders() }
    const signal = AbortSignal.timeout(TIMEOUT)
    if (method !== 'GET') dropFirstAnswers()
    const first = method === 'GET' ? await takeFirstAnswer(address, headers) : null
    if (first) return readReply(first.status, first.body)
    const response = await fetch(address, {
      method,
      headers: { ...(body && !isForm && { 'Content-Type': 'application/json' }), ...headers },
      body: isForm ? body : body && JSON.stringify(body),
      // Prices and balances: an old answer is a wrong one.
      cache: 'no-store',
      signal,
    })
    return readReply(response.status, await response.text())
  } catch {
    const isOffline = getNetworkType() === 'none'
    throw new NetworkError($tr(isOffline ? 'utils_errorcode_utils_text9' : 'utils_errorcode_utils_text10'))
  }
}

/** The service speaks JSON. Anything else that claims success comes from a proxy, or was cut off: that is no answer. */
function readReply(statusCode: number, text: string): Reply {
  if (statusCode === NO_CONTENT) return { statusCode, data: null }
  try {
    return { statusCode, data: JSON.parse(text) }
  } catch (error) {
    if (statusCode < 300) throw error
    return { statusCode, data: text }
  }
}
