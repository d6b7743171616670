/*
 * Drives visits through the page stack, the way the app ends them. Each test starts with a
 * signed-in Bitget user whose profile tab is open and whose visit is running, then moves between
 * pages and reads the venue. The watcher on the pages runs synchronously, so each expectation can
 * follow its navigation without waiting.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { authApi } from '@/api/auth'
import { storeTokens } from '@/api/session'
import { createPage, showPages } from '@/platform/pageStack'
import type { PagePath } from '@/platform/pageTable'
import { bringUserStateBack, emptyUserState, putUserStateAway } from './userState'
import { useExchangeStore } from './venue'
import { visitWeex } from './weexVisit'

vi.mock('@/api/auth')

const exchange = useExchangeStore()
const goTo = (...paths: PagePath[]) =>
  showPages(
    paths.map((path, at) => createPage(path, {}, at)),
    'none',
  )

beforeEach(() => {
  emptyUserState()
  storeTokens('token', '')
  goTo('/pages/activity/index')
  exchange.applyVenueProfile({ current_venue: 'bitget' })
  // This comes after the activity page has been shown: a page change without the profile tab ends
  // a visit, so an earlier call would be undone before the tab opens.
  visitWeex()
  goTo('/pages/mine/index')
  // Forgets calls made during the setup, so that a test counts only its own.
  vi.mocked(authApi.updateVenue).mockClear()
})

test('a visit lasts while the profile tab is open, and the service hears nothing of it', () => {
  // The profile tab now lies beneath another page. It is still in the stack, which is enough for
  // the visit to go on.
  goTo('/pages/mine/index', '/pages/assessment/question')
  expect(exchange.venue).toBe('weex')
  goTo('/pages/index/index')
  expect(exchange.venue).toBe('bitget')
  // Leaving has removed the stored mark as well, so reopening the tab doesn't revive the visit.
  goTo('/pages/mine/index')
  expect(exchange.venue).toBe('bitget')
  expect(authApi.updateVenue).not.toHaveBeenCalled()
})

test.each([
  ['a choice of WEEX makes it his own', () => exchange.chooseVenue('weex'), 'weex'],
  ['so does one on another phone', () => exchange.applyVenueProfile({ current_venue: 'weex' }), 'weex'],
  ['a choice of Bitget ends it', () => exchange.chooseVenue('bitget'), 'bitget'],
  ['a log-out ends it', emptyUserState, 'weex'],
])('%s', (_, change, venue) => {
  change()
  // Each row is judged after the tab has gone, when a visit can no longer supply WEEX.
  goTo('/pages/index/index')
  expect(exchange.venue).toBe(venue)
})

test('a login that runs out in the meantime interrupts it', () => {
  putUserStateAway()
  bringUserStateBack(() => true)
  expect(exchange.venue).toBe('weex')
  goTo('/pages/index/index')
  // WEEX alone would prove little, as the log-out row ends on it too. Bitget here shows that the
  // user's own venue came back as well.
  expect(exchange.venue).toBe('bitget')
})
