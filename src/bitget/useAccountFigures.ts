import { computed, reactive, shallowRef, watchEffect } from 'vue'
import { strategyDeeds } from '@/session/strategyDeeds'
import { useLoaded } from '@/ui/useLoaded'
import { usePoll } from '@/ui/usePoll'
import { bitgetAccounts, useBitgetAccounts } from './accounts'
import { runsOverview } from './overview'
import { fetchPortfolio } from './portfolio'

/**
 * The worth of the current account, and what the user's strategies do. While it is in sight, this is renewed once a
 * minute without a word. `live` renews it more often, and says so if that fails.
 */
export function useAccountFigures({ live = false } = {}) {
  const bitget = useBitgetAccounts()
  const isBound = () => bitget.isBound === true
  const accounts = useLoaded(bitgetAccounts.get)
  const runs = useLoaded(runsOverview.get, { outdatedBy: strategyDeeds })
  const portfolio = useLoaded(() => fetchPortfolio(bitget.credentialId), {
    when: isBound,
    about: () => bitget.credentialId,
    outdatedBy: strategyDeeds,
  })
  const silent = !live
  usePoll(() => portfolio.reload({ silent }), { every: live ? 10_000 : 60_000, when: isBound })
  usePoll(() => runs.reload({ silent }), { every: live ? 30_000 : 60_000 })
  usePoll(() => accounts.reload({ silent }), { every: 60_000 })

  const parts = computed(() => (isBound() ? [accounts, runs, portfolio] : [accounts, runs]))
  /** What couldn't be loaded. It stays so during another try. */
  const missing = shallowRef<{ error: unknown }>()
  watchEffect(() => {
    if (parts.value.some((part) => part.loading)) return
    const part = parts.value.find(({ view }) => view === 'failed')
    missing.value = part && { error: part.error }
  })

  return reactive({
    /** Null if unknown, or if there is no account to trade on. */
    portfolio: computed(() => (isBound() ? portfolio.data : null)),
    runs: computed(() => runs.data),
    /** Some of it couldn't be loaded. */
    failed: computed(() => missing.value !== undefined),
    error: computed(() => missing.value?.error),
    retry: () => parts.value.forEach((part) => part.failed && void part.retry()),
  })
}
