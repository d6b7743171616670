import { watch } from 'vue'
import { toast } from '@/platform/dialogs'
import { back, open, pages, redirect } from '@/platform/pages'
import { steadyNow } from '@/platform/steadyClock'
import { currentSession, getToken } from './session'

const LOGIN_PAGE = '/pages/login/index'

let opening = false

/**
 * The only way to the login page, which is open once at most. A page that has done its job, such as a registration, is
 * replaced by it.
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
let declinedAt = -Infinity

const isSigningIn = () => pages.value.some((page) => page.path === LOGIN_PAGE)

/**
 * Says why a call was refused, and opens the login page once the user could read it. Of several calls, the first one
 * counts. Users who have gone on from the login page, for example to register, are already on their way.
 */
export function askToSignIn(why: string, delay: number): void {
  if (timer !== undefined || isSigningIn()) return
  toast(why)
  if (steadyNow() - declinedAt < RETURN_TIME) return
  timer = setTimeout(() => {
    timer = undefined
    if (!getToken() && !isSigningIn()) void openLoginPage()
  }, delay)
}

/** Users who have signed in or out in the meantime aren't asked to sign in because of an older call. */
watch(
  currentSession,
  () => {
    clearTimeout(timer)
    timer = undefined
  },
  { flush: 'sync' },
)

/**
 * Users who go back from the login page come to a page that loads again, and is refused again. That must not send them
 * straight back, or they would never get out.
 */
const RETURN_TIME = 2000

watch(
  pages,
  (now, before) => {
    const left = before.at(-1)?.path === LOGIN_PAGE && now.length < before.length
    if (left && !getToken()) declinedAt = steadyNow()
  },
  { flush: 'sync' },
)
