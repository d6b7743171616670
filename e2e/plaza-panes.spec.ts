/*
 * Checks how the plaza moves and remembers: panes side by side under category tabs, with scroll
 * positions of their own, lists that are refreshed, and a promotion that appears over them. The
 * shared locators look at the pane that isn't inert, so the same expression means another pane
 * after a swipe or a tap on a tab. The clock, the routes and the scenario fixture control when
 * answers arrive. Waits before a check matter here, since an element that hasn't come yet also
 * counts as hidden.
 */
import type { Page, Route } from '@playwright/test'
import { expect, test } from './fixtures'
import { moveFingers, REST, touchScreen } from './touch'

const PLAZA = '/pages/strategy/index'

const shown = (page: Page) => page.locator('.page:not([inert])')
/**
 * The panes are direct children of the pager, and those out of sight are inert. The result is
 * worked out at each use, not once.
 */
const pane = (page: Page) => shown(page).locator('.pager > :not([inert]) .scroll-pane')
const cards = (page: Page) => pane(page).getByRole('article')
const category = (page: Page, name: string) => shown(page).getByRole('tab', { name, exact: true })
const pullDown = (page: Page) =>
  moveFingers(page, [
    [
      [190, 300],
      [190, 440],
    ],
  ])

test('a pane keeps its further cards and its place while the user looks at a strategy', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto(PLAZA)
  await expect(cards(page).first()).toContainText(/\+\d+\.\d\d%/)
  // Reaching the end makes the list load more. More than 20 cards are awaited, because the 21st,
  // at index 20, is used below.
  await pane(page).evaluate((it) => it.scrollTo(0, it.scrollHeight))
  await expect.poll(() => cards(page).count()).toBeGreaterThan(20)
  const count = await cards(page).count()
  const card = cards(page).nth(20)
  await card.scrollIntoViewIfNeeded()
  const place = (await card.boundingBox())!.y

  // Anywhere on the card works, here next to its figures.
  await card.tap({ position: { x: 200, y: 100 } })
  await expect(page).toHaveURL(/strategy\/detail\?id=/)
  // Coming back renews the list. The wait starts before the way back and ends before the checks,
  // so that they test the list after the renewal, when cards or the place could have been lost.
  const renewed = page.waitForResponse((reply) => reply.url().includes('/library?tab=recommended'))
  await page.goBack()
  await renewed
  await expect(card).toBeInViewport()
  expect(await cards(page).count()).toBe(count)
  expect((await card.boundingBox())!.y).toBeCloseTo(place, 0)
})

// In each row, the word has no explanation and lets the tap through to the card, whereas the label
// opens a dialog.
for (const [exchange, venue, word, label] of [
  ['WEEX', null, 'AI精选', '低风险'],
  ['Bitget', 'bitget', '已启用', '低风险'],
] as const) {
  test(`at ${exchange}, a tap on a word explains it, or else opens the card`, async ({ page, signIn }) => {
    await signIn(venue)
    await page.goto(PLAZA)
    const card = cards(page).filter({ hasText: word }).first()
    await card.scrollIntoViewIfNeeded()
    const { x, y, height } = (await card.getByText(word, { exact: true }).boundingBox())!
    // A raw touch at a point 10 px into the word hits whatever lies on top there, while a tap on
    // the locator would first insist on the word itself.
    await page.touchscreen.tap(x + 10, y + height / 2)
    await expect(page).toHaveURL(/strategy\/detail(-bg)?\?/)
    await page.goBack()
    await cards(page).getByRole('button', { name: label }).first().tap()
    await expect(page.getByRole('dialog', { name: '标签说明' })).toContainText(label)
  })
}

test('a swipe leads to the next pane, "See more" to the Square, and back to the same place', async ({
  page,
}) => {
  await page.goto(PLAZA)
  await expect(cards(page).first()).toBeVisible()
  await pane(page).evaluate((it) => it.scrollTo(0, 400))
  // Goes 260 px to the left and 5 px down, clearly sideways, so the pager moves and not the list.
  await moveFingers(page, [
    [
      [320, 500],
      [60, 505],
    ],
  ])
  await expect(category(page, '明星')).toHaveAttribute('aria-selected', 'true')
  await pane(page).getByRole('button', { name: '查看更多' }).tap()
  await expect(category(page, '广场')).toHaveAttribute('aria-selected', 'true')
  await expect(cards(page).first()).toBeInViewport()
  await category(page, '推荐').tap()
  await expect.poll(() => pane(page).evaluate((it) => it.scrollTop)).toBe(400)
})

