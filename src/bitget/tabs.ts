import { useExchangeStore } from '@/session/venue'
import { switchTab } from '@/platform/pages'
import { goToMyStrategies } from '@/strategy/tabRequests'

/*
 * A link may have led to a strategy of Bitget while the user trades elsewhere. What he does there shows on the tabs of
 * Bitget alone.
 */

export function goToInstances(): Promise<boolean> {
  useExchangeStore().chooseVenue('bitget')
  return goToMyStrategies()
}

/** Where accounts are bound. */
export function goToAccounts(): Promise<boolean> {
  useExchangeStore().chooseVenue('bitget')
  return switchTab('/pages/mine/index')
}
