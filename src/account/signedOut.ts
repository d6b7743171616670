import { getToken } from '@/api/session'
import { back, pages, switchTab } from '@/platform/pages'
import { PAGES } from '@/platform/pageTable'

/**
 * Who leaves the login page without signing in comes to a page that shows something to him, or home: one that
 * asks for the login at once would keep him for ever. False when the page below is such a one already.
 */
export function leaveSignedOut(): boolean {
  const below = pages.value.slice(0, -1)
  const target = below.map((page) => !PAGES[page.path].login).lastIndexOf(true)
  if (getToken() || target === below.length - 1) return false
  void (target < 0 ? switchTab('/pages/index/index') : back(below.length - target))
  return true
}
