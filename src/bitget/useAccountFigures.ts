import { computed, reactive, ref, watchEffect } from 'vue'
import { useLoaded } from '@/ui/useLoaded'
import { usePoll } from '@/ui/usePoll'
import { bitgetAccounts, useBitgetAccounts } from './accounts'
import { runsOverview } from './overview'
import { fetchPortfolio } from './portfolio'

/**
 * The worth of the current account, and what the user's strategies do. `live` keeps this up to date while it is in
 * sight.
 */
export function useAccountFigures({ live = false } = {}) {
  const bitget = useBitgetAccounts()
  const isBound = () => bitget.isBound === true
  const accounts = useLoaded(bitgetAccounts.get)
  const runs = useLoaded(runsOverview.get)
  const portfolio = useLoaded(() => fetchPortfolio(bitget.credentialId), {
    when: isBound,
    about: () => bitget.credentialId,
  })
  usePoll(() => portfolio.reload(), { every: 10_000, when: () => live && isBound() })
  usePoll(() => runs.reload(), { every: 30_000, when: () => live })
  usePoll(() => accounts.reload(), { every: 60_000, when: () => live })

  const parts = computed(() => (isBound() ? [accounts, runs, portfolio] : [accounts, runs]))
  /** Stays true during another try. */
  const failed = ref(false)
  watchEffect(() => {
    if (parts.value.every((part) => !part.loading))
      failed.value = parts.value.some(({ view }) => view === 'failed')
  })

  return reactive({
    /** Null if unknown, or if there is no account to trade on. */
    portfolio: computed(() => (isBound() ? portfolio.data : null)),
    runs: computed(() => runs.data),
    /** Some of it couldn't be loaded. */
    failed,
    retry: () => parts.value.forEach((part) => part.failed && void part.retry()),
  })
}