test('only a finger, or a wheel that goes sideways, turns to another pane', async ({ page }) => {
  await page.goto(PLAZA)
  await expect(cards(page).first()).toBeInViewport()
  const pager = shown(page).locator('.pager')
  const stays = async (name: string) => {
    // Both are needed: the tab could be marked while the pager rests between two panes, or the
    // pager could have moved without the tab.
    await expect(cards(page).first()).toBeInViewport({ ratio: 0.7 })
    await expect(category(page, name)).toHaveAttribute('aria-selected', 'true')
  }

  // This is how a screen reader scrolls, at once or smoothly.
  for (const behavior of ['instant', 'smooth'] as const) {
    await pager.evaluate(async (it, how) => {
      // The listener is added before the scroll, which at instant speed could otherwise end
      // unheard. Once it has ended, the pager has to be back on 推荐.
      const over = new Promise((resolve) => it.addEventListener('scrollend', resolve, { once: true }))
      it.lastElementChild!.scrollIntoView({ behavior: how })
      await over
    }, behavior)
    await stays('推荐')
  }

  await pager.hover()
  await page.mouse.wheel(300, 0)
  await expect(category(page, '明星')).toHaveAttribute('aria-selected', 'true')
  await stays('明星')
  // A new width changes how far a pane lies from the start, so the pager has to correct its
  // position to keep the pane.
  await page.setViewportSize({ width: 844, height: 390 })
  await stays('明星')
  await page.setViewportSize({ width: 320, height: 568 })
  await stays('明星')
})

test('the plaza opens where another screen sends the user, and after a look at his own strategies too', async ({
  page,
}) => {
  await page.goto(PLAZA)
  // A pane that is still opening would take the request itself.
  await expect(cards(page).first()).toBeInViewport()
  for (const [stored, name] of [
    ['official', '广场'],
    ['mine', '推荐'],
  ] as const) {
    await page.evaluate(
      (it) => localStorage.setItem('torvane:strategy.activeCategory', JSON.stringify(it)),
      stored,
    )
    await page.reload()
    await expect(category(page, name)).toHaveAttribute('aria-selected', 'true')
    await expect(cards(page).first()).toBeInViewport()
    await expect(page).toHaveURL(PLAZA)
  }
})

test('a visitor sees the best of each ranking; a tap opens the strategy, and asks him in', async ({
  page,
}) => {
  await page.goto(PLAZA)
  await category(page, '榜单').tap()
  const places = pane(page).getByRole('listitem')
  await expect(places.first()).toContainText(/3日收益率\s*[+-]?\d/)
  const others = pane(page).getByRole('button').filter({ hasText: '3日收益率' })
  await expect(others.filter({ hasNotText: /胜率\s*\d/ })).toHaveCount(0)
  await expect(others.filter({ hasNotText: /\d+x\s·\s[低中高]风险/ })).toHaveCount(0)
  await pane(page).getByRole('button', { name: '今日活跃' }).tap()
  await expect(places.first()).toContainText(/今日交易数\s*\d+/)
  await places.first().getByRole('button').tap()
  await expect(page).toHaveURL('/pages/login/index')
  // The strategy lies under the login page in the history, so a visitor who goes back sees it.
  await page.goBack()
  await expect(page).toHaveURL(/strategy\/detail\?id=/)
})

test.describe('on a shaky network', () => {
  test.use({ expectedErrors: [/503/] })

  test('a failed refresh keeps the cards and says so; a first load that failed can be tried again', async ({
    page,
    scenario,
  }) => {
    await scenario({ service: 'failing', paths: '/api/v1/strategies/library' })
    await page.goto(PLAZA)
    const retry = pane(page).getByRole('button', { name: '重试' })
    await expect(retry).toBeVisible()
    await scenario({ service: 'up' })
    await retry.tap()
    await expect(cards(page).first()).toBeVisible()

    await scenario({ service: 'failing' })
    await pullDown(page)
    await expect(page.getByText('刷新失败，当前显示上次结果')).toBeVisible()
    await expect(cards(page).first()).toBeVisible()
  })
})

