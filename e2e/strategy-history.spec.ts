/*
 * Checks what a strategy's past looks like: the signals and trades on its backtest tab, and the
 * drawer with all its orders. Helpers open a page and give locators for a panel or the drawer,
 * which the tests then read again after each tap, filter or scroll. Where timing matters, a
 * request is recorded or held back, so a test can tell what was asked for and let an old answer
 * arrive late. The last group makes the service fail at different moments and expects a retry that
 * repairs just that part.
 */
import type { Page, Route } from '@playwright/test'
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'

/**
 * findRepeating searches the ids from FIRST to LAST, both included.
 */
const FIRST = 2001
const LAST = 2048
const MARTINGALE = 2049
/** Trades on five-minute candles: more than a hundred orders a week. */
const BUSY = 2056

/**
 * Pages that are marked inert are left out, so equal headings on a page underneath don't get mixed
 * in.
 */
const shown = (page: Page) => page.locator('.page:not([inert])')
const panel = (page: Page, name: string) =>
  shown(page)
    .locator('section')
    .filter({ has: page.getByRole('heading', { name, exact: true }) })
const drawer = (page: Page) => page.getByRole('dialog', { name: /^策略历史/ })

/** A strategy that has just repeated its signal while it held the position, and how often. */
async function findRepeating(page: Page) {
  for (let id = FIRST; id <= LAST; id += 1) {
    const latest = await onOtherPhone(page, 'GET', `v1/strategies/${id}/backtest-signals?size=3`)
    const statuses: string[] = latest.items.map((it: { backtest: { status: string } }) => it.backtest.status)
    // Counts the signals ahead of the first executed one. [skipped, skipped, EXECUTED] gives 2,
    // and an executed one in front gives 0. The appended entry keeps indexOf from returning -1:
    // three skipped signals give 3. More than 1 is needed, as a single skipped signal has nothing
    // to be joined with.
    const times = [...statuses, 'EXECUTED'].indexOf('EXECUTED')
    if (times > 1) return { id, times }
  }
  // Stops with a clear message when the data holds no such case, instead of letting a later check
  // fail for no visible reason.
  throw new Error('no strategy has repeated its latest signal')
}

async function openBacktest(page: Page, id: number) {
  await page.goto(`/pages/strategy/detail?id=${id}`)
  await shown(page).getByRole('tab', { name: '回测数据' }).tap()
}

test('signals of one holding stand as one, and a tap tells step by step what became of them', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/strategy/index')
  const { id, times } = await findRepeating(page)
  await openBacktest(page, id)
  const signals = panel(page, '信号记录')
  // Of three signals, the repeated ones share a single row: 3 - times + 1. With two of them
  // skipped, two rows remain, and with all three skipped just one.
  await expect(signals.getByRole('button', { name: /详情/ })).toHaveCount(4 - times)
  await signals.getByRole('button', { name: `同一持仓期间跳过${times}个信号` }).tap()

  const sheet = page.getByRole('dialog', { name: '回测信号详情' })
  await expect(sheet.getByRole('listitem')).toHaveCount(4)
  await expect(sheet.getByRole('listitem').first()).toContainText(
    /\d\d:\d\d-\d\d:\d\d K线已收盘，确认做[多空]信号/,
  )
  await sheet.getByRole('button', { name: '关闭' }).tap()
  await expect(sheet).toBeHidden()

  await signals.getByRole('button', { name: '查看全部' }).tap()
  // The slash of the pair may stand in the address as it is or encoded, and both are accepted.
  await expect(page).toHaveURL(
    new RegExp(`backtest-signals\\?id=${id}&name=.+&symbol=[A-Z]+(/|%2F)USDT&period=\\d+[mh]$`),
  )
})

