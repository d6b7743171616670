import { oneWindowAtATime } from '@/platform/windows'
import { codeOf, ReplyError, type Reply } from './failure'
import { fieldsOf } from './fields'
import { hasValue, isPlainObject } from './reply'
import { sendRequest } from './request'
import { getRefreshToken, getToken, renewTokens } from './session'

let renewal: Promise<boolean> | null = null

/**
 * Renews the login of a call that was refused with this token; resolves with whether the session goes on. Calls that
 * expire together wait for one refresh. Rejects when nobody knows: without network, or with a service in trouble.
 */
export function renewLogin(refused: string): Promise<boolean> {
  // A refresh token may work only once, in all windows together.
  renewal ??= oneWindowAtATime('torvane-login', () => refresh(refused)).finally(() => (renewal = null))
  return renewal
}

async function refresh(refused: string): Promise<boolean> {
  // Another window, or another call, was here first.
  if (refused && getToken() !== refused) return getToken() !== ''
  const refreshToken = getRefreshToken()
  if (!refreshToken) return false

  const reply = await sendRequest({
    method: 'POST',
    path: '/api/v1/auth/refresh-token',
    body: { refresh_token: refreshToken },
  })
  // The user has left meanwhile, or another window has a newer token.
  if (getRefreshToken() !== refreshToken) return getToken() !== ''
  if (isRefusal(reply)) return false
  const data = fieldsOf(reply.data).record('data')
  const fields = fieldsOf(isPlainObject(data.data) ? data.data : data)
  const token = fields.text('access_token')
  if (!token) throw new ReplyError(reply)
  renewTokens(token, fields.text('refresh_token'))
  return true
}

/** The service itself says that the refresh token is none: no proxy in its place, and no trouble of its own. */
function isRefusal(reply: Reply): boolean {
  const { statusCode, data } = reply
  const code = Number(codeOf(reply) ?? 0)
  const isFromService = isPlainObject(data) || !hasValue(data)
  return isFromService && (statusCode >= 400 || code !== 0) && !isTrouble(statusCode) && !isTrouble(code)
}

const isTrouble = (status: number) => [408, 429].includes(status) || (status >= 500 && status < 600)
