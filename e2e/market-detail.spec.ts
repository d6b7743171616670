/*
 * Checks the chart of a coin by touch: it lives, changes its period, loads older bars and fills
 * the gap after a lost connection. The tests tap a place on the chart, read the time shown in the
 * figures above the candles, and compare such times with each other. The chart has to be drawn
 * before a tap, since places are shares of its box. The last test also moves the clock, so that
 * minutes pass without waiting.
 */
import type { Page, Route } from '@playwright/test'
import { expect, test } from './fixtures'
import { moveFingers } from './touch'

/** The journeys subtract times of the chart from each other, so no clock may be changed between them. */
test.use({ timezoneId: 'Asia/Shanghai' })

const chart = (page: Page) => page.getByRole('img', { name: /^BTC\/USDT/ })
const figures = (page: Page) => page.locator('.candle-panel p')
const price = (page: Page) => page.locator('.summary .price')

async function openDetail(page: Page, query = '') {
  await page.goto(`/pages/market/detail?pair=btcusdt${query}`)
  // The places to tap are worked out from the chart's box, so nothing may go on before it is
  // drawn.
  await expect(chart(page)).toHaveClass(/drawn/)
}

/** The time of the bar at this place, as the figures above the candles show it. */
async function timeAt(page: Page, part: number): Promise<number> {
  const box = (await chart(page).boundingBox())!
  // The part runs from 0 at the left edge to 1 at the right one. The tap chooses a bar, and its
  // opening price in the status shows that the figures now belong to it.
  await page.touchscreen.tap(box.x + box.width * part, box.y + box.height / 2)
  await expect(page.getByRole('status').filter({ hasText: '开盘' })).toBeVisible()
  return shownTime(page)
}

/**
 * The text carries no time zone. The offset added here has to agree with the zone the browser is
 * set to above.
 */
const shownTime = async (page: Page) =>
  Date.parse(`${await figures(page).first().locator('span').first().textContent()}+08:00`)

async function dragBack(page: Page) {
  const box = (await chart(page).boundingBox())!
  const y = box.y + box.height / 2
  // The finger moves to the right, which pulls older bars into view. It stays 20 px away from both
  // edges.
  await moveFingers(page, [
    [
      [box.x + 20, y],
      [box.x + box.width - 20, y],
    ],
  ])
}

for (const venue of ['weex', 'bitget']) {
  test(`at ${venue}, a coin opens its chart, which lives and changes period and indicator`, async ({
    page,
  }) => {
    await page.addInitScript((name) => {
      localStorage.setItem('torvane:exchange_venue', JSON.stringify(name))
    }, venue)
    await page.goto('/')
    await page.locator('.coin-row', { hasText: 'BTC' }).tap()
    await expect(chart(page)).toHaveClass(/drawn/)
    const before = await price(page).textContent()
    await expect(price(page)).not.toHaveText(before!)
    // Both go on.
    const close = figures(page).nth(1).locator('span').last()
    // The two texts are read one after the other, and the price may change in between, so the
    // comparison is repeated until it holds.
    await expect(async () => expect(await close.textContent()).toBe(await price(page).textContent())).toPass()

    await page.getByRole('button', { name: '1小时' }).tap()
    await expect(figures(page).first()).toContainText(/\d:00/)
    // A quarter of the width is 12 bars of one hour, which is 43,200,000 ms.
    expect((await timeAt(page, 0.5)) - (await timeAt(page, 0.25))).toBe(12 * 3_600_000)

    await page.getByRole('button', { name: 'BOLL' }).tap()
    await expect(figures(page).nth(2)).toContainText(/UP=[\d,.]+ *MID/)
    await page.getByRole('button', { name: 'MACD' }).tap()
    await expect(figures(page).nth(2)).toContainText(/DIF=\S+ *DEA=\S+ *MACD=/)
    await page.getByRole('button', { name: '更多' }).tap()
    await page.getByRole('dialog').getByRole('button', { name: '2小时', exact: true }).tap()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(page.getByRole('button', { name: '2小时' })).toHaveAttribute('aria-pressed', 'true')
  })
}

test('a finger goes back beyond the bars that came first', async ({ page }) => {
  await openDetail(page)
  const newest = await timeAt(page, 0.99)
  // The route is set before the drags and keeps the first request for older bars waiting. The bars
  // arrive when the test lets it continue, after a bar has been chosen.
  const older = new Promise<Route>((resolve) => page.route(/candles.*end_time/, resolve, { times: 1 }))
  for (let i = 0; i < 6; i++) await dragBack(page)

  // The bar that was chosen while they loaded stays chosen.
  const chosen = await timeAt(page, 0.5)
  await (await older).continue()
  await expect(page.locator('.older')).toHaveCount(0)
  expect(await shownTime(page)).toBe(chosen)

  for (let i = 0; i < 2; i++) await dragBack(page)
  // Eight pans, each of nearly a whole view of 80 minutes.
  const shown = await timeAt(page, 0.5)
  // Eight pans of at most 80 minutes make 640. Reading at 0.5 instead of 0.99 adds about 39, so
  // some 679 minutes are the most to expect, below the limit of 720.
  expect(newest - shown).toBeGreaterThan(500 * 60_000)
  expect(newest - shown).toBeLessThan(720 * 60_000)
})

test('from a chart that was opened by its address, the way back leads to all coins', async ({ page }) => {
  await openDetail(page)
  await page.getByRole('button', { name: '返回' }).tap()
  await expect(page).toHaveURL('/pages/market/index')
})

test.describe('after a lost connection', () => {
  test.use({ expectedErrors: [/WebSocket|websocket/] })

  test('the price moves on, and no minute is missing', async ({ page, scenario }) => {
    // The clock has to be installed before the page loads, or the app would keep the real one.
    await page.clock.install()
    await openDetail(page)
    await scenario({ socket: 'cut' })
    // Five minutes pass, for the phone and for the market.
    await page.clock.setSystemTime(Date.now() + 5 * 60_000)
    await scenario({ socket: 'on', market: 'later' })
    for (let i = 0; i < 3; i++) {
      const last = await price(page).textContent()
      await expect(price(page)).not.toHaveText(last!)
    }

    // A view holds 80 bars. Adding half a bar aims at its middle: the newest is tapped at 0.99375
    // of the width, the eighth at 0.90625.
    const slot = 1 / 80
    const times: number[] = []
    for (let bar = 0; bar < 8; bar++) times.push(await timeAt(page, 1 - (bar + 0.5) * slot))
    // Times are told as minutes before the newest bar. If one were missing, the row would jump, as
    // in 0, 1, 3.
    expect(times.map((time) => (times[0]! - time) / 60_000)).toEqual([0, 1, 2, 3, 4, 5, 6, 7])
  })
})
