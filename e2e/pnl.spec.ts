/*
 * Checks the profit and loss page: its figures, the calendar of a month, the strip of days, the
 * review by AI and the state without a connection. Where a test needs trouble, a route lets the
 * service answer and then holds, changes or drops that answer. A route has to be in place before
 * the tap or load whose request it should catch. `numberIn` waits for a figure before it reads it,
 * which keeps placeholders out of the comparisons.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'

const PAGE = '/pages/mine/pnl-analysis'
const ANALYSIS = '**/strategies/my/pnl-analysis?**'
const REVIEW = '**/contract-pnl/ai-analysis/today'

const hero = (page: Page) => page.locator('.big-figure strong')
const days = (page: Page) => page.locator('.month .day')
/** The figure below a label. */
const figure = (page: Page, label: string) =>
  page.locator('.figure-grid > div').filter({ hasText: label }).locator('dd')

/** The value of a figure, once it is there. */
async function numberIn(place: Locator) {
  // `textContent()` reads once, so without this wait it could take a placeholder such as `--`,
  // which becomes NaN.
  await expect(place).toHaveText(/\d/)
  // The minus stays: `+1,234.50` becomes 1234.5 and `-1,234.50` becomes -1234.5.
  return Number((await place.textContent())?.replace(/[+,]/g, ''))
}

test('from the home tab to the days behind its figure, and back to the month before', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/index/index')
  const today = page.getByRole('button', { name: /今日盈亏/ })
  const earned = await numberIn(today.locator('strong'))
  await today.tap()
  await expect(page).toHaveURL(PAGE)
  expect(await numberIn(figure(page, '今日盈亏'))).toBe(earned)
  expect(await numberIn(figure(page, '近7日盈亏'))).toBe(await numberIn(hero(page)))

  await page.getByRole('button', { name: '日历图' }).tap()
  // Today's value has to be there before the listener is added, or requests of the opening page
  // could count as asked for the month.
  await expect(page.locator('[aria-current=date] strong')).toHaveText(/\d/)
  const asked: string[] = []
  page.on('request', (request) => request.url().includes('/my/') && asked.push(request.url()))
  const total = await hero(page).textContent()
  await page.getByRole('button', { name: '前一个月' }).tap()
  // The text of a cell is the day and then its value, so `1+12.5` matches and `1--` doesn't.
  await expect(days(page).first()).toHaveText(/^1[+-]?\d/)
  await expect(days(page).filter({ hasText: '--' })).toHaveCount(0)
  expect(asked).toHaveLength(1)
  expect(await hero(page).textContent()).toBe(total)

  await days(page).nth(9).tap()
  const [date = '', value = ''] = (await days(page).nth(9).getAttribute('aria-label'))!.split(' ')
  // Signs and dots in the value are escaped, since `+12.5` would otherwise be read as a pattern:
  // it becomes `\+12\.5`.
  await expect(page.locator('.day-value')).toHaveText(new RegExp(`${date}.*${value.replace(/\W/g, '\\$&')}`))
})

test('a month is readable on the smallest phone, and days that nobody knows are no zeros', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize({ width: 320, height: 640 })
  await page.route(ANALYSIS, async (route) => {
    const reply = await (await route.fetch()).json()
    for (const day of reply.data.daily_pnls) day.value = -98765.43
    // Without the first three entries, days 1 to 3 of the month before have no value and show
    // `--`. Day 4 keeps -98765.43, which is -9.88 times ten thousand and shows as `-9.9万`.
    reply.data.daily_pnls.splice(0, 3)
    await route.fulfill({ json: reply })
  })
  await signIn()
  await page.goto(PAGE)
  await expect(page.getByText(/^仅含 .+ 起的盈亏$/)).toBeVisible()
  await page.getByRole('button', { name: '日历图' }).tap()
  await page.getByRole('button', { name: '前一个月' }).tap()
  await expect(days(page).nth(3)).toHaveText('4-9.9万')
  await expect(days(page).nth(2)).toHaveText('3--')
  // Content that is wider than its cell makes `scrollWidth` larger than `clientWidth`; the texts
  // of such cells are returned so that a failure names them.
  const overflowing = await days(page).evaluateAll((cells) =>
    cells.filter((cell) => cell.scrollWidth > cell.clientWidth).map((cell) => cell.textContent),
  )
  expect(overflowing).toEqual([])
})

test('quick changes of the range end on the right one, at its newest day', async ({ page, signIn }) => {
  await signIn()
  await page.goto(PAGE)
  await expect(hero(page)).toHaveText(/\d/)
  let release!: () => void
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route(ANALYSIS, async (route) => {
    if (route.request().url().endsWith('days=30')) await held
    await route.continue()
  })
  // This sum shows before the range is chosen, so the total of the 30 days can be checked against
  // it later.
  const month = await numberIn(figure(page, '近30日盈亏'))
  await page.getByRole('button', { name: '近30日' }).tap()
  await page.getByRole('button', { name: '近7日' }).tap()
  await expect(page.locator('.strip button')).toHaveCount(7)
  const late = page.waitForResponse((response) => response.url().endsWith('days=30'))
  release()
  await late
  await expect(page.locator('.strip button')).toHaveCount(7)

  await page.getByRole('button', { name: '近30日' }).tap()
  await expect(page.locator('.strip button')).toHaveCount(30)
  expect(await numberIn(hero(page))).toBe(month)
  await expect(page.locator('.strip button').last()).toBeInViewport({ ratio: 0.9 })
  await expect(page.locator('.strip button').first()).not.toBeInViewport()
})

