import { computed, watch } from 'vue'
import { storeForUser, userStateVersion } from '@/session/userState'
import { fetchWeexAssets, type WeexAssets } from '@/account/weexAssets'
import { useWeexConnection } from '@/account/weexConnection'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import { strategyDeeds } from '@/session/strategyDeeds'
import { fetchEarnings, type Earnings } from '@/strategy/earnings'
import { useLoaded } from '@/ui/useLoaded'
import { usePoll } from '@/ui/usePoll'

interface Figures {
  account: WeexAssets | null
  earnings: Earnings | null
}

const HAD_ACCOUNT = 'home_had_account'
const LAST_FIGURES = 'home_last_figures'

const MINUTE = 60_000

const UNKNOWN: Figures = { account: null, earnings: null }

/**
 * The figures of the asset card. Each shows as soon as it is there; until then, those of the last visit do. The
 * account's worth doesn't wait for the answer whether there is an account, unless there was none last time. The
 * strategies' earnings come from the service, with or without an account.
 */
export function useHomeAssets() {
  const last = readLastFigures()
  const weex = useWeexConnection()
  const about = () => weex.changes
  const accounts = useLoaded(weex.load, { about })
  /** Null if it isn't known. */
  const hasAccount = computed(() => (weex.status === 'unknown' ? null : weex.status !== 'missing'))
  const mayHaveAccount = () => hasAccount.value ?? storage.get(HAD_ACCOUNT) !== false
  /** If WEEX has ended the connection, trying again doesn't help: the account has to be connected again. */
  const isExpired = computed(() => weex.status === 'expired')
  const account = useLoaded(fetchWeexAssets, {
    when: () => mayHaveAccount() && !isExpired.value,
    initial: last.account,
    about,
    outdatedBy: strategyDeeds,
  })
  const earnings = useLoaded(fetchEarnings, { initial: last.earnings, about, outdatedBy: strategyDeeds })

  const figures = computed<Figures>(() => ({
    account: weex.lacksAccount ? null : account.data,
    earnings: earnings.data,
  }))
  const parts = computed(() => {
    if (!mayHaveAccount()) return [accounts, earnings]
    return isExpired.value ? [earnings] : [account, earnings]
  })

  usePoll(() => Promise.all(parts.value.map((part) => part.reload({ silent: true }))), { every: MINUTE })

  const user = userStateVersion.value
  watch([hasAccount, figures], ([has, known]) => {
    // While the screen of a user who has signed out is being removed, a last answer may still arrive.
    if (user !== userStateVersion.value) return
    if (has !== null) storeForUser(HAD_ACCOUNT, has)
    storeForUser(LAST_FIGURES, known)
  })

  return {
    figures,
    /** Only if it is certain: nobody should be sent to connect an account just because an answer is missing. */
    needsAccount: computed(() => weex.lacksAccount),
    /** What is on screen is from the last visit. */
    old: computed(() => parts.value.some((part) => part.old)),
    failed: computed(() => parts.value.some(({ view }) => view === 'failed')),
    retry: () => parts.value.forEach((part) => part.failed && void part.retry()),
  }
}

function readLastFigures(): Figures {
  const last = storage.get(LAST_FIGURES)
  return isPlainObject(last) ? { ...UNKNOWN, ...last } : UNKNOWN
}
