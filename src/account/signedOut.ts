import { getToken } from '@/api/session'
import { back, pages, switchTab } from '@/platform/pages'
import { PAGES } from '@/platform/pageTable'

/**
 * Who leaves the login page without signing in goes back to the last page that works without a login, or home: any
 * other would open the login again. False when the page below is such a one, and a plain back will do.
 */
export function leaveSignedOut(): boolean {
  const below = pages.value.slice(0, -1)
  const target = below.map((page) => !PAGES[page.path].login).lastIndexOf(true)
  if (getToken() || target === below.length - 1) return false
  void (target < 0 ? switchTab('/pages/index/index') : back(below.length - target))
  return true
}