test('a martingale trade unfolds its batches, one trade at a time', async ({ page }) => {
  await openBacktest(page, MARTINGALE)
  const trades = panel(page, '近期成交')
  await trades.scrollIntoViewIfNeeded()
  // The button's name changes between the two words as its row opens and closes. Matching both
  // keeps the count at four and the positions stable.
  const rows = trades.getByRole('button', { name: /展开|收起/ })
  await expect(rows).toHaveCount(4)
  const batches = trades.getByRole('region', { name: '分档明细' })
  await rows.nth(1).tap()
  await expect(batches).toContainText(/首仓 · 限价\s*成交价 [\d,]+\.\d\d/)
  // Opening the third row has to close the second, so there is never more than one region with
  // batches here.
  await rows.nth(2).tap()
  await expect(rows.nth(1)).toHaveAttribute('aria-expanded', 'false')
  await expect(batches).toHaveCount(1)
  await rows.nth(2).tap()
  await expect(batches).toHaveCount(0)

  await trades.getByRole('button', { name: '查看全部' }).tap()
  await expect(page).toHaveURL(/recent-trades\?id=2049&.*mode=plaza&days=365$/)
  await expect(page.getByText(/ · \d+x 杠杆回测$/)).toBeVisible()
})

test('the history brings page after page, and only what its filters ask for', async ({ page }) => {
  // Keeps the query of each request for orders, in the order in which they leave, so at(-1) is the
  // latest one.
  const asked: Record<string, string>[] = []
  page.on('request', (request) => {
    const { pathname, searchParams } = new URL(request.url())
    if (pathname.endsWith('/orders')) asked.push(Object.fromEntries(searchParams))
  })
  await page.goto(`/pages/strategy/detail?id=${BUSY}`)
  await page.getByRole('button', { name: '历史' }).tap()
  const orders = drawer(page).getByRole('listitem')
  await expect(orders).toHaveCount(50)
  await expect(drawer(page)).toContainText(/ · \d+x 杠杆回测/)
  await expect(orders.first()).toContainText('BTC/USDT · 5m')
  const total = Number(await drawer(page).getByRole('definition').first().textContent())
  // There must be more than two pages of 50, otherwise scrolling couldn't ask for the third one
  // that is held back below.
  expect(total).toBeGreaterThan(100)
  // Bringing the last order into view is what makes the drawer ask for the next page.
  const toEnd = () => orders.last().scrollIntoViewIfNeeded()
  await toEnd()
  await expect(orders).toHaveCount(100)

  // The filter changes while the next page is still on its way.
  const late = new Promise<Route>((resolve) => page.route(/orders\?page=3/, resolve, { times: 1 }))
  // This scroll asks for page 3, and the route set up just before catches it. It does so only
  // once, so the same page passes freely after the filters are cleared.
  await toEnd()
  const route = await late
  await drawer(page).getByRole('button', { name: '空', exact: true }).tap()
  await drawer(page).getByRole('button', { name: '亏损', exact: true }).tap()
  await expect.poll(() => asked.at(-1)).toMatchObject({ direction: 'short', status: 'lose' })
  await expect(orders.first()).toContainText(/空.*亏损/)
  await expect(orders.filter({ hasNotText: '亏损' })).toHaveCount(0)
  // The count is taken while the old page is still held. Once that is released, neither the number
  // of orders nor their results may change: an answer for the former filter has to be dropped.
  const count = await orders.count()
  const answered = page.waitForResponse(/orders\?page=3/)
  await route.continue()
  await answered
  await expect(orders.filter({ hasNotText: '亏损' })).toHaveCount(0)
  await expect(orders).toHaveCount(count)
  // The late answer must not set off another request either. The exact comparison also shows that
  // a new filter starts again from page 1.
  expect(asked.at(-1)).toEqual({ page: '1', size: '50', direction: 'short', status: 'lose' })

  // Each filter has its own button for everything, so all of them are tapped to clear both.
  for (const all of await drawer(page).getByRole('button', { name: '全部' }).all()) await all.tap()
  await expect.poll(() => asked.at(-1)).toEqual({ page: '1', size: '50' })
  await expect(orders).toHaveCount(50)
  await toEnd()
  await expect(orders).toHaveCount(100)
  await toEnd()
  await expect(orders).toHaveCount(total)
  await expect(drawer(page)).toContainText('没有更多了')
  // Nobody has opened the tab with the trades, so it hasn't asked for anything.
  expect(asked.filter(({ size }) => size !== '50')).toEqual([])
})