test.describe('without a connection', () => {
  test.use({ expectedErrors: [/Failed to load resource/] })

  test('the day is reviewed once, also when the answer gets lost', async ({ page, signIn }) => {
    await signIn()
    await page.route(REVIEW, async (route) => {
      if (route.request().method() !== 'POST') return route.continue()
      // The service does the review here; only the page doesn't hear of it. It has to find the
      // result by reading, which the route lets through.
      await route.fetch()
      await route.abort()
    })
    await page.goto(PAGE)
    await page.getByRole('button', { name: 'AI分析' }).tap()
    await expect(page.getByText('今日 AI 复盘已生成')).toBeVisible()
    await expect(page.getByText(/今日共平仓 \d+ 笔/)).toBeVisible()
    await page.reload()
    await expect(page.getByText('已生成', { exact: true })).toBeVisible()
    await expect(page.getByRole('button', { name: 'AI分析' })).toHaveCount(0)
  })

  test('the last figures stay, and the page goes on by itself once it is back', async ({
    page,
    signIn,
    context,
  }) => {
    await signIn()
    await page.goto(PAGE)
    await expect(hero(page)).toHaveText(/\d/)
    const week = await hero(page).textContent()
    const month = await numberIn(figure(page, '近30日盈亏'))
    await context.setOffline(true)
    await page.getByRole('button', { name: '近30日' }).tap()
    await expect(page.getByRole('alert').first()).toBeVisible()
    // The service had already added it up.
    expect(await numberIn(hero(page))).toBe(month)
    await page.getByRole('button', { name: '近7日' }).tap()
    await expect(hero(page)).toHaveText(week!)
    await page.getByRole('button', { name: '近30日' }).tap()
    // Nothing is tapped after this, so the 30 bars have to come from the page going on by itself.
    await context.setOffline(false)
    await expect(page.locator('.strip button')).toHaveCount(30)
  })
})

test('after midnight the last days end on the new day', async ({ page, signIn }) => {
  // The clock is put in before the page loads, so the app's first look at the time is already
  // 23:59 at UTC+8.
  await page.clock.install({ time: new Date('2027-01-01T23:59:00+08:00') })
  // The phone's clock counts where the service's can't be read.
  await page.route('**/api/**', async (route) => {
    const response = await route.fetch()
    // Header names are in lower case here. With `headers` given, `fulfill` sends these in place of
    // the response's own and keeps its status and body.
    const { date: _, ...headers } = response.headers()
    await route.fulfill({ response, headers })
  })
  await signIn()
  await page.goto(PAGE)
  await expect(page.getByRole('button', { name: '结束日期 2027-01-01' })).toBeVisible()
  // Setting the time fires no timers, so the page has to learn of the new day when it becomes
  // visible again.
  await page.clock.setSystemTime(new Date('2027-01-02T00:01:00+08:00'))
  for (const state of ['hidden', 'visible']) {
    await page.evaluate((visibilityState) => {
      Object.defineProperty(document, 'visibilityState', { value: visibilityState, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, state)
  }
  await expect(page.getByRole('button', { name: '结束日期 2027-01-02' })).toBeVisible()
  // Seven days with both ends counted: 27 December to 2 January.
  await expect(page.getByRole('button', { name: '开始日期 2026-12-27' })).toBeVisible()
})

test('what only an account at WEEX can show gives way to the way to one', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await scenario({ exchange: 'missing' })
  await page.goto(PAGE)
  await expect(hero(page)).toHaveText(/\d/)
  const connect = page.getByRole('button', { name: '去连接' })
  await expect(connect).toBeVisible()
  await expect(page.getByText(/今日 AI 评价|资产走势$/)).toHaveCount(0)
  // A missing account is no failure, so none may be reported.
  await expect(page.getByText(/加载失败/)).toHaveCount(0)
  await connect.tap()
  await expect(page).toHaveURL('/pages/mine/index')
})

test('a visitor is offered to sign in, and comes back to his figures', async ({ page }) => {
  await page.goto(PAGE)
  await expect(page.getByText('登录后查看盈亏分析')).toBeVisible()
  await page.getByRole('button', { name: '去登录' }).tap()
  await expect(page).toHaveURL('/pages/login/index')
  await page.goBack()
  await expect(page).toHaveURL(PAGE)
  await expect(page.getByRole('button', { name: '去登录' })).toBeVisible()
})
