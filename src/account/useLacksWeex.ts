import { computed } from 'vue'
import { currentToken } from '@/api/session'
import { useLoaded } from '@/ui/useLoaded'
import { getWeexUsdtAvailable } from './weexBalance'
import { mayBeAccepted, useWeexConnection } from './weexConnection'

/**
 * The user has no account at WEEX, or WEEX no longer accepts its authorisation. False while nobody knows. Any call to
 * WEEX learns of the latter; `check` makes one, for a screen that makes none. So does whoever sees that it was refused.
 */
export function useLacksWeex({ check = false } = {}) {
  const weex = useWeexConnection()
  async function load() {
    const accounts = await weex.load()
    if ((check || weex.status === 'expired') && mayBeAccepted())
      await getWeexUsdtAvailable().catch(() => null)
    return accounts
  }
  useLoaded(load, { about: () => weex.changes, when: () => currentToken.value !== '', later: check })
  return computed(() => weex.lacksAccount)
}
