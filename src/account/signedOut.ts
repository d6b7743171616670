import { getToken } from '@/api/session'
import { back, pages, switchTab } from '@/platform/pages'

/** Pages that show only what belongs to a user: the beginnings of their paths. */
const OWN_PAGES = [
  'set-password/',
  'first-login/',
  'assessment/',
  'activity/tasks',
  'growth/index',
  'growth/leaderboard',
  'strategy/my-strategy-detail',
  'strategy/bitget-instance-records',
  'strategy/martingale-edit',
  'strategy/range-grid-edit',
  'strategy/edit-strategy',
  'strategy/position-profits',
  'strategy/sharing-strategy',
  'mine/profile',
  'mine/favorites',
  'mine/address-',
  'mine/notification-settings',
  'mine/change-password',
  'mine/message-',
  'mine/positions',
  'mine/bitget-',
  'mine/pnl-analysis',
  'mine/yesterday-orders',
  'mine/order-detail',
].map((path) => `/pages/${path}`)

const worksSignedOut = (path: string) => !OWN_PAGES.some((own) => path.startsWith(own))

/**
 * Who leaves the login page without signing in comes to a page that shows something to him, or home: one that
 * asks for the login at once would keep him for ever. False when the page below is such a one already.
 */
export function leaveSignedOut(): boolean {
  const below = pages.value.slice(0, -1)
  const target = below.map((page) => worksSignedOut(page.path)).lastIndexOf(true)
  if (getToken() || target === below.length - 1) return false
  void (target < 0 ? switchTab('/pages/index/index') : back(below.length - target))
  return true
}
