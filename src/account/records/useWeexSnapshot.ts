import { useWeexConnection } from '@/account/weexConnection'
import { strategyDeeds } from '@/session/strategyDeeds'
import { useLoaded } from '@/ui/useLoaded'
import { usePoll } from '@/ui/usePoll'
import { fetchWeexSnapshot, lastWeexSnapshot } from './snapshot'

/**
 * Open positions and orders on the user's account, for a screen that shows them. Strategies open and close some
 * meanwhile, so this is renewed all the time.
 */
export function useWeexSnapshot() {
  const weex = useWeexConnection()
  const snapshot = useLoaded(fetchWeexSnapshot, {
    about: () => weex.changes,
    outdatedBy: strategyDeeds,
    initial: lastWeexSnapshot(),
  })
  usePoll(() => snapshot.reload(), { every: 15_000 })
  return snapshot
}
