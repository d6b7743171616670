/*
 * Browser tests of the plaza where strategies are searched, sorted, ranked and launched, and of
 * what it keeps when the user changes tab or exchange or the network fails. The locator helpers
 * build on one another: shown takes the plaza that isn't inert, pane the open tab's scroll area
 * within it, and cards, button and count search that pane. Several tabs and both exchanges' plazas
 * can be in the document together, so a wider search may hit a copy that is out of sight. Locators
 * are looked up at each use, so the same call follows the user from tab to tab.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { createWithoutStart } from './start'
import { moveFingers } from './touch'

// With less motion, the cards of the home tab wait for the journey.
test.use({ contextOptions: { reducedMotion: 'reduce' }, expectedErrors: [/WebSocket|503/] })

const PLAZA = '/pages/strategy/index'

/** The plaza in sight. The other exchange's plaza lies below it. */
const shown = (page: Page) => page.locator('.page:not([inert]) main:not([inert])')
const pane = (page: Page) => shown(page).locator('.pager > :not([inert]) .scroll-pane')
const cards = (page: Page) => pane(page).getByRole('article')
const board = (page: Page, name: string) => shown(page).getByRole('tab', { name, exact: true })
const button = (page: Page, name: string) => pane(page).getByRole('button', { name, exact: true })
const count = (page: Page) => pane(page).getByText(/^共 \d+ 个策略$/)
/**
 * The drag keeps x at 190 and takes y from 300 to 440, so it goes 140 pixels straight down.
 */
const pullDown = (page: Page) =>
  moveFingers(page, [
    [
      [190, 300],
      [190, 440],
    ],
  ])

const goTo = (page: Page, tab: string) =>
  page.getByRole('navigation').getByRole('button', { name: tab, exact: true }).tap()

/** The service knows where the user trades; this browser has yet to learn it. */
async function openPlaza(page: Page) {
  await page.goto(PLAZA)
  await expect(board(page, '精选')).toBeVisible()
}

/**
 * Goes through the app's own navigation and never reloads, so a plaza left behind can keep its tab
 * and scroll position. It ends on the strategy tab, ready for the helpers above.
 */
async function switchTo(page: Page, exchange: string) {
  await goTo(page, '个人中心')
  await page.getByRole('button', { name: '切换交易所' }).tap()
  await page.getByRole('radio', { name: exchange }).tap()
  await page.getByRole('button', { name: '完成' }).tap()
  await goTo(page, '策略')
}

test('a strategy is found by a word, a label and an order', async ({ page, signIn, scenario }) => {
  await signIn('bitget')
  // An incoming message would cover the filters for a while.
  await scenario({ socket: 'cut' })
  await openPlaza(page)
  await expect(cards(page).first()).toContainText(/\+\d+\.\d\d%/)
  await board(page, '精选').tap()
  await expect(cards(page).first()).toBeInViewport({ ratio: 0.9 })
  await button(page, '查看更多').tap()
  await expect(board(page, '广场')).toHaveAttribute('aria-selected', 'true')
  // The text of the unfiltered count is the yardstick for the rest of the test: it must differ
  // under a filter and come back once all filters are gone.
  const all = await count(page).innerText()
  // Half a card has room for both why it stands out and what it does.
  const breakout = cards(page).filter({ hasText: '趋势突破 · 平衡版' })
  for (const word of ['精选', '突破']) {
    await expect(breakout.getByText(word, { exact: true })).toBeInViewport({ ratio: 1 })
  }

  // Takes the leading number of each figure, so '12.5%' becomes 12.5. It reads the cards that are
  // there at that moment and doesn't wait for a new order.
  const drawdowns = () =>
    cards(page)
      .locator('dl > div', { hasText: /^最大回撤/ })
      .locator('dd')
      .evaluateAll((figures) => figures.map((it) => parseFloat(it.textContent ?? '')))
  // The smallest loss comes first; the next tap reverses the order.
  for (const turn of [1, -1]) {
    // The button's name tells the current order, so the second tap has to look for the longer
    // name. Turn is the sign of the comparison: 1 sorts upwards, -1 downwards.
    await button(page, turn === 1 ? '最大回撤' : '最大回撤 从低到高').tap()
    // The reading is repeated until it passes, since the cards may still be in the old order right
    // after the tap.
    await expect(async () => {
      const found = await drawdowns()
      // An empty or very short list would count as sorted, so a fair number of cards is required
      // first.
      expect(found.length).toBeGreaterThan(10)
      expect(found).toEqual([...found].sort((a, b) => (a - b) * turn))
    }).toPass()
  }

  // Lower case on purpose: the search has to find BTC/USDT all the same.
  await pane(page).getByPlaceholder('搜索名称 / 币种 / 周期').pressSequentially('btc')
  await expect(count(page)).not.toHaveText(all)
  await button(page, '紧凑视图').tap()
  await expect(cards(page).filter({ hasNotText: 'BTC/USDT' })).toHaveCount(0)
  await button(page, '清除').tap()

  await button(page, '查看全部').tap()
  const drawer = page.getByRole('dialog', { name: '策略分类' })
  await drawer.getByRole('button', { name: '风险', exact: true }).tap()
  await drawer.getByRole('button', { name: '低风险' }).tap()
  await expect(drawer).toBeHidden()
  // The search word was cleared before, so a different count can only be due to the risk label.
  await expect(count(page)).not.toHaveText(all)
  await expect(cards(page).filter({ hasNotText: '低风险' })).toHaveCount(0)

  await pane(page).getByPlaceholder('搜索名称 / 币种 / 周期').fill('nothing is called so')
  await expect(pane(page).getByText('没有匹配的策略，换个关键词试试')).toBeVisible()
  // With nothing found, a further button of this name is offered, and the last one is meant. It
  // has to drop both the word and the risk label, or the full count would not return.
  await button(page, '查看全部').last().tap()
  await expect(count(page)).toHaveText(all)
})

