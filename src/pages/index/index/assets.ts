import { readonly, ref, shallowRef } from 'vue'
import { belongsToUser, storeForUser } from '@/account/userState'
import { useExchangeStore } from '@/account/venue'
import { exchangeApi } from '@/api/exchange'
import { isWeexAuthExpired } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { unwrapData, unwrapList } from '@/api/reply'
import { getToken } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { storage } from '@/platform/storage'
import { useLatest } from '@/ui/useLatest'

/** What the user's account at WEEX is worth. */
interface AccountValue {
  total: number | null
  yuan: number | null
  /** At the end of each of the last days. */
  trend: number[]
}

/** What the user's strategies do and have earned. */
interface Earnings {
  running: number
  yesterdayTrades: number
  today: number
  total: number
}

const NOTHING: Earnings = { running: 0, yesterdayTrades: 0, today: 0, total: 0 }
const TREND_DAYS = 14
const HAD_ACCOUNT = 'home_had_account'

/** Null until it is known. */
const connected = ref<boolean | null>(null)
const account = shallowRef<AccountValue | null>(null)
const earnings = shallowRef<Earnings | null>(null)
const failed = ref(false)
const amountsVisible = ref(false)
const latest = useLatest()

function forget(): void {
  latest()
  connected.value = account.value = earnings.value = null
  failed.value = amountsVisible.value = false
}
belongsToUser(forget)

/** Asks for the figures anew. What fails keeps those on screen, and is told by `failed`. */
export async function loadHomeAssets(): Promise<void> {
  if (!getToken()) return forget()
  const wanted = latest()
  if (useExchangeStore().isBitget) return
  // Who had an account the last time has it still, most likely: his figures needn't wait for the answer.
  const figures = storage.get(HAD_ACCOUNT) === true ? loadFigures(wanted) : undefined
  figures?.catch(() => {})
  try {
    const accounts = unwrapList(await exchangeApi.getAccounts({ exchange: 'weex' }))
    if (!wanted()) return
    connected.value = hasConnection(accounts)
    storeForUser(HAD_ACCOUNT, connected.value)
    if (!connected.value) {
      latest()
      account.value = null
      earnings.value = NOTHING
      failed.value = false
      return
    }
    await (figures ?? loadFigures(wanted))
    if (wanted()) failed.value = false
  } catch (error) {
    if (!wanted()) return
    // Another try doesn't help a connection that the exchange has ended: the account is to be connected anew.
    failed.value = !isWeexAuthExpired(error)
    if (!failed.value) connected.value = false
  }
}

/** Each figure shows as soon as it is there. */
async function loadFigures(wanted: () => boolean): Promise<void> {
  const replies = await Promise.allSettled([
    exchangeApi.getWeexAssets({ include_contract_pnl: true }).then((reply) => {
      if (wanted()) account.value = readAccount(reply)
    }),
    strategyApi.getMyStrategyOverview().then((reply) => {
      if (wanted()) earnings.value = readEarnings(reply)
    }),
  ])
  const failure = replies.find((reply) => reply.status === 'rejected')
  if (failure) throw failure.reason
}

/** The account that is active, else the first one, which a missing flag doesn't rule out. */
export function hasConnection(accounts: readonly unknown[]): boolean {
  const fields = accounts
    .map((row) => fieldsOf(row))
    .filter((field) => ['', 'weex'].includes(field.line('exchange').toLowerCase()))
  const field = fields.find((it) => it.value('is_active') === true) ?? fields[0]
  return Boolean(field?.id('id', 'account_id')) && field?.value('is_active') !== false
}

function readAccount(reply: unknown): AccountValue {
  const field = fieldsOf(unwrapData(reply))
  const days = fieldsOf(field.record('contract_pnl')).list('daily_asset_stats')
  return {
    total: field.number('total_usdt'),
    yuan: field.number('total_cny', 'total_rmb', 'cny_estimate', 'fiat_cny'),
    trend: days.slice(-TREND_DAYS).flatMap((day) => fieldsOf(day).number('value') ?? []),
  }
}

function readEarnings(reply: unknown): Earnings {
  const field = fieldsOf(unwrapData(reply))
  return {
    running: field.number('running_strategy_count') ?? 0,
    yesterdayTrades: field.number('yesterday_trade_order_count') ?? 0,
    today: field.number('today_pnl') ?? 0,
    total: field.number('total_pnl') ?? 0,
  }
}

export const useHomeAssets = () => ({
  connected: readonly(connected),
  account,
  earnings,
  failed: readonly(failed),
  amountsVisible,
})
