import { getToken } from '@/api/session'
import { back, pages, switchTab } from '@/platform/pages'
import { PAGES } from '@/platform/pageTable'

/**
 * Users who leave the login page without signing in go back to the last page that works without a login, or home: any
 * other page would open the login again. False if the page below is one of these, so that a plain back is enough.
 */
export function leaveSignedOut(): boolean {
  const below = pages.value.slice(0, -1)
  const target = below.map((page) => !PAGES[page.path].login).lastIndexOf(true)
  if (getToken() || target === below.length - 1) return false
  void (target < 0 ? switchTab('/pages/index/index') : back(below.length - target))
  return true
}
