import { reactive, readonly } from 'vue'
import type { Reply } from './failure'

const counts = reactive({ weex: 0, bitget: 0 })

/**
 * Goes up when the service refuses a call about the user's accounts at an exchange: another phone may have removed one,
 * or an authorisation may have ended.
 */
export const refusedCalls = readonly(counts)

/** The lists of accounts themselves aren't among them. */
const CALLS = {
  weex: /^\/api\/v1\/(exchange\/weex\/|strategies\/.+\/(start|resume|close-positions)$)/,
  bitget: /^\/api\/bg\/v1\/(accounts|portfolio|instances|strategies)\//,
}

export function noteRefusedCall(path: string, { statusCode }: Reply): void {
  // The service asks WEEX itself, and may break down over it.
  if (CALLS.weex.test(path)) counts.weex++
  if (CALLS.bitget.test(path) && statusCode < 500) counts.bitget++
}
