import { readonly, ref, watch } from 'vue'
import { back, open, pages, redirect } from '@/platform/pages'
import { storage } from '@/platform/storage'

const TOKEN = 'token'
const REFRESH_TOKEN = 'refresh_token'
const LOGIN_PAGE = '/pages/login/index'

/** Always read from storage: a refresh replaces the token at any time. */
export const getToken = () => storage.text(TOKEN)
export const getRefreshToken = () => storage.text(REFRESH_TOKEN)

const shownToken = ref(getToken())
/** For screens: follows every login, refresh and end of the session. */
export const currentToken = readonly(shownToken)

const session = ref(0)

/**
 * The number of the session: it changes when a user signs in or out, and stays when a token is refreshed. The
 * late answer to a call of an earlier session must not touch whoever has signed in meanwhile.
 */
export const currentSession = () => session.value

let endingSession = -1

/** To be called when the user signs out: that his login has run out already is no news to him. */
export const beginSignOut = () => void (endingSession = session.value)

/** Whether the user of a session is still here, and wants to be. */
export const isPresent = (ofSession: number) => ofSession === session.value && ofSession !== endingSession

/** Keeps the tokens of a login. An empty one leaves what is stored. */
export function storeTokens(token: string, refreshToken: string): void {
  session.value++
  renewTokens(token, refreshToken)
}

/** Keeps the tokens of a refresh, in the session that goes on. */
export function renewTokens(token: string, refreshToken: string): void {
  if (token) storage.set(TOKEN, token)
  if (refreshToken) storage.set(REFRESH_TOKEN, refreshToken)
  shownToken.value = getToken()
}

/** Forgets the tokens at log-out. Whoever leaves is not asked to sign in for what was refused before. */
export function clearTokens(): void {
  session.value++
  clearTimeout(timer)
  due = Infinity
  forgetTokens()
}

/** Forgets the tokens that the service refused; other calls of that session may still be answered. */
export function forgetTokens(): void {
  storage.remove(TOKEN, REFRESH_TOKEN)
  shownToken.value = ''
}

let opening = false

/**
 * The one way to the login page, which is open once at most. A page that has done its part, such as a
 * registration, gives its place to it.
 */
export async function openLoginPage({ replace = false } = {}): Promise<void> {
  if (opening) return
  opening = true
  try {
    const index = pages.value.findIndex((page) => page.path === LOGIN_PAGE)
    const above = pages.value.length - 1 - index
    if (index < 0) await (replace ? redirect : open)(LOGIN_PAGE)
    else if (above > 0) await back(above)
  } finally {
    opening = false
  }
}

let timer: ReturnType<typeof setTimeout> | undefined
let due = Infinity
let declinedAt = -Infinity

/**
 * Opens the login page after a refused call, once its toast has been read. Of several the earliest counts. Who has
 * gone on from that page, to register for example, is on his way in already.
 */
export function openLoginPageAfter(delay: number): void {
  const at = Date.now() + delay
  if (at >= due || at - delay - declinedAt < RETURN_TIME) return
  clearTimeout(timer)
  due = at
  timer = setTimeout(() => {
    due = Infinity
    const isSigningIn = pages.value.some((page) => page.path === LOGIN_PAGE)
    if (!getToken() && !isSigningIn) void openLoginPage()
  }, delay)
}

/**
 * Who goes back from the login page comes to a page that loads again, and is refused again. That must not send
 * them straight back, or they would never get out.
 */
const RETURN_TIME = 2000

watch(
  pages,
  (now, before) => {
    const left = before.at(-1)?.path === LOGIN_PAGE && now.length < before.length
    if (left && !getToken()) declinedAt = Date.now()
  },
  { flush: 'sync' },
)
