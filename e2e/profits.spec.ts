/*
 * Checks the pages that list profits and trades by day: which range is asked for, whether the
 * total agrees with the figure that led there, and what stays when answers come late or fail.
 * `shown` keeps lookups to the page in use, `choice` finds a button by its whole name, and `total`
 * takes the first big figure. Amounts are read before the step under test and compared afterwards.
 * `putAway` makes the app renew its data without a tap, by hiding it and showing it again.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const shown = (page: Page) => page.locator('.page:not([inert])')
const choice = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
const total = (page: Page) => shown(page).locator('.big-figure strong').first()

/** Another app covers this one, or goes away again. */
const putAway = (page: Page, state: 'hidden' | 'visible') =>
  page.evaluate((value) => {
    // The property is defined on the document itself and covers the inherited one; `configurable`
    // lets the call for `visible` define it again.
    Object.defineProperty(document, 'visibilityState', { value, configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  }, state)

const PROFITS = '/pages/strategy/position-profits'
/** It has run for weeks. */
const OLD = 7001
/** A strategy from the library with more than a hundred trades a week. */
const BUSY = 2056

/**
 * Shifted by eight hours, the UTC date is the date at UTC+8: 17:00 UTC on 1 March gives 2 March.
 */
const today = () => new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10)

test('of the ranges chosen in a hurry the last one shows, and agrees with "My strategies"', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/strategy/personal-strategy')
  const earned = shown(page).locator('.today strong')
  await expect(earned).toHaveText(/\d/)
  const amount = Number.parseFloat(await earned.innerText())

  // The answer for yesterday arrives last.
  const held: (() => void)[] = []
  await page.route('**/position-profits?*', async (route) => {
    // Requests for a range that ends today pass; the one for yesterday ends a day earlier and
    // waits.
    if (!route.request().url().includes(`end_date=${today()}`)) {
      await new Promise<void>((resolve) => held.push(resolve))
    }
    await route.continue()
  })
  await page.goto(PROFITS)
  await expect(total(page)).toHaveText(/USDT/)
  await choice(page, '昨日').tap()
  // Today's total must not stand under yesterday's range while that is still loading.
  await expect(total(page)).toHaveText('--')
  // Only when the request is held is it certain that the answer for today overtakes it.
  await expect.poll(() => held.length).toBe(1)
  await choice(page, '今日').tap()
  await expect(shown(page).getByText(today(), { exact: true })).toBeVisible()
  await expect.poll(async () => Number.parseFloat(await total(page).innerText())).toBe(amount)
  const sum = await total(page).innerText()
  const late = page.waitForResponse((response) => !response.url().includes(`end_date=${today()}`))
  held[0]!()
  await (await late).finished()
  await expect(total(page)).toHaveText(sum)

  // The late answer shows at once when its range is chosen again.
  await page.unroute('**/position-profits?*')
  await choice(page, '昨日').tap()
  await expect(total(page)).toHaveText(/USDT/)
})

test('the total of the home tab is the total of all days where it leads', async ({ page, signIn }) => {
  await signIn()
  await page.goto('/')
  const figure = shown(page)
    .getByRole('button', { name: /^累计收益/ })
    .locator('strong')
  await expect(figure).toHaveText(/\d/)
  const amount = await figure.innerText()
  await figure.tap()
  await expect(choice(page, '全部')).toHaveAttribute('aria-pressed', 'true')
  // Compared as text, so sign, separators and decimals have to agree as well.
  await expect(total(page)).toHaveText(`${amount} USDT`)
})

test('a range of picked days', async ({ page, signIn }) => {
  await signIn()
  await page.goto(`${PROFITS}?range=today`)
  await choice(page, '时间范围').tap()
  const popup = page.getByRole('dialog', { name: '选择时间范围' })
  await popup.getByRole('button', { name: '近30日' }).tap()
  await popup.getByRole('button', { name: /^开始日期/ }).tap()
  const wheels = page.getByRole('dialog', { name: '开始日期' })
  await wheels.getByRole('button', { name: '完成' }).tap()
  const asked = page.waitForRequest(/position-profits\?/)
  await popup.getByRole('button', { name: '确认' }).tap()
  const query = new URL((await asked).url()).searchParams
  expect(query.get('end_date')).toBe(today())
  // Both ends count, so 30 days lie 29 apart. Dates without a time are parsed as UTC, which has no
  // days of 23 or 25 hours.
  expect(Date.parse(today()) - Date.parse(query.get('start_date')!)).toBe(29 * 86_400_000)
  // `2026-03-05` becomes `03/05`, so the button reads like `02/04-03/05`.
  const [from, to] = [query.get('start_date')!, today()].map((date) => date.slice(5).replace('-', '/'))
  await expect(choice(page, `${from}-${to}`)).toHaveAttribute('aria-pressed', 'true')
})

