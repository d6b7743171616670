import { exchangeApi } from '@/api/exchange'
import { isWeexAuthExpired, showFailure } from '@/api/failure'
import { fieldsOf, readFlag } from '@/api/fields'
import { findList, isPlainObject } from '@/api/reply'
import { sharedAnswer } from './sharedAnswer'
import { getWeexUsdtAvailable } from './weexBalance'

/** Whether the app can trade on the user's WEEX account; "unknown" when that can't be found out now. */
export type WeexConnectionStatus = 'connected' | 'missing' | 'expired' | 'unknown'

type Known = Exclude<WeexConnectionStatus, 'unknown'>

/** A burst of taps asks once. */
const connection = sharedAnswer(checkWeexConnection, { fresh: 8000 })

/** Tells the user when it can't be found out. */
export const getExchangeStatus = (): Promise<WeexConnectionStatus> =>
  connection.get().catch((error: unknown) => {
    showFailure(error)
    return 'unknown'
  })

/** Keeps a status that a screen has learned in another way. */
export const cacheExchangeStatus = connection.keep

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

/** Rejects when it can't be found out. */
async function checkWeexConnection(): Promise<Known> {
  try {
    const reply = await exchangeApi.getAccounts({ exchange: 'weex' })
    const rows = findList(reply)
    if (!rows) throw new Error('the reply has no list')
    const accounts = rows.filter((row) => isPlainObject(row) && isWeexAccount(row))
    if (!accounts.length) return 'missing'
    if (!accounts.some(isActive)) return 'expired'
    await getWeexUsdtAvailable()
    return 'connected'
  } catch (error) {
    if (isWeexAuthExpired(error)) return 'expired'
    throw error
  }
}
