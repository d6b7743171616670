import { authApi } from '@/api/auth'
import { currentSession } from '@/api/session'
import { pages, relaunch } from '@/platform/pages'
import { extractProfile, lacksPassword } from './loginReply'
import { getUserInfo, type Profile } from './userInfo'

export const PASSWORD_PAGE = '/pages/set-password/index'

/**
 * The profile as the service has it now. Users without a password are asked to set one, even if they got past that
 * before.
 */
export async function fetchProfile(): Promise<Profile> {
  const session = currentSession()
  const reply = await authApi.me()
  const isAsked = pages.value.some((page) => page.path === PASSWORD_PAGE)
  if (lacksPassword(reply) && !isAsked && session === currentSession()) void relaunch(PASSWORD_PAGE)
  return extractProfile(reply)
}

/** False only if the profile says so now, or else the login did. Rejects without an answer. */
export const hasPassword = async () => !lacksPassword({ ...getUserInfo(), ...(await fetchProfile()) })
