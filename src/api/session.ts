import { readonly, ref } from 'vue'
import { storage } from '@/platform/storage'

const TOKEN = 'token'
const REFRESH_TOKEN = 'refresh_token'
/** Says which login the tokens belong to. A refresh keeps it. */
const MARK = 'login_mark'

const session = ref(storage.text(MARK))

/**
 * Identifies the session: it changes with each login and log-out, not with a refresh. A late answer to a call from an
 * earlier session must not affect the next user.
 */
export const currentSession = () => session.value

/**
 * Whether another window has signed somebody in since this one started. Nothing that this window shows or sends is
 * meant for that user, so it has to start again.
 */
export function isOvertaken(): boolean {
  const mark = storage.text(MARK)
  return mark !== '' && mark !== session.value
}

const own = (key: string) => (isOvertaken() ? '' : storage.text(key))

/** Always read from storage: any window may have refreshed the token. */
export const getToken = () => own(TOKEN)
export const getRefreshToken = () => own(REFRESH_TOKEN)

const shownToken = ref(getToken())
/** For screens: follows every login, refresh and end of the session. */
export const currentToken = readonly(shownToken)

let endingSession: string | null = null

/** Call it when the user signs out, who then isn't told that the login had run out. */
export const beginSignOut = () => void (endingSession = session.value)

/** Whether the user of a session is still signed in, and isn't signing out. */
export const isPresent = (ofSession: string) => ofSession === session.value && ofSession !== endingSession

const newMark = () => crypto.getRandomValues(new Uint32Array(4)).join('-')

/** Stores the tokens of a login. An empty token keeps the stored one. */
export function storeTokens(token: string, refreshToken: string): void {
  const mark = newMark()
  // This comes before the tokens, so that no other window takes them for its own.
  storage.set(MARK, mark)
  session.value = mark
  renewTokens(token, refreshToken)
}

/** Why the user has to sign in again once the app closes; undefined if he hasn't. */
export const loginFault = () => storage.faultOf(TOKEN)

/** Stores the tokens of a refresh. The session goes on. */
export function renewTokens(token: string, refreshToken: string): void {
  if (token) storage.set(TOKEN, token)
  if (refreshToken) storage.set(REFRESH_TOKEN, refreshToken)
  shownToken.value = getToken()
}

export function clearTokens(): void {
  // The mark goes first: without it, other windows know that the login hasn't just run out.
  storage.remove(MARK, TOKEN, REFRESH_TOKEN)
  session.value = newMark()
  shownToken.value = ''
}

/** What another window has done with the login that this one still uses; null if it is still good. */
export function endedElsewhere(): 'signed out' | 'ran out' | null {
  if (shownToken.value === '' || getToken()) return null
  return storage.text(MARK) ? 'ran out' : 'signed out'
}

/** Follows another window in which the user has signed out. */
export function followLogOut(): void {
  session.value = newMark()
  shownToken.value = ''
}

/** Forgets the tokens that the service refused. Other calls of that session may still be answered. */
export function forgetTokens(): void {
  if (!isOvertaken()) storage.remove(TOKEN, REFRESH_TOKEN)
  shownToken.value = ''
}