test('from a running strategy to its trades, as far as one wants to see them', async ({ page, signIn }) => {
  await signIn()
  await page.goto(`/pages/strategy/my-strategy-detail?id=${OLD}`)
  // A section around this one would have the text too, and `last()` takes the one that comes later
  // in the document.
  const trades = shown(page).locator('section').filter({ hasText: '近期成交' }).last()
  await trades.getByRole('button', { name: '查看全部' }).tap()

  await expect(shown(page).getByRole('heading', { name: '近期成交' })).toBeVisible()
  const rows = shown(page).locator('.rows .order')
  await expect(rows.first()).toBeVisible()
  const count = async () =>
    parseInt(
      await shown(page)
        .getByText(/^\d+笔成交/)
        .innerText(),
    )
  const all = await count()
  await choice(page, '筛选').tap()
  await choice(page, '只看空').tap()
  await choice(page, '只看亏损').tap()
  await expect.poll(count).toBeLessThan(all)
  // `[^]` also matches line breaks, as the side and the result can stand on different lines of a
  // row.
  for (const row of (await rows.allInnerTexts()).slice(0, 5)) expect(row).toMatch(/空[^]*亏损/)
  const toEnd = async () => {
    await rows.last().scrollIntoViewIfNeeded()
    return rows.count()
  }
  // Rows load as the end comes into view, so scrolling is repeated until there are as many as the
  // count says.
  await expect.poll(toEnd).toBe(await count())

  await choice(page, '筛选日期 · 全部').tap()
  await page.getByRole('dialog', { name: '筛选日期' }).getByRole('button', { name: '近7天' }).tap()
  await expect(choice(page, '筛选日期 · 近7天')).toBeVisible()
  await choice(page, '全部方向').tap()
  await choice(page, '全部结果').tap()
  // Side and result are open again, so it is the seven days alone that make the number smaller.
  await expect.poll(count).toBeLessThan(all)
})

test('anybody sees the trades of the plaza, and how many of them the profit is of', async ({ page }) => {
  await page.goto(`/pages/strategy/recent-trades?id=${BUSY}&days=90`)
  await expect(shown(page).getByText(/^已实现盈亏（已加载 \d+ 笔）$/)).toBeVisible()
  await page.goto(`/pages/strategy/recent-trades?id=${OLD}&mode=mine`)
  await expect(shown(page).getByText('登录后查看成交记录')).toBeVisible()
  await choice(page, '去登录').tap()
  await expect(page).toHaveURL(/login/)
})

test.describe('without a connection', () => {
  test.use({ expectedErrors: [/ERR_FAILED|ERR_INTERNET_DISCONNECTED/] })

  test('rows and totals stay, and the page says so until they are renewed', async ({ page, signIn }) => {
    await signIn()
    for (const [path, address] of [
      [PROFITS, '**/position-profits?*'],
      ['/pages/mine/yesterday-orders', '**/trade-orders?*'],
    ] as const) {
      await page.goto(path)
      const row = shown(page).locator('.rows > *').first()
      await expect(row).toBeVisible()
      await expect(total(page)).toHaveText(/\d/)
      const [sum, first] = [await total(page).innerText(), await row.innerText()]
      await page.route(address, (route) => route.abort())
      // Coming back into view makes the page ask again, and the abort lets that fail.
      await putAway(page, 'hidden')
      await putAway(page, 'visible')
      const note = shown(page).getByText('刷新失败，当前显示上次结果')
      await expect(note).toBeVisible()
      expect([await total(page).innerText(), await row.innerText()]).toEqual([sum, first])
      await page.unroute(address)
      await shown(page).getByRole('alert').getByRole('button', { name: '重试' }).tap()
      await expect(note).toBeHidden()
    }
  })
})
