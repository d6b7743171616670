import { exchangeApi } from '@/api/exchange'
import { isWeexAuthExpired } from '@/api/failure'
import { fieldsOf, readFlag } from '@/api/fields'
import { isPlainObject, unwrapList } from '@/api/reply'
import { belongsToUser } from './userState'
import { getWeexUsdtAvailable } from './weexBalance'

/** Whether the app can trade on the user's WEEX account; "unknown" when that can't be found out now. */
export type WeexConnectionStatus = 'connected' | 'missing' | 'expired' | 'unknown'

/** A burst of taps asks once. */
const FRESH_MS = 8000

let latest: { status: WeexConnectionStatus; until: number } | null = null
let pending: Promise<WeexConnectionStatus> | null = null

belongsToUser(() => {
  latest = null
  pending = null
})

export async function getExchangeStatus(): Promise<WeexConnectionStatus> {
  if (latest && Date.now() < latest.until) return latest.status
  if (pending) return pending
  const check = checkWeexConnection()
  pending = check
  const status = await check
  // The user may have left meanwhile.
  if (pending === check) {
    pending = null
    cacheExchangeStatus(status)
  }
  return status
}

/** Keeps a status that a screen has learned in another way. */
export function cacheExchangeStatus(status: WeexConnectionStatus, freshMs = FRESH_MS): void {
  if (status !== 'unknown') latest = { status, until: Date.now() + freshMs }
}

/** An account that names no exchange is one at WEEX. */
export function isWeexAccount(account: unknown): boolean {
  const exchange = fieldsOf(account).line('exchange', 'exchange_name').toLowerCase()
  return !exchange || exchange.includes('weex')
}

function isActive(account: unknown): boolean {
  const field = fieldsOf(account)
  const status = field.line('status', 'auth_status', 'authorization_status')
  return (
    readFlag(field.value('is_active')) !== false &&
    !/inactive|expired|revoked|unauthorized|disabled/i.test(status)
  )
}

async function checkWeexConnection(): Promise<WeexConnectionStatus> {
  try {
    const reply = await exchangeApi.getAccounts({ exchange: 'weex' })
    const accounts = unwrapList(reply).filter((row) => isPlainObject(row) && isWeexAccount(row))
    if (!accounts.length) return 'missing'
    if (!accounts.some(isActive)) return 'expired'
    await getWeexUsdtAvailable()
    return 'connected'
  } catch (error) {
    return isWeexAuthExpired(error) ? 'expired' : 'unknown'
  }
}
