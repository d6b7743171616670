import { watch } from 'vue'
import { back, open, pages, redirect } from '@/platform/pages'
import { currentSession, getToken } from './session'

const LOGIN_PAGE = '/pages/login/index'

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

/** Whoever has left or come in since is not asked to sign in for what was refused before. */
watch(
  currentSession,
  () => {
    clearTimeout(timer)
    due = Infinity
  },
  { flush: 'sync' },
)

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
