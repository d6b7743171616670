import { onScopeDispose, watch } from 'vue'
import { onOnline } from '@/platform/network'

/** Tries again what has failed once the network is back. */
export function useNetworkRetry(state: () => { loading: unknown; failed: unknown }, retry: () => void): void {
  // A call that was on its way when the network came back may have been sent without one, and fails only now. The
  // first one after that often comes too early as well.
  let triesLeft = 0
  const retryIfFailed = () => {
    const { loading, failed } = state()
    if (loading) return
    if (!failed) triesLeft = 0
    if (!triesLeft) return
    triesLeft--
    retry()
  }
  watch(() => Boolean(state().loading), retryIfFailed)
  onScopeDispose(
    onOnline(() => {
      triesLeft = state().loading ? 1 : 2
      retryIfFailed()
    }),
  )
}
