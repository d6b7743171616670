import type { CDPSession, Page } from '@playwright/test'
import { expect } from '@playwright/test'
import { framesDuring, shareInTime, test, timeOfTap } from './fixtures.ts'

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
  const minute = page.getByRole('button', { name: '1分', exact: true })
  figure('back to a period seen before', await timeOfTap(page, minute, chartOf('1分')))
})

declare global {
  /** Sends so many prices a second, for these pairs in turn. */
  var sendPrices: (pairs: string[], perSecond: number) => void
}

/** Puts a source of prices into the page, in the service's place: as many as wanted, and nothing else. */
async function takeOverPrices(page: Page) {
  await page.addInitScript(() => {
    let listener: ((event: MessageEvent) => void) | undefined
    class PriceSource extends EventTarget {
      static OPEN = 1
      readyState = 1
      constructor() {
        super()
        listener = (event) => this.dispatchEvent(event)
        setTimeout(() => this.dispatchEvent(new Event('open')))
      }
      send() {}
      close() {}
    }
    Object.assign(globalThis, { WebSocket: PriceSource })

    let timer = 0
    let sent = 0
    globalThis.sendPrices = (pairs, perSecond) => {
      clearInterval(timer)
      if (!perSecond) return
      timer = Number(
        setInterval(() => {
          for (let i = 0; i < perSecond / 20; i++) {
            const symbol = pairs[sent++ % pairs.length]
            const data = { symbol, last_price: 100 + (sent % 977) / 10, change_pct_24h: (sent % 41) / 10 - 2 }
            listener?.(
              new MessageEvent('message', { data: JSON.stringify({ channel: `${symbol}@ticker`, data }) }),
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
  await page.goto('/')
  await expect(page.locator('.coin-row')).toHaveCount(4)
  const pairs = await page.locator('.coin-row .pair').allInnerTexts()
  expect(pairs.map((text) => text.replace(/[^A-Z]/g, ''))).toEqual(SHOWN)
  await page.waitForLoadState('networkidle')
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')

  async function shareOf(symbols: string[], perSecond: number): Promise<number> {
    await page.evaluate(([pairs, rate]) => sendPrices(pairs, rate), [symbols, perSecond] as const)
    await page.waitForTimeout(300)
    const before = await metric(session, 'TaskDuration')
    await page.waitForTimeout(SECONDS * 1000)
    return ((await metric(session, 'TaskDuration')) - before) / SECONDS
  }
  const heap = async () => {
    await session.send('HeapProfiler.collectGarbage')
    return metric(session, 'JSHeapUsedSize')
  }

  const atRest = await shareOf([], 0)
  const shown = await shareOf(SHOWN, 200)
  const others = Array.from({ length: 200 }, (_, i) => `COIN${i}USDT`)
  const withOthers = await shareOf([...SHOWN, ...others], 200)
  figure('main thread, at rest', atRest * 100, '%')
  figure('main thread, 200 prices a second in four rows', shown * 100, '%')
  figure('main thread, 200 prices a second, most not shown', withOthers * 100, '%')

  // As many prices as four rows get in ten minutes.
  const before = await heap()
  await shareOf(SHOWN, 600)
  await page.evaluate(() => sendPrices([], 0))
  figure('memory after 2400 more prices', ((await heap()) - before) / 1024, 'KB')
})

test('the list of coins scrolls', async ({ page, figure }) => {
  await takeOverPrices(page)
  await page.goto('/pages/market/index')
  const rows = page.locator('.coin-row')
  const pane = page.locator('.scroll-pane')
  await rows.first().waitFor()
  await pane.evaluate((list) => list.scrollTo(0, list.scrollHeight))
  await expect(rows).toHaveCount(60)
  await pane.evaluate((list) => list.scrollTo(0, 0))
  await page.waitForLoadState('networkidle')

  const pairs = await rows.locator('.pair').allInnerTexts()
  const session = await page.context().newCDPSession(page)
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
    await page.evaluate(([some, rate]) => sendPrices(some, rate), [symbols, ticking * 2] as const)
    const frames = await framesDuring(page, async () => {
      for (const way of [-1500, -1500, 1500, 1500]) await swipe(way)
    })
    figure(`scrolling 60 coins, ${name}: frames in time`, shareInTime(frames), '%')
    figure(`scrolling 60 coins, ${name}: longest frame`, Math.max(...frames))
  }
})
