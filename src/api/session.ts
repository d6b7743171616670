import { readonly, ref } from 'vue'
import { storage } from '@/platform/storage'

const TOKEN = 'token'
const REFRESH_TOKEN = 'refresh_token'
/** Tells which login the tokens belong to. A refresh keeps it. */
const MARK = 'login_mark'

const session = ref(storage.text(MARK))

/**
 * Names the session: another one after each login and log-out, the same after a refresh. The late answer to a call
 * of an earlier session must not touch whoever has signed in meanwhile.
 */
export const currentSession = () => session.value

/**
 * Whether another window has signed somebody in since this one began. What this window shows and sends is not meant
 * for him: it has to start anew.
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

/** To be called when the user signs out: he is not told then that his login had run out. */
export const beginSignOut = () => void (endingSession = session.value)

/** Whether the user of a session is still here, and wants to be. */
export const isPresent = (ofSession: string) => ofSession === session.value && ofSession !== endingSession

const newMark = () => crypto.getRandomValues(new Uint32Array(4)).join('-')

/** Keeps the tokens of a login. An empty one leaves what is stored. */
export function storeTokens(token: string, refreshToken: string): void {
  const mark = newMark()
  // Before the tokens, so that no other window takes them for its own.
  storage.set(MARK, mark)
  session.value = mark
  renewTokens(token, refreshToken)
}

/** Keeps the tokens of a refresh, in the session that goes on. */
export function renewTokens(token: string, refreshToken: string): void {
  if (token) storage.set(TOKEN, token)
  if (refreshToken) storage.set(REFRESH_TOKEN, refreshToken)
  shownToken.value = getToken()
}

/** Forgets the tokens at log-out. */
export function clearTokens(): void {
  storage.remove(TOKEN, REFRESH_TOKEN, MARK)
  session.value = newMark()
  shownToken.value = ''
}

/** Whether another window has taken the login away that this one still goes by. */
export const isLeftBehind = () => shownToken.value !== '' && !getToken()

/** Follows another window, whose user has left or whose login has ended there. */
export function followLogOut(): void {
  session.value = storage.text(MARK) || newMark()
  shownToken.value = ''
}

/** Forgets the tokens that the service refused; other calls of that session may still be answered. */
export function forgetTokens(): void {
  if (!isOvertaken()) storage.remove(TOKEN, REFRESH_TOKEN)
  shownToken.value = ''
}
