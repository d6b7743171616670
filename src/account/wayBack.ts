import { watch } from 'vue'
import { openLoginPage } from '@/api/loginPage'
import { currentToken, getToken } from '@/api/session'
import { back, pages, type Page } from '@/platform/pages'
import { userStateVersion } from '@/session/userState'

/** The page where somebody wanted what takes a login, or where his login ran out, and whose things lay on it. */
let wanted: { pageId: number; user: number } | undefined
const want = (page?: Page) => (wanted = page && { pageId: page.id, user: userStateVersion.value })

/** For what takes a login: afterwards the user stands where he was. */
export async function openLoginOnWay(): Promise<void> {
  await openLoginPage()
  want(pages.value.at(-2))
}

watch(currentToken, (token) => token || want(pages.value.at(-1)), { flush: 'sync' })

/** Leads there after the sign-in; false when there is no such page, or when it was another user's. */
export async function goWayBack(): Promise<boolean> {
  const index = pages.value.findIndex(({ id }) => id === wanted?.pageId)
  const isHis = wanted?.user === userStateVersion.value
  const above = pages.value.length - 1 - index
  wanted = undefined
  if (index < 0 || above < 1 || !isHis) return false
  await back(above)
  return true
}

/** Whoever goes back without signing in no longer wants to. */
watch(
  pages,
  (now) => {
    if (now.at(-1)?.id === wanted?.pageId && !getToken()) wanted = undefined
  },
  { flush: 'sync' },
)
