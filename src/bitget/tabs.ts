import { ref, watch } from 'vue'
import { goToProfileOnWay } from '@/account/wayBack'
import { belongsToUser } from '@/session/userState'
import { useExchangeStore } from '@/session/venue'
import { usePage } from '@/platform/pages'
import { goToMyStrategies } from '@/strategy/tabRequests'

/*
 * A link may open one of Bitget's strategies while the user trades elsewhere. Anything that is done there shows only
 * on Bitget's tabs.
 */

export const goToInstances = () => goToMyStrategies('bitget')

/** Users bind their accounts there. */
export function goToAccounts(): Promise<boolean> {
  useExchangeStore().chooseVenue('bitget')
  return goToProfileOnWay()
}

const wantsBinding = ref(false)
belongsToUser(() => (wantsBinding.value = false))

/** The same place, with the form for a key open. */
export function goToBinding(): Promise<boolean> {
  wantsBinding.value = true
  return goToAccounts()
}

/** For the screen that has the form. */
export function followBindingWish(open: () => void): void {
  const { visible } = usePage()
  watch(
    () => wantsBinding.value && visible.value,
    (isWanted) => {
      if (!isWanted) return
      wantsBinding.value = false
      open()
    },
    { immediate: true },
  )
}
