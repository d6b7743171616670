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
  storeTokens,
} from '@/api/session'
import { closeAppSocket, syncSocketToken } from '@/api/socket'
import { $tr } from '@/locale'
import { extractAccessToken, extractProfile, extractRefreshToken, isNewUserReply } from './loginReply'
import { getUserId, getUserInfo, replaceUserInfo, type Profile } from './userInfo'
import { emptyUserState } from './userState'
import { SERVER_VENUE_KEYS, useExchangeStore } from './venue'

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

/** Resolves with the last known profile when the service doesn't answer. */
async function refreshProfile(): Promise<Profile> {
  const session = currentSession()
  const { venue } = exchange
  const reply = await authApi.me().catch(() => null)
  if (reply && session === currentSession()) {
    const profile = extractProfile(reply)
    // Who has switched to the other exchange meanwhile knows better than this answer.
    if (exchange.venue === venue) exchange.applyVenueProfile(profile)
    setUserInfo({ ...userInfor.value, ...profile })
  }
  return userInfor.value
}

/** The user has seen the guide, whether the service hears of it or not. */
async function markStrategyGuideCompleted(): Promise<void> {
  setUserInfo({ ...userInfor.value, strategy_guide_completed: true })
  await authApi.completeStrategyGuide().catch(() => {})
}

async function Login({ username, email, jobNumber, password, rememberMe }: Credentials): Promise<Profile> {
  const name = username || email || jobNumber || ''
  return enter(await authApi.login({ username: name, password, remember_me: Boolean(rememberMe) }))
}

async function SmsLogin(phone: string, code: string): Promise<Profile> {
  const reply = await authApi.smsLogin({ phone, code })
  return { ...(await enter(reply)), is_new_user: isNewUserReply(reply) }
}

async function OneClickLogin(loginToken: string, openid: string): Promise<Profile> {
  const reply = await authApi.oneClickLogin({ login_token: loginToken, openid })
  return { ...(await enter(reply)), is_new_user: isNewUserReply(reply) }
}

async function enter(reply: unknown): Promise<Profile> {
  const token = extractAccessToken(reply)
  if (!token) throw new CallError($tr('utils_errorcode_utils_text8'))
  const profile = extractProfile(reply)
  // Where the last login ran out, its user's things are still here: nobody else may find them.
  if (isStranger(profile)) leave()
  storeTokens(token, extractRefreshToken(reply))
  syncSocketToken()
  setUserInfo(profile)
  return refreshProfile()
}

function isStranger(profile: Profile): boolean {
  const isSame = getUserId() !== '' && getUserId() === getUserId(profile)
  return !isSame && Object.keys(userInfor.value).length > 0
}

const login = reactive({
  token,
  userInfor,
  setUserInfo,
  refreshProfile,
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
}

async function FedLogOut(): Promise<void> {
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
