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
  const profile = extractProfile(reply)
  const isAsked = pages.value.some((page) => page.path === PASSWORD_PAGE)
  if (!isAsked && session === currentSession()) {
    // Perhaps only the login has said it.
    const isMissing = [reply, { ...getUserInfo(), ...profile }].some(lacksPassword)
    if (isMissing) void relaunch(PASSWORD_PAGE)
  }
  return profile
}

/** False only if the profile says so now, or else the login did. Rejects without an answer. */
export const hasPassword = async () => !lacksPassword({ ...getUserInfo(), ...(await fetchProfile()) })
