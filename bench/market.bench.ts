/*
 * Measures the market: how fast charts open, what a stream of prices costs in processor time and
 * memory, and how smoothly the list scrolls. For the last two, a fake socket is put in before the
 * page loads, and `sendPrices` feeds the app from inside the page at a chosen rate. The cost of
 * making the prices is measured by itself first and subtracted. CPU time and heap size are read
 * through a browser session of the test's own.
 */
import type { CDPSession, Page } from '@playwright/test'
import { expect } from '@playwright/test'
import { framesDuring, shareInTime, test, timeOfTap } from './fixtures.ts'

/**
 * The label names the period, so a chart of the previous period that is still on screen doesn't
 * end the measurement.
 */
const chartOf = (period: string) => `.candle-panel.ready:has(.drawn[aria-label="BTC/USDT ${period}"])`

test('a coin opens its chart, and the chart another period', async ({ page, figure }) => {
  await page.goto('/')
  const coin = page.locator('.coin-row', { hasText: 'BTC' })
  await coin.waitFor()
  await page.waitForLoadState('networkidle')

  figure('tap on a coin to its drawn chart', await timeOfTap(page, coin, chartOf('1分')))
  await page.waitForTimeout(500)
  const hour = page.getByRole('button', { name: '1小时' })
  figure('change of period', await timeOfTap(page, hour, chartOf('1小时')))
  // Without `exact`, the name would also match buttons that merely contain it.
  const minute = page.getByRole('button', { name: '1分', exact: true })
  figure('back to a period seen before', await timeOfTap(page, minute, chartOf('1分')))
})

declare global {
  /** Makes this many prices a second for these pairs in turn. With `heard` false, the app doesn't get them. */
  var sendPrices: (pairs: string[], perSecond: number, heard?: boolean) => void
}

/** Replaces the service as the source of prices: the page gets exactly as many as wanted. */
async function takeOverPrices(page: Page) {
  await page.addInitScript(() => {
    // Has no listeners: messages sent here cost as much to make, but the app never hears them.
    const nobody = new EventTarget()
    const sources: EventTarget[] = []
    class PriceSource extends EventTarget {
      static OPEN = 1
      readyState = 1
      constructor() {
        super()
        sources.push(this)
        // Opens after the constructor has returned, so that the app can attach its listeners
        // first.
        setTimeout(() => this.dispatchEvent(new Event('open')))
      }
      send() {}
      close() {}
    }
    Object.assign(globalThis, { WebSocket: PriceSource })

    let timer = 0
    let sent = 0
    globalThis.sendPrices = (pairs, perSecond, heard = true) => {
      // There is one timer at most: a new call replaces the stream of the last one, and a rate of
      // 0 just stops it.
      clearInterval(timer)
      if (!perSecond) return
      timer = Number(
        setInterval(() => {
          // The timer fires 20 times a second, so 200 prices a second are 10 in each round.
          for (let i = 0; i < perSecond / 20; i++) {
            const symbol = pairs[sent++ % pairs.length]
            // Successive prices differ, so that there is something new to show: they climb from
            // 100 to 197.6 in steps of 0.1 and start over. The change runs from -2 to 2.
            const data = { symbol, last_price: 100 + (sent % 977) / 10, change_pct_24h: (sent % 41) / 10 - 2 }
            const message = JSON.stringify({ channel: `${symbol}@ticker`, data })
            ;((heard && sources.at(-1)) || nobody).dispatchEvent(
              new MessageEvent('message', { data: message }),
            )
          }
        }, 50),
      )
    }
  })
}

async function metric(session: CDPSession, name: string): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics')
  return metrics.find((one) => one.name === name)!.value
}

const SHOWN = ['BTCUSDT', 'ETHUSDT', 'XRPUSDT', 'BNBUSDT']
const SECONDS = 4

