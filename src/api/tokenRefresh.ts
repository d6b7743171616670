import { oneWindowAtATime } from '@/platform/windows'
import { codeOf, isTrouble, ReplyError, type Reply } from './failure'
import { fieldsOf } from './fields'
import { hasValue, isPlainObject } from './reply'
import { sendRequest } from './request'
import { getRefreshToken, getToken, renewTokens } from './session'

let renewal: Promise<boolean> | null = null

/**
 * Renews the login after a call with this token was refused. Resolves with whether the session goes on. Calls whose
 * login runs out together wait for one refresh. Rejects if nobody knows, without a network or when the service is in
 * trouble.
 */
export function renewLogin(refused: string): Promise<boolean> {
  // A refresh token may work only once, across all windows.
  renewal ??= oneWindowAtATime('torvane-login', () => refresh(refused)).finally(() => (renewal = null))
  return renewal
}

async function refresh(refused: string): Promise<boolean> {
  // Another window or another call has already renewed it.
  if (refused && getToken() !== refused) return getToken() !== ''
  const refreshToken = getRefreshToken()
  if (!refreshToken) return false

  const reply = await sendRequest({
    method: 'POST',
    path: '/api/v1/auth/refresh-token',
    body: { refresh_token: refreshToken },
  })
  // In the meantime the user has signed out, or another window has a newer token.
  if (getRefreshToken() !== refreshToken) return getToken() !== ''
  if (isRefusal(reply)) return false
  const data = fieldsOf(reply.data).record('data')
  const fields = fieldsOf(isPlainObject(data.data) ? data.data : data)
  const token = fields.text('access_token')
  if (!token) throw new ReplyError(reply)
  renewTokens(token, fields.text('refresh_token'))
  return true
}

/**
 * The service itself says that the refresh token is invalid. It isn't a proxy's answer, or some trouble at the
 * service.
 */
function isRefusal(reply: Reply): boolean {
  const { statusCode, data } = reply
  const code = Number(codeOf(reply) ?? 0)
  const isFromService = isPlainObject(data) || !hasValue(data)
  return isFromService && (statusCode >= 400 || code !== 0) && !isTrouble(statusCode) && !isTrouble(code)
}
