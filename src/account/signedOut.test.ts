/*
 * Puts the login page on top of various stacks and checks where leaving it signed out leads. The
 * result must be true exactly when a navigation was started, since false leaves the plain step
 * back to the caller.
 */
import { expect, test, vi } from 'vitest'
import { clearTokens, storeTokens } from '@/api/session'
import { back, switchTab } from '@/platform/pages'
import { createPage, showPages } from '@/platform/pageStack'
import type { PagePath } from '@/platform/pageTable'
import { leaveSignedOut } from './signedOut'

vi.mock('@/platform/pages')

const PROFILE = '/pages/mine/profile'
const MARKET = '/pages/market/index'

// The last two columns are the expected arguments of `back` and `switchTab`. With the market
// lowest of three pages below, 3 − 0 = 3 steps lead to it.
test.each<[string, PagePath[], boolean, number[][], string[][]]>([
  ['back to a page that works signed out', [PROFILE, MARKET], false, [], []],
  ['back with the browser from the only page', [], true, [], []],
  ['home with the arrow of the only page', [], false, [], [['/pages/index/index']]],
  ['past the pages that are only his', [MARKET, PROFILE, '/pages/mine/address-list'], false, [[3]], []],
  ['home when there are only such pages', [PROFILE], false, [], [['/pages/index/index']]],
])('who leaves the login page signed out comes %s', (_, below, byBrowser, backs, tabs) => {
  vi.clearAllMocks()
  clearTokens()
  const paths: PagePath[] = [...below, '/pages/login/index']
  showPages(
    paths.map((path, position) => createPage(path, {}, position)),
    'none',
  )
  expect(leaveSignedOut(byBrowser)).toBe(backs.length + tabs.length > 0)
  expect(vi.mocked(back).mock.calls).toEqual(backs)
  expect(vi.mocked(switchTab).mock.calls).toEqual(tabs)

  // With a token, nothing is redirected, whatever lies below.
  storeTokens('token', '')
  expect(leaveSignedOut(byBrowser)).toBe(false)
})