test('prices cost little', async ({ page, figure }) => {
  await takeOverPrices(page)
  await page.goto('/pages/market/index')
  await expect(page.locator('.coin-row').nth(3)).toContainText('BNB')
  await page.waitForLoadState('networkidle')
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')
  // Slowing down the processor would slow the thread's clock too, so it runs at full speed and the time counts
  // fourfold.
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 })

  // The share of one thread that is busy, scaled to the slower phone: 0.2 s of thread time within
  // 4 s is 5%, which counts as 20%. The short wait keeps the switch to the new stream out of the
  // reading.
  async function shareOf(symbols: string[], perSecond: number, heard = true): Promise<number> {
    await page.evaluate((args) => sendPrices(...args), [symbols, perSecond, heard] as const)
    await page.waitForTimeout(300)
    const before = await metric(session, 'ThreadTime')
    await page.waitForTimeout(SECONDS * 1000)
    return (4 * ((await metric(session, 'ThreadTime')) - before)) / SECONDS
  }
  const heap = async () => {
    // Garbage would hide what the app really holds on to.
    await session.send('HeapProfiler.collectGarbage')
    return metric(session, 'JSHeapUsedSize')
  }

  // Lets the app finish what it does when it has nothing better to do.
  await page.waitForTimeout(3000)
  // The baseline: making 200 prices a second without the app hearing them.
  const unheard = await shareOf(SHOWN, 200, false)
  const shown = await shareOf(SHOWN, 200)
  const others = Array.from({ length: 200 }, (_, i) => `COIN${i}USDT`)
  // The pairs take turns, so only 4 of 204 prices belong to the four rows.
  const withOthers = await shareOf([...SHOWN, ...others], 200)
  figure('share of the main thread for 200 prices a second in four rows', (shown - unheard) * 100, '%')
  figure('the same, most of them not shown', (withOthers - unheard) * 100, '%')

  // As many prices as four rows get in ten minutes.
  const before = await heap()
  await shareOf(SHOWN, 600)
  // Stops the stream before memory is read.
  await page.evaluate(() => sendPrices([], 0))
  figure('memory after 2400 more prices', ((await heap()) - before) / 1024, 'KB')
})

test('the list of coins scrolls', async ({ page, figure }) => {
  await takeOverPrices(page)
  await page.goto('/pages/market/index')
  const rows = page.locator('.coin-row')
  const pane = page.locator('.scroll-pane')
  await rows.first().waitFor()
  // Going to the end brings in the remaining rows; scrolling is measured only once all 60 are
  // there.
  await pane.evaluate((list) => list.scrollTo(0, list.scrollHeight))
  await expect(rows).toHaveCount(60)
  await pane.evaluate((list) => list.scrollTo(0, 0))
  await page.waitForLoadState('networkidle')

  const pairs = await rows.locator('.pair').allInnerTexts()
  const session = await page.context().newCDPSession(page)
  // A negative distance moves down the list. At 2000 pixels a second, 1500 pixels take 0.75 s.
  const swipe = (yDistance: number) =>
    session.send('Input.synthesizeScrollGesture', {
      x: 195,
      y: 500,
      yDistance,
      speed: 2000,
      gestureSourceType: 'touch',
    })
  for (const [name, ticking] of [
    ['at rest', 0],
    ['40 of them ticking', 40],
  ] as const) {
    const symbols = pairs.slice(0, ticking).map((pair) => pair.replace(/[^A-Z0-9]/g, ''))
    // Two prices a second for each ticking pair, 80 in all. At rest the rate is 0, so the empty
    // list is never read from.
    await page.evaluate(([some, rate]) => sendPrices(some, rate), [symbols, ticking * 2] as const)
    const frames = await framesDuring(page, async () => {
      // Down twice and up twice, so that the second round starts near the top again.
      for (const way of [-1500, -1500, 1500, 1500]) await swipe(way)
    })
    figure(`scrolling 60 coins, ${name}: frames in time`, shareInTime(frames), '%')
    figure(`scrolling 60 coins, ${name}: longest frame`, Math.max(...frames))
  }
})
