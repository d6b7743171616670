import { watch } from 'vue'
import { openLoginPage } from '@/api/loginPage'
import { currentToken, getToken } from '@/api/session'
import { back, backBeforeReload, pages, pageUrl, reopen, switchTab, type Page } from '@/platform/pages'
import { readPageUrl } from '@/platform/pageTable'
import { storage } from '@/platform/storage'
import { storeForUser, userStateVersion } from '@/session/userState'
import { endWeexVisit } from '@/session/weexVisit'

/*
 * Users who are sent elsewhere to sign in, or to bind an account at an exchange, are led back afterwards. Nothing
 * starts by itself there.
 */

/** The page where somebody needed a login or where the login ran out, and whose data was on it. */
let wanted: { pageId: number; user: number } | undefined
const want = (page?: Page) => (wanted = page && { pageId: page.id, user: userStateVersion.value })

/** For anything that needs a login. */
export async function openLoginOnWay(): Promise<void> {
  await openLoginPage()
  want(pages.value.at(-2))
}

watch(currentToken, (token) => token || want(pages.value.at(-1)), { flush: 'sync' })

/** After signing in. False if there is no such page, or if it belonged to another user. */
export async function goBackSignedIn(): Promise<boolean> {
  const index = pages.value.findIndex(({ id }) => id === wanted?.pageId)
  const isHis = wanted?.user === userStateVersion.value
  const above = pages.value.length - 1 - index
  wanted = undefined
  if (index < 0 || above < 1 || !isHis) return goBackReloaded()
  await back(above)
  return true
}

/** If the login page was loaded again, only the browser knows what was below. */
async function goBackReloaded(): Promise<boolean> {
  while (await backBeforeReload()) if (pages.value.at(-1)?.path !== '/pages/login/index') return true
  return false
}

const PROFILE = '/pages/mine/index'
/**
 * The pages from which the user was sent to the profile tab, the lowest first. They had to close for it. The phone may
 * also close the whole app, while the user is in the exchange's.
 */
const CLOSED = 'way_back'

/** For anything that needs an account: users bind it on the profile tab. */
export function goToProfileOnWay(): Promise<boolean> {
  // Somebody who has to take the assessment first still wants to return to where he came from.
  if (!storage.get(CLOSED))
    storeForUser(
      CLOSED,
      pages.value.map(({ path, query }) => pageUrl(path, query)),
    )
  return switchTab(PROFILE)
}

/** After binding an account. Users who came to the profile tab by themselves stay there. */
export async function goBackBound(): Promise<void> {
  const closed = storage.get(CLOSED)
  storage.remove(CLOSED)
  const urls = (Array.isArray(closed) ? closed : []).flatMap((url) => readPageUrl(String(url)) ?? [])
  if (!urls.length) return
  await reopen(urls)
  endWeexVisit()
}

/** Users who have gone elsewhere by themselves no longer want to return. */
watch(
  pages,
  (now) => {
    if (now.at(-1)?.id === wanted?.pageId && !getToken()) wanted = undefined
    if (now.length && !now.some(({ path }) => path === PROFILE)) storage.remove(CLOSED)
  },
  { flush: 'sync', immediate: true },
)
