import { ref, watch } from 'vue'
import { belongsToUser } from '@/session/userState'
import { useExchangeStore } from '@/session/venue'
import { switchTab, usePage } from '@/platform/pages'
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

const wantsBinding = ref(false)
belongsToUser(() => (wantsBinding.value = false))

/** There, with the form for a key open. */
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
