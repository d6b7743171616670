import { computed, reactive } from 'vue'
import { authApi } from '@/api/auth'
import { CallError } from '@/api/failure'
import { sendOrFind } from '@/api/lostAnswer'
import {
  beginSignOut,
  clearTokens,
  currentSession,
  currentToken,
  getRefreshToken,
  getToken,
  isOvertaken,
  storeTokens,
} from '@/api/session'
import { closeAppSocket, syncSocketToken } from '@/api/socket'
import { $tr } from '@/locale'
import { pages } from '@/platform/pages'
import { reloadApp } from '@/platform/system'
import { forgetFormDrafts } from '@/session/formDraft'
import {
  extractAccessToken,
  extractProfile,
  extractRefreshToken,
  isNewUser,
  saysPassword,
} from '@/session/loginReply'
import { fetchProfile } from '@/session/missingPassword'
import {
  getUserId,
  getUserInfo,
  greetUser,
  isVisitor,
  mayFindUserState,
  noteUser,
  replaceUserInfo,
  type Profile,
} from '@/session/userInfo'
import { emptyUserState, removeStoredState } from '@/session/userState'
import { SERVER_VENUE_KEYS, useExchangeStore } from '@/session/venue'

export interface Credentials {
  username?: string
  email?: string
  jobNumber?: string
  password: string
  rememberMe?: boolean
}

/** Members of a login reply that don't belong to the profile. The tokens are stored separately. */
// prettier-ignore
const TOKEN_KEYS = ['access_token', 'accessToken', 'refresh_token', 'refreshToken', 'token', 'jwt', 'result', 'data']
const NOT_STORED = [...TOKEN_KEYS, ...SERVER_VENUE_KEYS]

/** How long a log-out waits for the service, in ms. */
const LOGOUT_PATIENCE = 5000

const exchange = useExchangeStore()

/** Goes up with each change made on a screen. A profile that was asked for before doesn't include that change. */
let changes = 0

/** If the service doesn't answer, resolves with the last known profile. */
async function refreshProfile(): Promise<Profile> {
  const session = currentSession()
  const asked = changes
  const adoptVenue = exchange.expectProfile()
  const profile = await fetchProfile().catch(() => null)
  if (profile && session === currentSession()) {
    adoptVenue(profile)
    if (asked === changes) setUserInfo({ ...getUserInfo(), ...profile })
  }
  return getUserInfo()
}

/**
 * Changes the profile at the service, and then here: the changed members, and the rest too if the reply includes it.
 * Rejects if nothing was changed. `isDone` is for a call that works only once, as with a code: if its answer is lost, the
 * profile shows whether the change was made.
 */
async function changeProfile(
  members: Profile,
  send: () => Promise<unknown>,
  isDone?: (now: Profile) => boolean,
): Promise<void> {
  const session = currentSession()
  const asked = changes
  const find = async () => {
    const now = await fetchProfile()
    return isDone?.(now) ? now : null
  }
  const profile = extractProfile(await (isDone ? sendOrFind(send, find) : send()))
  if (session !== currentSession()) return
  const isNewest = asked === changes
  noteChange({ ...members, ...(isNewest && profile) })
  // Another change has happened since, which this reply may not include.
  if (!isNewest) await refreshProfile()
}

function noteChange(members: Profile): void {
  changes++
  setUserInfo({ ...getUserInfo(), ...members })
}

/**
 * The user has seen the guide, even if the service never hears of it. Visitors have no profile in which to note that.
 */
async function markStrategyGuideCompleted(): Promise<void> {
  if (!getToken()) return
  noteChange({ strategy_guide_completed: true })
  await authApi.completeStrategyGuide().catch(() => {})
}

async function signIn({ username, email, jobNumber, password, rememberMe }: Credentials): Promise<Profile> {
  const name = username || email || jobNumber || ''
  return enter(await authApi.login({ username: name, password, remember_me: Boolean(rememberMe) }))
}

const signInBySms = async (phone: string, code: string) =>
  enterByPhone(await authApi.smsLogin({ phone, code }))

const signInByOneTap = async (loginToken: string, openid: string) =>
  enterByPhone(await authApi.oneClickLogin({ login_token: loginToken, openid }))

/** A login by phone makes an account for a new number. Unless the service says otherwise, that has no password yet. */
const enterByPhone = (reply: unknown) => enter(reply, !isNewUser(reply))

/** Resolves with the profile, in which `lacksPassword` sees whether the user still has to set a password. */
async function enter(reply: unknown, hasPassword = true): Promise<Profile> {
  const token = extractAccessToken(reply)
  if (!token) throw new CallError($tr('utils_errorcode_utils_text8'))
  // A login reply may not say who has signed in. The tokens are stored only once that is known.
  const fresh = await authApi.me(token).catch(() => null)
  const profile = {
    ...extractProfile(reply),
    ...extractProfile(fresh),
    ...(!(saysPassword(fresh) ?? saysPassword(reply) ?? hasPassword) && { need_set_password: true }),
  }
  // After a login has run out, the things of its user are still here. Nobody else may see them.
  if (!mayFindUserState(profile)) leave()
  // Users who had to sign in while filling in a form find it as they left it.
  else if (isVisitor()) forgetFormDrafts(pages.value.map(({ path }) => path))
  greetUser(profile)
  storeTokens(token, extractRefreshToken(reply))
  syncSocketToken()
  // Without the service's profile, the home tab asks again for the exchange.
  if (fresh) exchange.applyVenueProfile(profile)
  else exchange.applyServerProfile(profile)
  setUserInfo(profile)
  return getUserInfo()
}

const login = reactive({
  token: computed(() => currentToken.value),
  profile: computed(getUserInfo),
  setUserInfo,
  refreshProfile,
  changeProfile,
  markStrategyGuideCompleted,
  signIn,
  signInBySms,
  signInByOneTap,
  signOut,
})

/** The signed-in user, and how to sign in and out. */
export const useLogin = () => login

function setUserInfo(profile: Profile): void {
  const kept = Object.entries(profile).filter(([name]) => !NOT_STORED.includes(name))
  replaceUserInfo(Object.fromEntries(kept))
  noteUser(getUserId(profile))
}

async function signOut(): Promise<void> {
  // By now, the stored data belongs to the user who has signed in in another window.
  if (isOvertaken()) return reloadApp()
  const session = currentSession()
  closeAppSocket('logout')
  beginSignOut()
  if (getToken()) {
    const told = authApi.logout({ refresh_token: getRefreshToken() }).catch(() => {})
    await Promise.race([told, new Promise((resolve) => setTimeout(resolve, LOGOUT_PATIENCE))])
  }
  if (session === currentSession()) leave()
}

function leave(): void {
  // While the log-out was waiting, a screen may have opened it again for the old user.
  closeAppSocket('logout')
  // Other windows follow as soon as the tokens are gone, and would put away for later what they still find.
  removeStoredState()
  clearTokens()
  emptyUserState()
}
