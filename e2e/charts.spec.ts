/*
 * Touches the charts of a development page as fingers would, and checks who gets the gesture: the
 * chart or the page that scrolls. Places are given as shares of a chart and turned into pixels for
 * the touch helpers. The outcome is read from `data-window` for the candles, from the `dl` for the
 * figures and from the scroll pane for the page. Each test begins on a fresh page whose candles
 * are drawn.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { moveFingers, type Place } from './touch'

/** A place in a chart, as shares of its width and height. */
async function placeIn(chart: Locator, x: number, y: number): Promise<Place> {
  // The box is relative to the viewport, so it has to be measured after any scrolling. With a box
  // that begins at 10 and is 300 wide, a share of 0.5 gives 160.
  const box = (await chart.boundingBox())!
  return [box.x + box.width * x, box.y + box.height * y]
}

const candles = (page: Page) => page.getByRole('img', { name: 'BTC/USDT' })
/**
 * Turns a text such as "400-479" into the first and last bar in view. Candles that nobody has
 * moved have no such attribute, and reading it then waits until the timeout.
 */
const windowOf = async (page: Page) => {
  const text = await page.locator('[data-window]').getAttribute('data-window')
  return text!.split('-').map(Number) as [number, number]
}
const scrollTop = (page: Page) => page.locator('.scroll-pane').evaluate((pane) => pane.scrollTop)

test.beforeEach(async ({ page }) => {
  await page.goto('/pages/dev/charts')
  await expect(candles(page)).toHaveClass(/drawn/)
})

test('a finger moves the candles, and the page stays where it is', async ({ page }) => {
  const chart = candles(page)
  const { width } = (await chart.boundingBox())!
  // 80 bars are in view at first, 420 to 499. Moving them 20 slots to the right brings 400 to 479.
  const slot = width / 80
  const [x, y] = await placeIn(chart, 0.3, 0.4)
  // The finger first goes sideways and then far up. Once the chart has the gesture, the way up
  // must not scroll the page.
  await moveFingers(page, [
    [
      [x, y],
      [x + 20 * slot, y + 4],
      [x + 20 * slot, y - 160],
    ],
  ])
  await expect.poll(() => windowOf(page)).toEqual([400, 479])
  expect(await scrollTop(page)).toBe(0)
})

test('a finger that goes up scrolls the page and leaves the candles', async ({ page }) => {
  const [x, y] = await placeIn(candles(page), 0.5, 0.8)
  await moveFingers(page, [
    [
      [x, y],
      [x + 10, y - 200],
    ],
  ])
  await expect.poll(() => scrollTop(page)).toBeGreaterThan(100)
  await expect(page.locator('[data-window]')).toHaveCount(0)
})

test('two fingers spread to half as many candles, and one goes on from there', async ({ page }) => {
  const chart = candles(page)
  const [left, y] = await placeIn(chart, 0.4, 0.4)
  const [right] = await placeIn(chart, 0.6, 0.4)
  const [farLeft] = await placeIn(chart, 0.3, 0.4)
  const [farRight] = await placeIn(chart, 0.7, 0.4)
  const { width } = (await chart.boundingBox())!
  // The fingers go from 0.2 to 0.4 of the width apart, so 80 bars become 40 around the same
  // middle: 440 to 479. The first finger then goes back a quarter of the width, which is now 10
  // bars.
  await moveFingers(page, [
    [
      [left, y],
      [farLeft, y],
      [farLeft + width / 4, y],
    ],
    [
      [right, y],
      [farRight, y],
    ],
  ])
  // From 440 to 479, and a quarter of that back.
  await expect.poll(() => windowOf(page)).toEqual([430, 469])
})

test('a tap shows the figures of a bar, a drag takes them away', async ({ page }) => {
  const chart = candles(page)
  const [x, y] = await placeIn(chart, 0.2, 0.4)
  await page.touchscreen.tap(x, y)
  const figures = page.locator('dl')
  await expect(figures).toContainText('开')
  await moveFingers(page, [
    [
      [x, y],
      [x + 60, y],
    ],
  ])
  await expect(figures).toHaveCount(0)
})

test('each of the charts draws something, in both themes', async ({ page }) => {
  const charts = page.locator('.plot')
  await expect(page.locator('.plot.drawn')).toHaveCount(8)
  // Takes the pixels of each canvas as text. Equal pictures, such as empty canvases of one size,
  // would fall together in the set below and make it smaller than eight.
  const pictures = () =>
    charts.evaluateAll((plots) => plots.map((plot) => plot.querySelector('canvas')!.toDataURL()))
  const dark = await pictures()
  expect(new Set(dark).size).toBe(8)
  await page.getByRole('button', { name: 'Theme' }).click()
  // Compares each picture with the one at the same place before, until none is left that the theme
  // hasn't changed.
  await expect.poll(async () => (await pictures()).filter((picture, i) => picture === dark[i])).toEqual([])
})

test('a tap on a curve chooses the nearest day, one on its dates none', async ({ page }) => {
  const chart = page.getByRole('img', { name: 'Daily PnL' })
  const chosen = page.getByRole('heading', { name: 'bgDailyCurve' }).locator('output')
  await chart.scrollIntoViewIfNeeded()
  await page.touchscreen.tap(...(await placeIn(chart, 0.96, 0.5)))
  await expect(chosen).toHaveText('29')
  // The place is low enough to lie on the dates. Halfway across, a tap that counted would choose
  // another day than 29.
  await page.touchscreen.tap(...(await placeIn(chart, 0.5, 0.97)))
  expect(await chosen.textContent()).toBe('29')
})

test('a finger that rests on a curve reads its day, and goes on reading without scrolling', async ({
  page,
}) => {
  const chart = page.getByRole('img', { name: 'Cumulative PnL' })
  const figures = page.locator('dl')
  await chart.scrollIntoViewIfNeeded()
  const top = await scrollTop(page)
  const [x, y] = await placeIn(chart, 0.5, 0.4)
  // `touchscreen` can only tap. A finger that stays down needs its start, moves and end sent one
  // by one over the DevTools protocol.
  const browser = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    browser.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', [{ x, y }])
  // The figures have to be there before the finger moves, since a finger that moves at once would
  // scroll the page.
  await expect(figures).toContainText('累计盈亏')
  const first = await figures.textContent()
  // Ends 60 pixels to the right and 100 up, far enough to scroll if the chart let go of the
  // finger.
  for (let step = 1; step <= 10; step++) await touch('touchMove', [{ x: x + 6 * step, y: y - 10 * step }])
  await expect(figures).not.toHaveText(first!)
  await touch('touchEnd', [])
  expect(await scrollTop(page)).toBe(top)
})

test('a chart gets narrower with its page, as when a phone is turned back', async ({ page }) => {
  const widths = () =>
    candles(page).evaluate((chart) => [chart.clientWidth, chart.querySelector('canvas')!.clientWidth])
  const [before] = await widths()
  await page.setViewportSize({ width: 700, height: 400 })
  await expect.poll(async () => (await widths())[1]).toBeGreaterThan(before! + 20)
  await page.setViewportSize({ width: 375, height: 812 })
  // Checks the larger of both widths, because a canvas that kept its size would stick out of a
  // chart that had shrunk.
  await expect.poll(async () => Math.max(...(await widths()))).toBeLessThanOrEqual(375)
})
