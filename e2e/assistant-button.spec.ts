/*
 * Opens each listed address at its venue and checks, at three widths, that no control is centred
 * in the strip at the right edge where the floating button rests. One test is made per address, so
 * a failure names the page, and the list of offending controls is what the comparison with an
 * empty array prints. The measuring runs inside the browser, in controlsUnderButton, after the
 * page has gone quiet.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const WIDTHS = [320, 375, 390]

/** Where the button shows, with the content that fills each page. */
const PAGES = {
  weex: [
    '/',
    '/pages/strategy/index',
    '/pages/strategy/personal-strategy',
    '/pages/mine/index',
    '/pages/strategy/detail?id=2001',
    '/pages/strategy/my-strategy-detail?id=7001',
    '/pages/strategy/start-strategy?id=2004',
    '/pages/strategy/create-strategy',
    '/pages/strategy/edit-strategy?id=7004',
    '/pages/strategy/martingale-edit?id=7007',
    '/pages/strategy/range-grid-edit?id=7008',
    '/pages/strategy/range-grid-backtest?id=7008',
    '/pages/strategy/import-pine',
    '/pages/strategy/sharing-strategy?id=7008',
    '/pages/strategy/recent-trades?id=2001',
    '/pages/strategy/position-profits',
    '/pages/strategy/backtest?strategyId=7001',
    '/pages/strategy/backtest-history?strategyId=7001',
    '/pages/strategy/signal-records?id=7001',
    '/pages/market/index',
    '/pages/market/detail?pair=BTC%2FUSDT',
    '/pages/market-news/index',
    '/pages/index/search',
    '/pages/activity/index',
    '/pages/activity/tasks',
    '/pages/campaign/first-run/index',
    '/pages/mine/personal-center',
    '/pages/mine/favorites',
    '/pages/mine/address-list',
    '/pages/mine/address-edit',
    '/pages/mine/profile',
    '/pages/mine/change-password',
    '/pages/mine/partner-apply',
    '/pages/mine/help-center',
    '/pages/mine/feedback',
    '/pages/mine/tutorial',
    '/pages/mine/tutorial-quick',
    '/pages/mine/tutorial-videos',
    '/pages/mine/settings',
    '/pages/mine/notification-settings',
    '/pages/mine/message-center',
    '/pages/mine/about-us',
    '/pages/mine/positions',
    '/pages/mine/positions?tab=historyOrders',
    '/pages/mine/pnl-analysis',
    '/pages/mine/yesterday-orders',
    '/pages/growth/index',
    '/pages/growth/leaderboard',
    '/pages/growth/ai-tutorial',
  ],
  bitget: [
    '/',
    '/pages/strategy/index',
    '/pages/strategy/personal-strategy',
    '/pages/mine/index',
    '/pages/strategy/detail-bg?bg_strategy_id=2001',
    '/pages/strategy/my-strategy-detail-bg?instance_id=bgi-1001',
    '/pages/mine/bitget-positions',
    '/pages/mine/bitget-audit-logs',
  ],
}

for (const venue of ['weex', 'bitget'] as const) {
  for (const address of PAGES[venue]) {
    test(`the assistant's button lies on no control of ${address} at ${venue}`, async ({ page, signIn }) => {
      await signIn(venue === 'bitget' ? venue : null)
      await page.goto(address)
      await expect(page.locator('.fab')).toBeVisible()
      // Controls that arrive with the data would be missed if the page were measured earlier.
      await page.waitForLoadState('networkidle')
      for (const width of WIDTHS) {
        // The page is resized without a reload, so its content stays and merely the layout
        // changes.
        await page.setViewportSize({ width, height: 667 })
        expect(await controlsUnderButton(page), `at ${width} px`).toEqual([])
      }
    })
  }
}

/** Along the whole edge where the button rests, because pages scroll. */
const controlsUnderButton = (page: Page) =>
  page.evaluate(async () => {
    // The first frame callback runs before the new size is painted. The second comes a frame
    // later, when the layout for this width has settled.
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))
    const button = document.querySelector('.fab')!
    // The strip is as wide as the button. If that were 56 px on a screen of 375 px, it would begin
    // at 319: a control from 300 to 370 has its middle at 335 and is reported, while a row over
    // the full width has it at 187.5 and is not.
    const edge = innerWidth - button.clientWidth
    // Climbs through the ancestors up to the root. A control in a row that scrolls sideways is
    // left out, since the user can move it away from the button.
    const scrollsSideways = (element: Element): boolean => {
      const parent = element.parentElement
      if (!parent) return false
      // Both conditions are needed: content wider than its box, and a style that lets the user
      // scroll it. Overflow that is merely hidden does not count.
      const isScroller =
        parent.scrollWidth > parent.clientWidth && /auto|scroll/.test(getComputedStyle(parent).overflowX)
      return isScroller || scrollsSideways(parent)
    }
    const controls = 'a, button, input, select, textarea, [role="button"], [role="switch"], [role="tab"]'
    return [...document.querySelectorAll(controls)]
      .filter((control) => {
        // Top and bottom are not read: scrolling can bring a control to any height, so its
        // horizontal place decides.
        const { left, width, height } = control.getBoundingClientRect()
        const middle = left + width / 2
        const isUnder = middle >= edge && middle <= innerWidth
        // A control without an area cannot be hit and is skipped, as is the button itself, which
        // matches the selector list if it is a button or has that role.
        return isUnder && width * height > 0 && control !== button && !scrollsSideways(control)
      })
      .map((control) => control.getAttribute('aria-label') || control.textContent || control.className)
  })
