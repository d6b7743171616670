/*
 * Follows positions and orders through the lists of the app: from open to closed, from an order to
 * its fills, and from the counts on other pages to the cards behind them. `shown` and `cards`
 * narrow a lookup to the page and pane in use, and as locators they are evaluated anew after a tab
 * change or reload. Tests that depend on the order of answers hold a request in a route and
 * release it once the page is in the state they need. Where a list loads more as it is scrolled,
 * scroll and check are repeated together in `toPass`.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'

/** A martingale that always holds a position. */
const HOLDING = 7007
const NAME = '以太阶梯马丁'

const shown = (page: Page) => page.locator('.page:not([inert])')
const cards = (page: Page) => shown(page).locator('.pane:not([inert])').getByRole('article')
const choose = (page: Page, tab: string) => shown(page).getByRole('tab', { name: tab }).tap()
const top = async (place: Locator) => (await place.first().boundingBox())?.y
/**
 * Takes the first run of digits, so `当前持仓 12` gives 12; a text without digits gives NaN, which
 * equals no count.
 */
const numberIn = async (text: Locator) => Number(/\d+/.exec(await text.innerText())?.[0])

test('a position that is closed moves to the history, and its orders with it', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/mine/positions')
  const position = cards(page).filter({ hasText: NAME })
  await expect(position).toContainText('ETH/USDT')
  await choose(page, '当前委托')
  // An array asks for two cards in this order, one with each text; other cards between them don't
  // matter.
  await expect(position).toContainText(['止盈市价', '止损限价'])

  await page.goto(`/pages/strategy/my-strategy-detail?id=${HOLDING}`)
  await shown(page).getByRole('button', { name: '全部平仓' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '确认平仓' }).tap()
  // Leaving before the strategy shows 0 positions could load the lists while the position is still
  // open.
  await expect(shown(page).getByText(/^本期：持仓0笔/)).toBeVisible()

  await page.goto('/pages/mine/positions')
  // An empty list would satisfy the next check at once, so some card has to be there first.
  await expect(cards(page).first()).toBeVisible()
  await expect(position).toBeHidden()
  await choose(page, '历史仓位')
  await expect(cards(page).first()).toContainText(NAME)
  await choose(page, '历史委托')
  await expect(cards(page).first()).toContainText(NAME)
})

test('the history of a month goes back a month', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/mine/positions?tab=history&date=30d')
  await expect(cards(page).first()).toBeVisible()
  await expect(async () => {
    await cards(page).last().scrollIntoViewIfNeeded()
    // The pattern takes the text after the label up to the next space. If the label isn't there
    // yet, taking null apart throws, and `toPass` tries again.
    const [closedAt] = (await cards(page).last().innerText()).match(/(?<=全部平完时间\s+)\S+/)!
    // A bound of 27 days leaves three of the 30 free, as no position need have closed on the very
    // first days.
    expect(Date.now() - Date.parse(closedAt)).toBeGreaterThan(27 * 86_400_000)
  }).toPass()
})

test('an order leads to its fills, also after a restart', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/mine/positions?tab=historyOrders')
  const order = cards(page).filter({ hasText: '已成交' }).first()
  const name = (await order.getAttribute('aria-label'))!
  await order.getByRole('button', { name: '已成交' }).tap()
  for (const restart of [false, true]) {
    if (restart) await page.reload()
    await expect(shown(page).getByRole('article', { name })).toContainText('已成交')
    await expect(shown(page).getByText('成交时间').first()).toBeVisible()
  }
})

test('the home tab and "My strategies" count the same positions', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/index/index')
  const yesterday = shown(page).getByRole('button', { name: /^昨日仓位\s*\d+/ })
  const closed = await numberIn(yesterday)
  await yesterday.tap()
  await expect(cards(page).first()).toBeVisible()
  // More cards load near the end of the list. A page that is still opening may miss the first scroll.
  await expect(async () => {
    await cards(page).last().scrollIntoViewIfNeeded()
    // The short timeout ends a try early, so that the next one scrolls again instead of waiting
    // for cards that nothing loads.
    await expect(cards(page)).toHaveCount(closed, { timeout: 500 })
  }).toPass()

  await page.goto('/pages/strategy/personal-strategy')
  const held = await numberIn(shown(page).getByText(/^当前持仓 \d+$/))
  await shown(page).getByRole('button', { name: '查看持仓' }).tap()
  await expect(cards(page)).toHaveCount(held)
})

