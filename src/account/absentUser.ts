import { watch } from 'vue'
import { currentToken } from '@/api/session'
import { closeAppSocket } from '@/api/socket'
import { dismissDialogs } from '@/platform/dialogs'
import { pages, renewPage } from '@/platform/pages'
import type { PagePath } from '@/platform/pageTable'
import { hideUser, isAbsent } from '@/session/userInfo'

/** On the way to a login, nothing of its user shows. */
const ENTRANCE: readonly PagePath[] = [
  '/pages/login/index',
  '/pages/register/index',
  '/pages/forgot-password/index',
  '/pages/agreement/user-risk',
]

/**
 * Users whose login has run out may sign in again and go on as if nothing had happened. But if somebody goes anywhere
 * else instead, or starts the app, nobody knows who that is: from then on, he sees what a visitor sees.
 */
export function hideAbsentUser(): void {
  // What he was being asked may name his positions, and shows above the login page too.
  watch(currentToken, (token) => token || dismissDialogs(), { flush: 'sync' })
  watch(
    pages,
    (now) => {
      const path = now.at(-1)?.path
      if (!path || ENTRANCE.includes(path) || !isAbsent()) return
      closeAppSocket('logout')
      hideUser()
      renewPage()
    },
    { immediate: true },
  )
}
