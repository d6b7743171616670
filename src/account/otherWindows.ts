import { followLogOut, isLeftBehind, isOvertaken } from '@/api/session'
import { closeAppSocket } from '@/api/socket'
import { renewPage } from '@/platform/pages'
import { onStoredElsewhere, withoutWriting } from '@/platform/storage'
import { reloadApp } from '@/platform/system'
import { emptyUserState } from '@/session/userState'

/** Signs the user out here when another window of the app has done so. */
export function followOtherWindows(): void {
  onStoredElsewhere(() => {
    // Nothing that this window has started may continue for the next user.
    if (isOvertaken()) reloadApp()
    else if (isLeftBehind()) forgetUser()
  })
}

function forgetUser(): void {
  closeAppSocket('logout')
  followLogOut()
  withoutWriting(emptyUserState)
  renewPage()
}