test('what is launched on one screen shows its state on all others', async ({ page, signIn }) => {
  await signIn('bitget')
  await page.goto('/')
  const offer = page.getByRole('article').first()
  await expect(offer.getByRole('button', { name: '启动策略' })).toBeVisible()
  const name = (await offer.getAttribute('aria-label'))!
  await goTo(page, '策略')
  // Each tab is opened before the launch so that its list is already loaded. The new state must
  // then reach lists on hand, not just come with a first load. The round ends on '推荐', where the
  // card is picked.
  for (const tab of ['精选', '广场', '推荐']) {
    await board(page, tab).tap()
    await expect(cards(page).first()).toBeVisible()
  }
  const card = cards(page).filter({ hasText: name }).first()
  await card.getByRole('button', { name: '启动策略' }).tap()
  await createWithoutStart(page)

  for (const tab of ['推荐', '精选', '广场']) {
    await board(page, tab).tap()
    await expect(cards(page).filter({ hasText: name }).first()).toContainText('待启动')
  }
  await goTo(page, '首页')
  await expect(offer).toContainText('待启动')
})

test('each exchange has its own plaza, which keeps its place while the other is shown', async ({
  page,
  signIn,
}) => {
  await signIn('bitget')
  await openPlaza(page)
  await board(page, '榜单').tap()
  const best = cards(page).first()
  await expect(best).toContainText(/[\d.]+%\s*收益率\s*\d+x 杠杆回测.*交易次数\s*\d+/)
  await pane(page).getByRole('button', { name: '低回撤' }).tap()
  await expect(best.getByText('最大回撤', { exact: true })).toHaveCount(2)
  await expect(pane(page).getByText('近 7 天', { exact: true })).toBeInViewport()
  await expect(pane(page).getByText(/至少交易 10 次 · 更新于/)).toBeAttached()
  await board(page, '广场').tap()
  await expect(cards(page).first()).toBeVisible()
  // 400 is an arbitrary place down the list; the same number is expected after the trip to the
  // other exchange and back.
  await pane(page).evaluate((it) => it.scrollTo(0, 400))

  await switchTo(page, 'WEEX')
  await expect(board(page, '推荐')).toHaveAttribute('aria-selected', 'true')
  await expect(cards(page).first()).toContainText('月收益率')
  await switchTo(page, 'Bitget')
  await expect(board(page, '广场')).toHaveAttribute('aria-selected', 'true')
  // A single evaluate reads the position just once, so it is polled until the plaza has put it
  // back.
  await expect.poll(() => pane(page).evaluate((it) => it.scrollTop)).toBe(400)
  await expect(cards(page).first()).toContainText('净收益率')
})

test('a strategy of the other exchange keeps the colours of where it trades', async ({ page, signIn }) => {
  const look = page.locator('html')
  await signIn('bitget')
  await page.goto('/pages/mine/index')
  await expect(look).toHaveAttribute('data-venue', 'bitget')
  await page.getByRole('button', { name: '我的收藏' }).tap()
  await page.locator('.page:not([inert])').getByRole('article').first().tap()
  await expect(page).toHaveURL(/strategy\/detail\?id=/)
  // The colours follow the strategy on screen, not the exchange the user has chosen. The two steps
  // back pass the favourites and end on the user's own page, where the first look must return.
  await expect(look).toHaveAttribute('data-venue', 'weex')
  await page.goBack()
  await page.goBack()
  await expect(look).toHaveAttribute('data-venue', 'bitget')
})

test('a visitor is asked in', async ({ page }) => {
  // Runs before the app's own scripts, so the exchange is known at the first load. The inner
  // quotes belong to the stored value, which is a string written as JSON.
  await page.addInitScript(() => localStorage.setItem('torvane:exchange_venue', '"bitget"'))
  await page.goto(PLAZA)
  await page.getByRole('button', { name: '去登录' }).tap()
  await expect(page).toHaveURL('/pages/login/index')
})

test.describe('on a shaky network', () => {
  test('what is on screen stays, and says that it could not be renewed', async ({
    page,
    signIn,
    scenario,
  }) => {
    await signIn('bitget')
    // Set before the page is opened, so the very first load fails and there are no cards yet that
    // could stay.
    await scenario({ service: 'failing', paths: '/api/bg/v1/strategies' })
    await page.goto(PLAZA)
    await expect(button(page, '重试')).toBeVisible()
    await scenario({ service: 'up' })
    await button(page, '重试').tap()
    await expect(cards(page).first()).toBeVisible()

    await scenario({ service: 'failing' })
    await pullDown(page)
    await expect(page.getByRole('alert')).toContainText('重试')
    // These cards were loaded before the failure. A failed refresh adds an alert but must not take
    // them away.
    await expect(cards(page).first()).toBeVisible()
    await goTo(page, '首页')
    await expect(page.getByRole('button', { name: '重试' }).first()).toBeVisible()
  })
})
