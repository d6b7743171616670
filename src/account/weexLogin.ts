import { belongsToUser } from '@/session/userState'
import { useExchangeStore } from '@/session/venue'
import { goToProfileOnWay } from './wayBack'
import { useWeexConnection } from './weexConnection'

let isWanted = false
belongsToUser(() => (isWanted = false))

/** Goes to the profile tab, from any screen, where users connect their account at WEEX. */
export function goToWeexAccount(): Promise<boolean> {
  useExchangeStore().chooseVenue('weex')
  return goToProfileOnWay()
}

/** The same place, with the code for logging in at WEEX open. */
export function goToWeexLogin(): Promise<boolean> {
  isWanted = true
  return goToWeexAccount()
}

/** For the button that leads there: renew the authorisation, or connect an account. */
export const weexLoginText = () =>
  useWeexConnection().status === 'expired' ? 'mine_index_pages_text63' : 'utils_exchangegate_utils_text3'

/** Whether the user came to the profile tab for that. True only once. */
export function takeWeexLogin(): boolean {
  const wasWanted = isWanted
  isWanted = false
  return wasWanted
}
