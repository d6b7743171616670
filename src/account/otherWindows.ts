import { followLogOut, isLeftBehind, isOvertaken } from '@/api/session'
import { closeAppSocket } from '@/api/socket'
import { renewPage } from '@/platform/pages'
import { onStoredElsewhere, withoutWriting } from '@/platform/storage'
import { reloadApp } from '@/platform/system'
import { emptyUserState } from '@/session/userState'

/** Lets go of a user whom another window of the app has signed out. */
export function followOtherWindows(): void {
  onStoredElsewhere(() => {
    // Under the next user nothing that this window has begun may go on.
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
