import { watch } from 'vue'
import { openLoginPage } from '@/api/loginPage'
import { getToken } from '@/api/session'
import { back, pages } from '@/platform/pages'
import { userStateVersion } from './userState'

/** The page where somebody wanted what takes a login, and whose things lay on it. */
let wanted: { pageId: number; user: number } | undefined

/** For what takes a login: afterwards the user stands where he was. */
export async function openLoginOnWay(): Promise<void> {
  await openLoginPage()
  const page = pages.value.at(-2)
  wanted = page && { pageId: page.id, user: userStateVersion.value }
}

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

/** Who has gone back by himself has thought better of it. */
watch(
  pages,
  (now) => {
    if (now.at(-1)?.id === wanted?.pageId && !getToken()) wanted = undefined
  },
  { flush: 'sync' },
)
