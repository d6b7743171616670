import { computed } from 'vue'
import { currentToken } from '@/api/session'
import { useLoaded } from '@/ui/useLoaded'
import { getWeexUsdtAvailable } from './weexBalance'
import { mayBeAccepted, useWeexConnection } from './weexConnection'

/**
 * Whether the user has no account at WEEX, or WEEX no longer accepts its authorisation. False while that isn't known.
 * Any call that involves WEEX finds out about the latter. For a screen that makes no such call, `check` makes one.
 */
export function useLacksWeex({ check = false } = {}) {
  const weex = useWeexConnection()
  async function load({ force }: { force: boolean }) {
    const accounts = await weex.load({ force })
    if ((check || weex.status === 'expired') && mayBeAccepted())
      await getWeexUsdtAvailable().catch(() => null)
    return accounts
  }
  useLoaded(load, { about: () => weex.changes, when: () => currentToken.value !== '', later: check })
  return computed(() => weex.lacksAccount)
}
