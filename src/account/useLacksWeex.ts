import { computed, watch } from 'vue'
import { currentToken } from '@/api/session'
import { usePage } from '@/platform/pages'
import { hasFailedPart } from '@/ui/shownParts'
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
  const accounts = useLoaded(load, {
    about: () => weex.changes,
    when: () => currentToken.value !== '',
    later: check,
  })
  // Whatever could not be loaded may be missing because another phone has unlinked the account.
  const { visible } = usePage()
  watch(
    () => visible.value && currentToken.value !== '' && hasFailedPart(),
    (failed) => failed && void accounts.reload({ silent: true }),
  )
  return computed(() => weex.lacksAccount)
}