test('a visitor sees the trades, and is asked to sign in for the signals', async ({ page }) => {
  const refused: string[] = []
  // The left side decides whether the address is noted at all, so the list holds requests for
  // signals only. It has to stay empty: the page should know that a visitor can't have them and
  // not ask first.
  page.on('request', (request) => request.url().includes('backtest-signals') && refused.push(request.url()))
  await openBacktest(page, FIRST)
  await panel(page, '近期成交').scrollIntoViewIfNeeded()
  await expect(panel(page, '近期成交').getByRole('listitem').first()).toContainText(/\d\d:\d\d/)
  await panel(page, '信号记录').getByRole('button', { name: '登录' }).tap()
  await expect(page).toHaveURL(/\/pages\/login/)
  expect(refused).toEqual([])
})

test.describe('while the service fails', () => {
  test.use({ expectedErrors: [/503/] })

  test('signals and trades say so, and come with a retry', async ({ page, signIn, scenario }) => {
    await signIn()
    await page.goto(`/pages/strategy/detail?id=${FIRST}`)
    const tab = shown(page).getByRole('tab', { name: '回测数据' })
    // The detail page has to be there before the service fails. The slash at the end of the path
    // below leaves out the strategy itself and names only what lies under it.
    await expect(tab).toBeVisible()
    await scenario({ service: 'failing', paths: `/api/v1/strategies/${FIRST}/` })
    await tab.tap()
    const panels = ['信号记录', '近期成交'].map((name) => panel(page, name))
    for (const it of panels) {
      await it.scrollIntoViewIfNeeded()
      await expect(it.getByRole('alert')).toContainText('加载失败')
    }
    await scenario({ service: 'up' })
    // Each panel is repaired by its own button. If the first retry also reloaded the second panel,
    // the button looked for there would be gone.
    for (const it of panels) {
      await it.getByRole('button', { name: '重试' }).tap()
      await expect(it.getByText(/\d\d\/\d\d \d\d:\d\d/).first()).toBeVisible()
    }
  })

  test('a filter that fails leaves no orders of the last one', async ({ page, scenario }) => {
    await page.goto(`/pages/strategy/detail?id=${FIRST}`)
    await page.getByRole('button', { name: '历史' }).tap()
    const orders = drawer(page).getByRole('listitem')
    // Orders have to be present first, or their disappearance after the failed filter would prove
    // nothing.
    await expect(orders).not.toHaveCount(0)
    await scenario({ service: 'failing', paths: `/api/v1/strategies/${FIRST}/orders` })
    await drawer(page).getByRole('button', { name: '多', exact: true }).tap()
    await expect(drawer(page).getByRole('alert')).toContainText('策略历史加载失败')
    // The total belongs to the former filter as well, so it gives way to a placeholder and doesn't
    // stay beside the error.
    await expect(drawer(page).getByRole('definition').first()).toHaveText('--')
    await scenario({ service: 'up' })
    await drawer(page).getByRole('button', { name: '重试' }).tap()
    await expect(orders.first()).toContainText('多')
  })

  test('a further page that fails keeps the orders, and is asked for again', async ({ page, scenario }) => {
    await page.goto(`/pages/strategy/detail?id=${BUSY}`)
    await page.getByRole('button', { name: '历史' }).tap()
    const orders = drawer(page).getByRole('listitem')
    await expect(orders).toHaveCount(50)
    // Only now does the service fail, with the first page already shown. Unlike a failed filter, a
    // failed continuation leaves valid orders in place, so all 50 must remain.
    await scenario({ service: 'failing', paths: `/api/v1/strategies/${BUSY}/orders` })
    await orders.last().scrollIntoViewIfNeeded()
    const retry = drawer(page).getByRole('button', { name: '加载失败，点击重试' })
    await expect(retry).toBeVisible()
    await expect(orders).toHaveCount(50)
    await scenario({ service: 'up' })
    await retry.tap()
    // The retry asks for the missing page alone and adds it: 50 and 50 make 100, with nothing lost
    // or shown twice.
    await expect(orders).toHaveCount(100)
  })
})
