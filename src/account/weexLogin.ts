import { switchTab } from '@/platform/pages'
import { belongsToUser } from '@/session/userState'
import { useExchangeStore } from '@/session/venue'
import { useWeexConnection } from './weexConnection'

let isWanted = false
belongsToUser(() => (isWanted = false))

/** From any screen to the profile tab, where the code to log in at WEEX with opens by itself. */
export function goToWeexLogin(): Promise<boolean> {
  isWanted = true
  useExchangeStore().chooseVenue('weex')
  return switchTab('/pages/mine/index')
}

/** What leads there says that an authorisation is renewed, or an account connected. */
export const weexLoginText = () =>
  useWeexConnection().status === 'expired' ? 'mine_index_pages_text63' : 'utils_exchangegate_utils_text3'

/** Whether the user was sent to the profile tab for that; once. */
export function takeWeexLogin(): boolean {
  const wasWanted = isWanted
  isWanted = false
  return wasWanted
}
