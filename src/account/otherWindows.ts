import { computed } from 'vue'
import { currentToken, getToken, isOvertaken } from '@/api/session'
import { onStoredElsewhere } from '@/platform/storage'
import { reloadApp } from '@/platform/system'
import { getUserId } from './userInfo'

/**
 * Starts the app anew when another of its windows has signed a user out or in: what this one shows belongs to the
 * user of before.
 */
export function followOtherWindows(): void {
  /** As this window knows it; storage already holds what the other one has changed. */
  const here = computed(() => `${currentToken.value !== ''} ${getUserId()}`)
  void here.value
  onStoredElsewhere(() => {
    if (isOvertaken() || here.value !== `${getToken() !== ''} ${getUserId()}`) reloadApp()
  })
}
