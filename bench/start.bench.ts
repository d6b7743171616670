import type { Page } from '@playwright/test'
import { test } from './fixtures.ts'

/** What people have on the way: 150 ms for every round trip, 10 Mbit/s. */
const SLOW_NETWORK = {
  offline: false,
  latency: 150,
  downloadThroughput: 10e6 / 8,
  uploadThroughput: 10e6 / 8,
}

for (const network of ['no delay', 'slow network'] as const) {
  test(`the app opens on its home tab: ${network}`, async ({ page, signIn, figure }) => {
    if (network === 'slow network') {
      const browser = await page.context().newCDPSession(page)
      await browser.send('Network.enable')
      await browser.send('Network.emulateNetworkConditions', SLOW_NETWORK)
    }
    await signIn()

    for (const start of ['first start', 'second start']) {
      await page.goto('/', { waitUntil: 'commit' })
      const { script, ...times } = await measureStart(page)
      for (const [name, value] of Object.entries(times)) figure(`${start}, ${network}: ${name}`, value)
      // Without a delay and from the browser's store it would be the same figure again.
      if (start === 'first start' && network === 'no delay') figure('script until then', script, 'KB')
      await page.waitForLoadState('networkidle')
    }
  })
}

async function measureStart(page: Page) {
  const timeOf = async (selector: string) => {
    const shown = await page.waitForFunction((it) => showsContent(it) && performance.now(), selector, {
      polling: 'raf',
    })
    return Number(await shown.jsonValue())
  }
  const lastFiguresAt = await timeOf('.asset-card')
  const figuresAt = await timeOf('.asset-card:not(.old)')
  const shownAt = await timeOf('.pane:has(.flash)')
  const firstPaint = await page.waitForFunction(
    () => performance.getEntriesByName('first-contentful-paint')[0]?.startTime,
  )

  const { script, blocked } = await page.evaluate(async (until) => {
    const longTasks = await new Promise<PerformanceEntryList>((resolve) => {
      const observer = new PerformanceObserver((list) => resolve(list.getEntries()))
      observer.observe({ type: 'longtask', buffered: true })
      setTimeout(() => resolve([]), 500)
    })
    const before = ({ startTime }: PerformanceEntry) => startTime < until
    const scripts = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('.js'))
    return {
      script: (scripts.filter(before) as PerformanceResourceTiming[]).reduce(
        (sum, it) => sum + it.encodedBodySize,
        0,
      ),
      blocked: longTasks.filter(before).reduce((sum, { duration }) => sum + duration - 50, 0),
    }
  }, shownAt)

  return {
    'first paint': Number(await firstPaint.jsonValue()),
    // Those of the visit before stand first, where there are any.
    'figures on the asset card': lastFiguresAt,
    'fresh figures on the asset card': figuresAt,
    'all of home': shownAt,
    'main thread blocked until then': blocked,
    script: script / 1024,
  }
}
