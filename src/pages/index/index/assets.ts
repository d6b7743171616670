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

/**
 * The figures of the asset card, each shown as soon as it is there. What the account is worth doesn't wait for the
 * question whether there is one, unless there was none the last time; until they come, those of the last visit show.
 * What the strategies earn is the service's to know, with an account and without.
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
  const earnings = useLoaded(fetchEarnings, { initial: last.earnings, about })

  const figures = computed<Figures>(() => ({
    account: weex.lacksAccount ? null : account.data,
    earnings: earnings.data,
  }))
  const parts = computed(() => {
    if (!mayHaveAccount()) return [accounts, earnings]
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
    needsAccount: computed(() => weex.lacksAccount),
    /** What shows is from the last visit. */
    old: computed(() => parts.value.some((part) => part.old)),
    failed: computed(() => parts.value.some(({ view }) => view === 'failed')),
    retry: () => parts.value.forEach((part) => part.failed && void part.retry()),
  }
}

function readLastFigures(): Figures {
  const last = storage.get(LAST_FIGURES)
  return isPlainObject(last) ? { ...UNKNOWN, ...last } : UNKNOWN
}
