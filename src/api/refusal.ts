import { codeOf, isTrouble, ReplyError, serviceText } from './failure'

const statusesOf = (error: ReplyError) => [error.statusCode, Number(codeOf(error))]

/**
 * Why the service refuses to show something, in its own words; "" if it gives no reason. What it says about a fault of
 * its own isn't meant for users.
 */
export function refusalReason(error: unknown): string {
  if (!(error instanceof ReplyError) || error.leadsToLogin) return ''
  return statusesOf(error).some((status) => status >= 500 && status < 600) ? '' : serviceText(error.data)
}

/** Whether the user may get another answer if he only asks again. */
export const isWorthRetrying = (error: unknown): boolean =>
  !refusalReason(error) || statusesOf(error as ReplyError).some(isTrouble)
