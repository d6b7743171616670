import { getToken } from '@/api/session'
import { back, pages, switchTab } from '@/platform/pages'
import { PAGES } from '@/platform/pageTable'

/**
 * Users who leave the login page without signing in go back to the last page that works without a login, or home: any
 * other page would open the login again. False if the page below is one of these, so that a plain back is enough. After
 * a reload, nobody knows what is below: the arrow then leads home.
 */
export function leaveSignedOut(byBrowser: boolean): boolean {
  const below = pages.value.slice(0, -1)
  const target = below.map((page) => !PAGES[page.path].login).lastIndexOf(true)
  const isPlain = below.length ? target === below.length - 1 : byBrowser
  if (getToken() || isPlain) return false
  void (target < 0 ? switchTab('/pages/index/index') : back(below.length - target))
  return true
}
