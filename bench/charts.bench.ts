/*
 * Measures how smoothly a candle chart follows a dragging finger and a pinch, for two amounts of
 * data, with and without live ticks. While touches are sent from outside for two seconds, the page
 * notes the length of its own frames. The script counter is read before and after, and the three
 * figures come from these two sources.
 */
import { expect } from '@playwright/test'
import type { CDPSession } from '@playwright/test'
import { test } from './fixtures.ts'

const TIME = 2000

for (const [bars, ticks] of [
  [500, 0],
  [500, 10],
  [5000, 0],
  [5000, 10],
] as const) {
  test(`fingers on ${bars} candles, ${ticks} ticks a second`, async ({ page, figure }) => {
    await page.goto(`/pages/dev/charts?bars=${bars}&ticks=${ticks}`)
    const chart = page.getByRole('img', { name: 'BTC/USDT' })
    await expect(chart).toHaveClass(/drawn/)
    const { x, y, width, height } = (await chart.boundingBox())!
    const middle = { x: x + width / 2, y: y + height * 0.4 }
    const phone = await page.context().newCDPSession(page)
    await phone.send('Performance.enable')
    const name = `${bars} candles${ticks ? `, ${ticks} ticks/s` : ''}`

    const ways = {
      // Back and forth, so that it never reaches the end of the data.
      drag: (part: number) => [{ x: middle.x + Math.sin(part * 4 * Math.PI) * width * 0.45, y: middle.y }],
      // Two fingers at equal distance from the middle, opening and closing twice. The distance
      // goes from 0.05 * 0.9 = 4.5% of the width at part 0 to 0.45 * 0.9 = 40.5% at part 0.25.
      pinch: (part: number) => {
        const reach = width * (0.25 - 0.2 * Math.cos(part * 4 * Math.PI)) * 0.9
        return [
          { x: middle.x - reach, y: middle.y },
          { x: middle.x + reach, y: middle.y },
        ]
      },
    }
    for (const [way, placesAt] of Object.entries(ways)) {
      const before = await scriptTime(phone)
      // Counting has to run alongside the touches, so the promise is awaited only after them.
      const frames = page.evaluate(
        (time) =>
          new Promise<number[]>((resolve) => {
            const lengths: number[] = []
            let last = 0
            const start = performance.now()
            const count = (now: number) => {
              // The first frame has no predecessor to measure from.
              if (last) lengths.push(now - last)
              last = now
              if (now - start < time) requestAnimationFrame(count)
              else resolve(lengths)
            }
            requestAnimationFrame(count)
          }),
        TIME,
      )
      await moveFor(phone, TIME, placesAt)
      const lengths = await frames
      const used = (await scriptTime(phone)) - before
      figure(
        `${name}: ${way}, frames in time`,
        (100 * lengths.filter((length) => length < 17.5).length) / lengths.length,
        '%',
      )
      figure(`${name}: ${way}, longest frame`, Math.max(...lengths))
      // Seconds of script per second of test: 0.3 s within the 2 s give 150 ms/s.
      figure(`${name}: ${way}, script`, (1000 * used) / (TIME / 1000), 'ms/s')
    }
  })
}

async function scriptTime(phone: CDPSession): Promise<number> {
  const { metrics } = await phone.send('Performance.getMetrics')
  return metrics.find(({ name }) => name === 'ScriptDuration')!.value
}

/** Fingers that move as often as a phone reports them, whether or not the page keeps up. */
async function moveFor(
  phone: CDPSession,
  time: number,
  placesAt: (part: number) => { x: number; y: number }[],
) {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', places: { x: number; y: number }[]) =>
    phone.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: places.map((place, id) => ({ ...place, id })),
    })
  const start = performance.now()
  await touch('touchStart', placesAt(0))
  const moves: Promise<unknown>[] = []
  // The place follows from the clock, not from the number of moves, so a late timer makes a bigger
  // step and the gesture still ends on time. Replies are collected, not awaited, or a slow page
  // would slow the fingers.
  for (let now = 0; now < time; now = performance.now() - start) {
    moves.push(touch('touchMove', placesAt(now / time)))
    await new Promise((resolve) => setTimeout(resolve, 8))
  }
  // The fingers lift only after the page has dealt with the moves still under way.
  await Promise.all(moves)
  await touch('touchEnd', [])
}
