import { expect, test, vi } from 'vitest'
import { clearTokens, storeTokens } from '@/api/session'
import { back, switchTab } from '@/platform/pages'
import { createPage, showPages } from '@/platform/pageStack'
import type { PagePath } from '@/platform/pageTable'
import { leaveSignedOut } from './signedOut'

vi.mock('@/platform/pages')

const PROFILE = '/pages/mine/profile'
const MARKET = '/pages/market/index'

test.each<[string, PagePath[], number[][], string[][]]>([
  ['back to a page that works signed out', [PROFILE, MARKET], [], []],
  ['nowhere by itself: the arrow goes home, the browser goes back', [], [], []],
  ['past the pages that are only his', [MARKET, PROFILE, '/pages/mine/address-list'], [[3]], []],
  ['home when there are only such pages', [PROFILE], [], [['/pages/index/index']]],
])('who leaves the login page signed out comes %s', (_, below, backs, tabs) => {
  vi.clearAllMocks()
  clearTokens()
  const paths: PagePath[] = [...below, '/pages/login/index']
  showPages(
    paths.map((path, position) => createPage(path, {}, position)),
    'none',
  )
  expect(leaveSignedOut()).toBe(backs.length + tabs.length > 0)
  expect(vi.mocked(back).mock.calls).toEqual(backs)
  expect(vi.mocked(switchTab).mock.calls).toEqual(tabs)

  storeTokens('token', '')
  expect(leaveSignedOut()).toBe(false)
})
