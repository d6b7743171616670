import { useWeexConnection } from '@/account/weexConnection'
import { useLoaded } from '@/ui/useLoaded'
import { fetchWeexSnapshot, lastWeexSnapshot } from './snapshot'

/** Open positions and orders on the user's account, for a screen that shows them. */
export function useWeexSnapshot() {
  const weex = useWeexConnection()
  return useLoaded(fetchWeexSnapshot, { about: () => weex.changes, initial: lastWeexSnapshot() })
}