test('a refresh that hangs lets its ring go after 12 s and can be repeated, while the call goes on', async ({
  page,
}) => {
  // Installed before the page loads, so that its timers run on the clock that the test moves.
  await page.clock.install()
  await page.goto(PLAZA)
  await expect(cards(page).first()).toBeVisible()
  const ring = pane(page).locator('.ring.spins')
  const held: Route[] = []
  await page.route('**/strategies/library?**', (route) => void held.push(route))
  for (const count of [1, 2]) {
    await pullDown(page)
    await expect(ring).toBeVisible()
    expect(held).toHaveLength(count)
    await page.clock.runFor(11_000)
    await expect(ring).toBeVisible()
    // 11 s plus 1.5 s make 12.5 s, so the limit of 12 s lies between the two checks.
    await page.clock.runFor(1500)
    await expect(ring).toBeHidden()
  }
  await expect(cards(page).first()).toBeVisible()
  // The call whose ring has gone is answered late with an empty list, and the cards disappear, so
  // its answer still counts.
  await held[1]!.fulfill({ json: { code: 0, data: { items: [], total: 0 } } })
  await expect(cards(page)).toHaveCount(0)
})

test.describe('with greetings', () => {
  test.use({ greeted: false, userAgent: 'Mozilla/5.0 (Linux; Android 14) Chrome/140.0 Mobile' })

  test('the promotion of the day comes once, and opens its strategy', async ({ page, signIn }) => {
    await signIn()
    await page.goto(PLAZA)
    await touchScreen(page)
    const promotion = page.getByRole('status').getByRole('button', { name: /近 24 小时收益/ })
    await promotion.tap()
    await expect(page).toHaveURL(/strategy\/detail\?id=/)
    await page.goto(PLAZA)
    await expect(cards(page).first()).toBeVisible()
    // Without these waits the check could pass before the promotion had a chance to come.
    await page.waitForLoadState('networkidle')
    await touchScreen(page)
    await page.waitForTimeout(REST)
    await expect(promotion).toBeHidden()
  })

  test('a tap on what the promotion covers as it comes is not taken for one on it', async ({
    page,
    signIn,
  }) => {
    await signIn()
    await page.goto(PLAZA)
    await expect(cards(page).first()).toBeVisible()
    // Not awaited yet: the listener has to be in place before the touch that brings the promotion.
    const tapped = page.evaluate(
      () =>
        new Promise((resolve) => {
          document.addEventListener('transitionrun', ({ target }) => {
            const message = (target as Element).closest('[role=status] > *')
            if (!message) return
            // Where it will be in a moment.
            message.getAnimations().forEach((motion) => motion.finish())
            const { left, top } = message.getBoundingClientRect()
            resolve(
              document.elementFromPoint(left + 40, top + 40)?.closest('[role=status], .scroll-pane')?.role,
            )
          })
        }),
    )
    await touchScreen(page)
    // A hit on the promotion gives status. The pane has no role and gives null, so null means that
    // the touch goes to what lies below.
    expect(await tapped).toBeNull()
  })

  test('the promotion waits for the end of another greeting', async ({ page, signIn, scenario }) => {
    await signIn()
    await page.addInitScript(() => Object.assign(window, { torvaneShell: { version: '1.2.11' } }))
    await scenario({ update: 'offered', reply: 'slow', paths: '/api/v1/strategies/popup' })
    const answered = page.waitForResponse(/strategies\/popup$/)
    await page.goto(PLAZA)
    await touchScreen(page)
    const putOff = page.getByRole('dialog').getByRole('button', { name: '稍后再说' })
    await expect(putOff).toBeVisible()
    // The promotion's data is complete now, so its absence means that it waits for the dialog and
    // not for the network.
    await (await answered).finished()
    const promotion = page.getByRole('status').getByRole('button', { name: /近 24 小时收益/ })
    await expect(promotion).toBeHidden()
    await putOff.tap()
    await expect(promotion).toBeVisible()
  })
})
