/*
 * Checks that pages show days and times by the service's clock, UTC+8, whatever the phone's zone
 * or date is. The browser runs in a zone far behind, and one test also sets its clock a day ahead.
 * Expected times are either worked out from the service's replies or compared between two places
 * that must agree.
 */
import { setClock } from './clock.js'
import { expect, test } from './fixtures'

/** Nineteen hours behind the service, so it is nearly always another day there. */
test.use({ timezoneId: 'Pacific/Pago_Pago' })

test("the last seven days are the service's own, and the page says so", async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/mine/pnl-analysis')
  const week = page.locator('.figure-grid > div').filter({ hasText: '近7日盈亏' }).locator('dd')
  // Waits for a digit, because the text is read only once below and would otherwise be taken
  // before the figure has come.
  await expect(week).toHaveText(/\d/)
  await expect(page.locator('.strip button')).toHaveCount(7)
  await expect(page.locator('.big-figure strong')).toHaveText((await week.textContent())!)
  await expect(page.locator('.h-navbar').getByText('UTC+8')).toBeVisible()
})

test("a strategy's trades and its log go by one clock", async ({ page, signIn }) => {
  await signIn()
  await page.goto('/pages/strategy/my-strategy-detail?id=7001')
  const closed = page.locator('.order').filter({ hasText: /→ .*→/ }).first()
  // The greedy start runs to the last arrow that has a time after it, and the lazy part then takes
  // the first time there: "→ 10:00:00 → 12:34:56" gives 12:34:56. The `s` flag lets the dots cross
  // line breaks.
  const [, end = ''] = /.*→ .*?(\d\d:\d\d:\d\d)/s.exec((await closed.textContent())!)!
  await page.getByRole('button', { name: '日志' }).tap()
  const log = page.getByRole('dialog', { name: '策略日志' })
  await expect(log.getByText('UTC+8')).toBeVisible()
  await expect(log.getByRole('listitem').filter({ hasText: '平仓' }).first()).toContainText(end)
})

test('a trade shows one time on every page, by the clock of the service, though it names another', async ({
  page,
}) => {
  const reply = await page.request.get('/api/v1/strategies/2049/orders?size=4')
  const trade = (await reply.json()).data.items.find((row: { exit_time: string | null }) => row.exit_time)
  expect(trade.entry_time).toMatch(/Z$/)
  // Adding eight hours before `toISOString` makes its digits those of UTC+8. An entry at
  // 2027-01-01T20:30:00Z becomes 2027-01-02T04:30, and below "01/02 04:30 →".
  const [day, clock] = new Date(Date.parse(trade.entry_time) + 8 * 3_600_000).toISOString().split('T')
  const time = `${day!.slice(5).replace('-', '/')} ${clock!.slice(0, 5)} →`

  const shown = page.locator('.page:not([inert])')
  await page.goto('/pages/strategy/detail?id=2049')
  await shown.getByRole('tab', { name: '回测数据' }).tap()
  await shown.getByRole('heading', { name: '近期成交' }).scrollIntoViewIfNeeded()
  const orders = shown.locator('.order').filter({ hasText: time })
  await expect(orders).toHaveCount(1)
  await shown.locator('section:has(.order)').getByRole('button', { name: '查看全部' }).tap()
  await expect(page).toHaveURL(/recent-trades/)
  await expect(orders).toHaveCount(1)
  await page.goBack()
  await shown.getByRole('button', { name: '历史' }).tap()
  await expect(
    page
      .getByRole('dialog', { name: /^策略历史/ })
      .locator('.order')
      .filter({ hasText: time }),
  ).toHaveCount(1)
})

test('the journey, the browser and the service live in the same moment, on any day', async ({ page }) => {
  await page.goto('/')
  const { start } = JSON.parse(process.env.JOURNEYS_CLOCK!)
  const reply = await page.request.get('/api/v1/market/candles?symbol=BTCUSDT&granularity=1m')
  const { candles } = (await reply.json()).data
  // The candle's time is in seconds, the others are in milliseconds.
  const times = [Date.now(), await page.evaluate(() => Date.now()), candles.at(-1).time * 1000]
  const minutes = times.map((time) => Math.abs(time - times[0]!) / 60_000)
  // The newest candle of one minute is named by its beginning and so lies up to a minute back. Two
  // minutes leave room for that and for the requests.
  expect(Math.max(...minutes)).toBeLessThan(2)
  // The clock runs on from its start while the tests run, so hours may have passed, but not a day.
  expect(Math.abs(times[0]! - start)).toBeLessThan(6 * 3_600_000)
})

test("on a phone that is a day ahead, the service's clock says which day it is and what is over", async ({
  page,
  context,
  signIn,
}) => {
  const DAY = 86_400_000
  // Has to be set before the first page loads. The function is sent to the page as text with its
  // argument, so it can't use anything from outside its own body.
  await context.addInitScript(setClock, { start: Date.now() + DAY, since: Date.now(), pace: 1 })
  await signIn()
  await page.goto('/pages/mine/pnl-analysis')
  // A third of a day is eight hours, so this is the date at the service and not the phone's, which
  // is one later.
  const today = new Date(Date.now() + DAY / 3).toISOString().slice(0, 10)
  await expect(page.getByRole('button', { name: `结束日期 ${today}` })).toBeVisible()
  expect(await page.evaluate(() => Date.now())).toBeGreaterThan(Date.now() + DAY / 2)
  const week = page.locator('.figure-grid > div').filter({ hasText: '近7日盈亏' }).locator('dd')
  await expect(week).toHaveText(/\d/)
  await expect(page.locator('.big-figure strong')).toHaveText((await week.textContent())!)

  await page.goto('/pages/activity/index?status=ongoing')
  // It ends at midnight.
  const tonight = page
    .locator('.pane:not([inert])')
    .getByRole('article')
    .filter({ hasText: '策略作者直播间' })
  // By the phone's clock, midnight has passed and the event would be over. The button shows that
  // the service's clock decides.
  await expect(tonight.getByRole('button', { name: '立即报名' })).toBeVisible()
})
