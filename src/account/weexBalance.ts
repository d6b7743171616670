import { client } from '@/api/client'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { isWeexAuthEnded, renewWeexAuth } from '@/api/weexAuthorisation'
import { sharedAnswer } from '@/session/sharedAnswer'
import { strategyDeeds } from '@/session/strategyDeeds'

/** The USDT of the user's futures account at WEEX. */
export interface WeexBalance {
  available: number
  total: number | null
  accountRights: number | null
}

interface BalanceOptions {
  /** Asks again, even if there is a recent answer. */
  forceRefresh?: boolean
}

/** Long enough for the checks and the sizing of one start to share an answer. */
const balance = sharedAnswer(requestBalance, { fresh: 8000, outdatedBy: strategyDeeds })

export const getWeexUsdtBalance = ({ forceRefresh }: BalanceOptions = {}) =>
  balance.get({ force: forceRefresh })

export const getWeexUsdtAvailable = async (options?: BalanceOptions) =>
  (await getWeexUsdtBalance(options)).available

/** For a start. Money may have arrived a moment ago, so an empty account is asked again. */
export async function getTradableBalance(): Promise<WeexBalance> {
  const known = await getWeexUsdtBalance().catch(() => null)
  return known && known.available > 0 ? known : getWeexUsdtBalance({ forceRefresh: true })
}

/** What the user of an empty futures account has to do: the money may be in another wallet of the account. */
export const missingFunds = ({ total }: WeexBalance) => ((total ?? 0) > 0 ? 'transfer' : 'deposit')

/** The worth of the account. A martingale's entries and its stop may be shares of it. */
export async function getWeexEquity(): Promise<number | null> {
  const { accountRights, available } = await getWeexUsdtBalance({ forceRefresh: true })
  const equity = accountRights ?? available
  return equity > 0 ? equity : null
}

export const forgetWeexBalance = balance.forget
/** The last known one, whoever has asked for it. */
export const lastWeexBalance = balance.answer

async function requestBalance(): Promise<WeexBalance> {
  const field = fieldsOf(unwrapData(await client.get('/api/v1/exchange/weex/usdt-balance', { auth: true })))
  // The user may have renewed the authorisation on another phone.
  if (isWeexAuthEnded.value) renewWeexAuth()
  const nested = ['balance', 'asset', 'usdt'].map((name) => fieldsOf(field.record(name)))
  const usdt = field
    .list('assets', 'list')
    .map((row) => fieldsOf(row))
    .find((row) => row.line('currency', 'coin', 'symbol', 'asset').toUpperCase() === 'USDT')
  const number = (...names: string[]) =>
    [field, ...nested].map((place) => place.number(...names)).find((value) => value !== null) ?? null

  const available = number('available') ?? usdt?.number('available') ?? null
  if (available === null) throw new Error('WEEX USDT available balance is missing')
  return { available, total: number('total_usdt', 'total'), accountRights: number('account_rights') }
}