test('the total above the open positions is the sum of their cards, at the same prices', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize({ width: 390, height: 2400 })
  await signIn()
  await page.goto('/pages/mine/positions')
  const gains = shown(page).locator('.totals dd, .record-card .big-figure > div:first-child strong')
  // Three totals come first and then one gain for each card, so index 4 is the gain of the second
  // card.
  await expect(gains.nth(4)).toHaveText(/\d/)
  const difference = async () => {
    // All texts are read in one go, since prices can move between two reads. With nothing to read,
    // `total` is NaN and the poll goes on.
    const [total = NaN, _rate, _margin, ...parts] = (await gains.allInnerTexts()).map((text) =>
      Number.parseFloat(text.replaceAll(',', '')),
    )
    return Math.abs(total - parts.reduce((sum, part) => sum + part, 0))
  }
  // A difference of 0.005 may come from rounding, one of 0.01 may not.
  await expect.poll(difference).toBeLessThan(0.006)

  // If one of the prices is missing, nobody knows the sum.
  await page.route('**/weex/snapshot', async (route) => {
    const reply = await (await route.fetch()).json()
    const [first, ...others] = reply.data.positions
    const { symbol, strategy_name, side, size } = first
    // The position keeps only its strategy, side and size, under a symbol made up with a prefix,
    // so that no price is found for it.
    reply.data.positions = [{ symbol: `NO${symbol}`, strategy_name, side, size }, ...others]
    await route.fulfill({ json: reply })
  })
  await page.reload()
  await expect(gains.last()).toHaveText(/\d/)
  await expect(gains.first()).toHaveText('--')
})

test('without a mark price, profit and return belong to the price that shows', async ({
  page,
  signIn,
  scenario,
}) => {
  await page.setViewportSize({ width: 390, height: 2400 })
  await scenario({ marks: 'missing' })
  const LABELS = ['未实现盈亏', '盈亏率', '数量', '开仓均价', '标记价格', '保证金']
  const figuresIn = (text: string) =>
    LABELS.map((label) => {
      // Finds a label at the start of a line and the number on a line below it: `数量 (ETH)` above
      // `1,250.5` gives 1250.5.
      const [, figure = ''] = new RegExp(`^${label}[^%\\n]*\\n+([-+\\d.,]+)`, 'm').exec(text) ?? []
      // `Number('')` would be 0, and a missing figure must not pass for a zero.
      return figure ? Number(figure.replaceAll(',', '')) : NaN
    })

  for (const [venue, path] of [
    [undefined, '/pages/mine/positions'],
    ['bitget', '/pages/mine/bitget-positions'],
  ] as const) {
    await signIn(venue)
    await page.goto(path)
    await expect(async () => {
      const texts = await cards(page).allInnerTexts()
      // Without cards the loop would check nothing and pass.
      expect(texts.length).toBeGreaterThan(0)
      for (const text of texts) {
        const [gain = NaN, rate = NaN, size = NaN, entry = NaN, mark = NaN, margin = NaN] = figuresIn(text)
        // For 0.5 bought at 2000 with a mark of 2010 the gain is 5; for a short position it is -5.
        const expected = (mark - entry) * size * (text.includes('做空') ? -1 : 1)
        // The bound grows with the gain, as the figures on a card can be rounded: at 5 it is
        // 0.011.
        expect(Math.abs(gain - expected), text).toBeLessThan(0.001 + Math.abs(expected) / 500)
        expect(Math.abs(rate - (gain / margin) * 100), text).toBeLessThan(0.02)
      }
    }).toPass()
  }
})

