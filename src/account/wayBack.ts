import { watch } from 'vue'
import { openLoginPage } from '@/api/loginPage'
import { currentToken, getToken } from '@/api/session'
import { back, pages, type Page } from '@/platform/pages'
import { userStateVersion } from '@/session/userState'

/** The page where somebody needed a login or where the login ran out, and whose data was on it. */
let wanted: { pageId: number; user: number } | undefined
const want = (page?: Page) => (wanted = page && { pageId: page.id, user: userStateVersion.value })

/** For anything that needs a login: after signing in, the user is back on the same page. */
export async function openLoginOnWay(): Promise<void> {
  await openLoginPage()
  want(pages.value.at(-2))
}

watch(currentToken, (token) => token || want(pages.value.at(-1)), { flush: 'sync' })

/** Goes there after signing in. False if there is no such page, or if it belonged to another user. */
export async function goWayBack(): Promise<boolean> {
  const index = pages.value.findIndex(({ id }) => id === wanted?.pageId)
  const isHis = wanted?.user === userStateVersion.value
  const above = pages.value.length - 1 - index
  wanted = undefined
  if (index < 0 || above < 1 || !isHis) return false
  await back(above)
  return true
}

/** Users who go back without signing in no longer want to return there. */
watch(
  pages,
  (now) => {
    if (now.at(-1)?.id === wanted?.pageId && !getToken()) wanted = undefined
  },
  { flush: 'sync' },
)
