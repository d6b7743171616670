import { computed, watch } from 'vue'
import { storeForUser, userStateVersion } from '@/account/userState'
import { exchangeApi } from '@/api/exchange'
import { isWeexAuthExpired } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { storage } from '@/platform/storage'
import { useLoaded } from '@/ui/useLoaded'

/** What the user's account at WEEX is worth. */
interface AccountValue {
  total: number
  yuan: number | null
  /** At the end of each of the last days. */
  trend: number[]
}

/** What the user's strategies do and have earned; null where nobody knows. */
interface Earnings {
  running: number | null
  yesterdayTrades: number | null
  today: number | null
  total: number | null
}

interface Figures {
  account: AccountValue | null
  earnings: Earnings | null
}

const TREND_DAYS = 14
const HAD_ACCOUNT = 'home_had_account'
const LAST_FIGURES = 'home_last_figures'

const UNKNOWN: Figures = { account: null, earnings: null }
/** Who has no account has earned nothing. */
const WITHOUT_ACCOUNT: Figures = {
  account: null,
  earnings: { running: 0, yesterdayTrades: 0, today: 0, total: 0 },
}

/**
 * The figures of the asset card, each shown as soon as it is there. They don't wait for the question whether there is
 * an account, unless there was none the last time; until they come, those of the last visit show.
 */
export function useHomeAssets() {
  const last = readLastFigures()
  const connection = useLoaded(fetchConnection)
  const mayHaveAccount = () => connection.data ?? storage.get(HAD_ACCOUNT) !== false
  const account = useLoaded(fetchAccount, { when: mayHaveAccount, initial: last.account })
  const earnings = useLoaded(fetchEarnings, { when: mayHaveAccount, initial: last.earnings })

  /** Another try doesn't help a connection that the exchange has ended: the account is to be connected anew. */
  const isExpired = computed(() => account.data === 'expired')
  const figures = computed<Figures>(() => {
    if (connection.data === false) return WITHOUT_ACCOUNT
    return { account: account.data === 'expired' ? null : account.data, earnings: earnings.data }
  })
  const parts = computed(() => (mayHaveAccount() ? [account, earnings] : [connection]))

  const user = userStateVersion.value
  watch([() => connection.data, figures], ([connected, known]) => {
    // A last answer may still come while the screen of a user who has left is taken down.
    if (user !== userStateVersion.value) return
    if (connected !== null) storeForUser(HAD_ACCOUNT, connected)
    storeForUser(LAST_FIGURES, known)
  })

  return {
    figures,
    /** Known to be missing: nobody is sent to connect an account because an answer didn't come. */
    needsAccount: computed(() => connection.data === false || isExpired.value),
    /** What shows is from the last visit. */
    old: computed(() => connection.data !== false && (account.old || earnings.old)),
    failed: computed(() => parts.value.some((part) => part.failed)),
    retry: () => parts.value.forEach((part) => part.failed && void part.retry()),
  }
}

function readLastFigures(): Figures {
  const last = storage.get(LAST_FIGURES)
  return isPlainObject(last) ? { ...UNKNOWN, ...last } : UNKNOWN
}

async function fetchConnection(): Promise<boolean | null> {
  const accounts = findList(await exchangeApi.getAccounts({ exchange: 'weex' }))
  return accounts && hasConnection(accounts)
}

/** The account that is active, else the first one, which a missing flag doesn't rule out. */
export function hasConnection(accounts: readonly unknown[]): boolean {
  const fields = accounts
    .map((row) => fieldsOf(row))
    .filter((field) => ['', 'weex'].includes(field.line('exchange').toLowerCase()))
  const field = fields.find((it) => it.value('is_active') === true) ?? fields[0]
  return Boolean(field?.id('id', 'account_id')) && field?.value('is_active') !== false
}

async function fetchAccount(): Promise<AccountValue | 'expired' | null> {
  try {
    const field = fieldsOf(unwrapData(await exchangeApi.getWeexAssets({ include_contract_pnl: true })))
    const total = field.number('total_usdt')
    if (total === null) return null
    const days = fieldsOf(field.record('contract_pnl')).list('daily_asset_stats')
    return {
      total,
      yuan: field.number('total_cny', 'total_rmb', 'cny_estimate', 'fiat_cny'),
      trend: days.slice(-TREND_DAYS).flatMap((day) => fieldsOf(day).number('value') ?? []),
    }
  } catch (error) {
    if (isWeexAuthExpired(error)) return 'expired'
    throw error
  }
}

async function fetchEarnings(): Promise<Earnings | null> {
  const field = fieldsOf(unwrapData(await strategyApi.getMyStrategyOverview()))
  const earnings = {
    running: field.number('running_strategy_count'),
    yesterdayTrades: field.number('yesterday_trade_order_count'),
    today: field.number('today_pnl'),
    total: field.number('total_pnl'),
  }
  return Object.values(earnings).some((value) => value !== null) ? earnings : null
}