test('of ranges that are chosen in a hurry, the last one shows', async ({ page, signIn }) => {
  await signIn()
  // A held request leaves its release here, so the test can see that it waits before it goes on.
  const held: (() => void)[] = []
  await page.route('**/weex/positions', async (route) => {
    const { end_created_time: end } = route.request().postDataJSON()
    // Yesterday is over, so its range ends before now.
    if (end < Date.now()) await new Promise<void>((resolve) => held.push(resolve))
    await route.continue()
  })
  await page.goto('/pages/mine/positions?tab=history&date=today')
  const range = (name: string) => shown(page).getByRole('button', { name, exact: true })
  await expect(cards(page).first()).toBeVisible()
  const today = await cards(page).allInnerTexts()

  await range('昨日').tap()
  await expect.poll(() => held.length).toBe(1)
  await range('今日').tap()
  const late = page.waitForResponse('**/weex/positions')
  held[0]!()
  await (await late).finished()
  await expect(range('今日')).toHaveAttribute('aria-pressed', 'true')
  expect(await cards(page).allInnerTexts()).toEqual(today)
  // The late answer wasn't lost: it shows as soon as its range is chosen.
  await range('昨日').tap()
  await expect.poll(() => cards(page).allInnerTexts()).not.toEqual(today)
  await expect(cards(page).first()).toBeVisible()
})

test.describe('on a bad connection', () => {
  test.use({ expectedErrors: [/weex\/orders/] })

  test('orders stay when they can not be renewed, and fills that failed can be asked for again', async ({
    page,
    signIn,
  }) => {
    await signIn()
    await page.goto('/pages/mine/positions?tab=historyOrders')
    await expect(cards(page).first()).toBeVisible()
    // The history is left with its cards loaded, so that the return to it asks for them again,
    // this time in vain.
    await choose(page, '当前委托')
    await page.route('**/weex/orders/history', (route) => route.abort())
    await choose(page, '历史委托')
    const note = shown(page).getByRole('alert').filter({ hasText: '刷新失败，当前显示上次结果' })
    await expect(note).toBeVisible()
    await expect(cards(page).first()).toBeVisible()
    await page.unroute('**/weex/orders/history')
    await note.getByRole('button', { name: '重试' }).tap()
    await expect(note).toBeHidden()

    await page.route('**/weex/orders/fills', (route) => route.abort())
    await cards(page).getByRole('button', { name: '已成交' }).first().tap()
    const retry = shown(page).getByRole('button', { name: '重试' })
    await expect(retry).toBeVisible()
    await page.unroute('**/weex/orders/fills')
    await retry.tap()
    await expect(shown(page).getByText('成交时间').first()).toBeVisible()
  })
})

test('who is not signed in is offered to, and comes back', async ({ page }) => {
  await page.goto('/pages/mine/positions')
  await shown(page).getByRole('button', { name: '去登录' }).tap()
  await expect(page).toHaveURL(/login/)
  await page.goBack()
  await expect(page).toHaveURL('/pages/mine/positions')
  await expect(shown(page).getByRole('button', { name: '去登录' })).toBeVisible()
})

test('one tap goes on through the history until there is a position of the chosen days', async ({
  page,
  signIn,
}) => {
  await signIn()
  const FOUND_ON = 12
  await page.route('**/exchange/weex/positions', async (route) => {
    const { page_no } = route.request().postDataJSON()
    const response = await route.fetch()
    const json = await response.json()
    // Pages 1 to 11 hold positions closed on 1 January 2026, as months count from 0, and from page
    // 12 on they closed just now. The search has to stop once by itself, and a single further tap
    // has to reach page 12.
    const closeTime = page_no < FOUND_ON ? Date.UTC(2026, 0) : Date.now()
    for (const position of json.data.positions) position.closeTime = closeTime
    await route.fulfill({ response, json })
  })
  await page.goto('/pages/mine/positions?tab=history&date=today')
  await expect(page.getByText('还没有找到')).toBeVisible()
  await page.getByRole('button', { name: '继续查找' }).tap()
  await expect(page.locator('.record-card').first()).toBeVisible()
})

test('the first position appears in the place that was kept for it', async ({ page, signIn }) => {
  await signIn()
  let release!: () => void
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/weex/snapshot', async (route) => {
    await held
    await route.continue()
  })
  await page.goto('/pages/mine/positions')
  const waiting = shown(page).locator('.skeleton-list .card')
  await expect(waiting.first()).toBeVisible()
  const before = await top(waiting)
  release()
  await expect(cards(page).first()).toBeVisible()
  expect(await top(cards(page))).toBe(before)
})
