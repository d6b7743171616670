import { computed, watch } from 'vue'
import { storeForUser, userStateVersion } from '@/session/userState'
import { fetchWeexAssets, type WeexAssets } from '@/account/weexAssets'
import { useWeexConnection } from '@/account/weexConnection'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import { fetchEarnings, type Earnings } from '@/strategy/earnings'
import { useLoaded } from '@/ui/useLoaded'

interface Figures {
  account: WeexAssets | null
  earnings: Earnings | null
}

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
  const weex = useWeexConnection()
  const about = () => weex.changes
  const accounts = useLoaded(weex.load, { about })
  /** Null while nobody knows. */
  const hasAccount = computed(() => (weex.status === 'unknown' ? null : weex.status !== 'missing'))
  const mayHaveAccount = () => hasAccount.value ?? storage.get(HAD_ACCOUNT) !== false
  /** Another try doesn't help a connection that WEEX has ended: the account is to be connected anew. */
  const isExpired = computed(() => weex.status === 'expired')
  const account = useLoaded(fetchWeexAssets, {
    when: () => mayHaveAccount() && !isExpired.value,
    initial: last.account,
    about,
  })
  const earnings = useLoaded(fetchEarnings, { when: mayHaveAccount, initial: last.earnings, about })

  const figures = computed<Figures>(() => {
    if (hasAccount.value === false) return WITHOUT_ACCOUNT
    return { account: isExpired.value ? null : account.data, earnings: earnings.data }
  })
  const parts = computed(() => {
    if (!mayHaveAccount()) return [accounts]
    return isExpired.value ? [earnings] : [account, earnings]
  })

  const user = userStateVersion.value
  watch([hasAccount, figures], ([has, known]) => {
    // A last answer may still come while the screen of a user who has left is taken down.
    if (user !== userStateVersion.value) return
    if (has !== null) storeForUser(HAD_ACCOUNT, has)
    storeForUser(LAST_FIGURES, known)
  })

  return {
    figures,
    /** Known to be missing: nobody is sent to connect an account because an answer didn't come. */
    needsAccount: computed(() => hasAccount.value === false || isExpired.value),
    /** What shows is from the last visit. */
    old: computed(() => hasAccount.value !== false && parts.value.some((part) => part.old)),
    failed: computed(() => parts.value.some((part) => part.failed)),
    retry: () => parts.value.forEach((part) => part.failed && void part.retry()),
  }
}

function readLastFigures(): Figures {
  const last = storage.get(LAST_FIGURES)
  return isPlainObject(last) ? { ...UNKNOWN, ...last } : UNKNOWN
}
