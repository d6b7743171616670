import { computed, reactive } from 'vue'
import { authApi } from '@/api/auth'
import { CallError } from '@/api/failure'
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
import { extractAccessToken, extractProfile, extractRefreshToken, lacksPassword } from '@/session/loginReply'
import { fetchProfile } from '@/session/missingPassword'
import {
  getUserId,
  getUserInfo,
  isVisitor,
  mayFindUserState,
  noteUser,
  replaceUserInfo,
  type Profile,
} from '@/session/userInfo'
import { emptyUserState } from '@/session/userState'
import { SERVER_VENUE_KEYS, useExchangeStore } from '@/session/venue'

export interface Credentials {
  username?: string
  email?: string
  jobNumber?: string
  password: string
  rememberMe?: boolean
}

/** Members of a login reply that are no part of the profile: the tokens have a place of their own. */
// prettier-ignore
const TOKEN_KEYS = ['access_token', 'accessToken', 'refresh_token', 'refreshToken', 'token', 'jwt', 'result', 'data']
const NOT_STORED = [...TOKEN_KEYS, ...SERVER_VENUE_KEYS]

/** How long a log-out waits for the service, in ms. */
const LOGOUT_PATIENCE = 5000

const exchange = useExchangeStore()
const token = computed(() => currentToken.value)
const userInfor = computed(getUserInfo)

/** Rises with each change that a screen makes: a profile that was asked for before doesn't know of it. */
let changes = 0

/** Resolves with the last known profile when the service doesn't answer. */
async function refreshProfile(): Promise<Profile> {
  const session = currentSession()
  const asked = changes
  const adoptVenue = exchange.expectProfile()
  const profile = await fetchProfile().catch(() => null)
  if (profile && session === currentSession()) {
    adoptVenue(profile)
    if (asked === changes) setUserInfo({ ...userInfor.value, ...profile })
  }
  return userInfor.value
}

/**
 * Has the service change the profile, and takes over what has come of it: the changed members, and the rest of the
 * profile when the reply brings it. Rejects when nothing was changed.
 */
async function changeProfile(members: Profile, send: () => Promise<unknown>): Promise<void> {
  const session = currentSession()
  const asked = changes
  const profile = extractProfile(await send())
  if (session !== currentSession()) return
  const isNewest = asked === changes
  noteChange({ ...members, ...(isNewest && profile) })
  // Another change came between: the reply may not know of it.
  if (!isNewest) await refreshProfile()
}

function noteChange(members: Profile): void {
  changes++
  setUserInfo({ ...userInfor.value, ...members })
}

/** The user has seen the guide, whether the service hears of it or not. Who isn't signed in has no profile to note it. */
async function markStrategyGuideCompleted(): Promise<void> {
  if (!getToken()) return
  noteChange({ strategy_guide_completed: true })
  await authApi.completeStrategyGuide().catch(() => {})
}

async function Login({ username, email, jobNumber, password, rememberMe }: Credentials): Promise<Profile> {
  const name = username || email || jobNumber || ''
  return enter(await authApi.login({ username: name, password, remember_me: Boolean(rememberMe) }))
}

const SmsLogin = async (phone: string, code: string) => enter(await authApi.smsLogin({ phone, code }))

const OneClickLogin = async (loginToken: string, openid: string) =>
  enter(await authApi.oneClickLogin({ login_token: loginToken, openid }))

/** Resolves with the profile; `need_set_password` says whether the user still has to set one. */
async function enter(reply: unknown): Promise<Profile> {
  const token = extractAccessToken(reply)
  if (!token) throw new CallError($tr('utils_errorcode_utils_text8'))
  // A login reply need not say who has signed in. His tokens are kept only when it is known.
  const fresh = await authApi.me(token).catch(() => null)
  const profile = { ...extractProfile(reply), ...extractProfile(fresh) }
  // After a login has run out, what belongs to its user is still here. Nobody else may find it.
  if (!mayFindUserState(profile)) leave()
  // Whoever signs in on the way from a form finds what he has typed there.
  else if (isVisitor()) forgetFormDrafts(pages.value.map(({ path }) => path))
  storeTokens(token, extractRefreshToken(reply))
  syncSocketToken()
  exchange.applyVenueProfile(profile)
  setUserInfo(profile)
  return { ...userInfor.value, need_set_password: [reply, fresh].some(lacksPassword) }
}

const login = reactive({
  token,
  userInfor,
  setUserInfo,
  refreshProfile,
  changeProfile,
  markStrategyGuideCompleted,
  Login,
  SmsLogin,
  OneClickLogin,
  FedLogOut,
})

/** Who is signed in, and the ways in and out. */
export const useCounterStore = () => login

function setUserInfo(profile: Profile): void {
  const kept = Object.entries(profile).filter(([name]) => !NOT_STORED.includes(name))
  replaceUserInfo(Object.fromEntries(kept))
  noteUser(getUserId(profile))
}

async function FedLogOut(): Promise<void> {
  // What is stored now belongs to whoever has signed in in another window.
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
  // Also while a log-out waited, a screen may have opened it again in the old user's name.
  closeAppSocket('logout')
  clearTokens()
  emptyUserState()
}
