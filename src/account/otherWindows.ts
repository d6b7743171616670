import { endSession } from '@/api/client'
import { currentSession, endedElsewhere, followLogOut, isOvertaken, isPresent } from '@/api/session'
import { closeAppSocket } from '@/api/socket'
import { renewPage } from '@/platform/pages'
import { onStoredElsewhere, withoutWriting } from '@/platform/storage'
import { reloadApp } from '@/platform/system'
import { emptyUserState } from '@/session/userState'

/** Ends the login here when it has ended in another window of the app. */
export function followOtherWindows(): void {
  onStoredElsewhere(() => {
    // Nothing that this window has started may continue for the next user.
    if (isOvertaken()) return reloadApp()
    const end = endedElsewhere()
    if (end === 'signed out') forgetUser()
    // Users who are signing out here needn't sign in again.
    else if (end && isPresent(currentSession())) endSession(true)
  })
}

function forgetUser(): void {
  closeAppSocket('logout')
  followLogOut()
  withoutWriting(emptyUserState)
  renewPage()
}
