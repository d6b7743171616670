import type { Page } from '@playwright/test'
import { test } from './fixtures.ts'

/** A typical mobile network: 150 ms for every round trip, 10 Mbit/s. */
const SLOW_NETWORK = {
  offline: false,
  latency: 150,
  downloadThroughput: 10e6 / 8,
  uploadThroughput: 10e6 / 8,
}

// Between two starts the browser shows the manifest, and asks for an icon of that page.
test.use({ expectedErrors: [/favicon\.ico/] })

const PARTS = {
  // If there are entries from the previous visit, they come first.
  'figures on the asset card': '.asset-card',
  'fresh figures on the asset card': '.asset-card:not(.old)',
  'all of home': '.pane:has(.flash)',
}
const STANDS = 'all of home stands'

for (const network of ['no delay', 'slow network'] as const) {
  test(`the app opens on its home tab: ${network}`, async ({ page, signIn, figure }) => {
    if (network === 'slow network') {
      const browser = await page.context().newCDPSession(page)
      await browser.send('Network.enable')
      await browser.send('Network.emulateNetworkConditions', SLOW_NETWORK)
    }
    await signIn()
    await noteTimes(page)

    // From the third start on, the browser has the scripts ready to run.
    for (const start of ['first start', 'second start', 'third start']) {
      // Closes the previous page first: that isn't part of a start.
      await page.goto('/manifest.webmanifest')
      await page.waitForTimeout(500)
      const stands = page.waitForEvent('console', (message) => message.text() === STANDS)
      await page.goto('/', { waitUntil: 'commit' })
      await stands
      const { script, ...times } = await readTimes(page)
      for (const [name, value] of Object.entries(times)) figure(`${start}, ${network}: ${name}`, value)
      // From the browser's cache, without a delay, the figure would be the same again.
      if (start === 'first start' && network === 'no delay') figure('script until then', script, 'KB')
      await page.waitForLoadState('networkidle')
    }
  })
}

/**
 * Measured inside the page, and only when something has changed there: asking from outside would cost the app time.
 */
async function noteTimes(page: Page) {
  await page.addInitScript(
    ([parts, stands]) => {
      const missing = new Map(Object.entries(parts))
      let waits = false
      const changes = new MutationObserver(() => {
        if (!waits) requestAnimationFrame(look)
        waits = true
      })
      function look() {
        waits = false
        for (const [name, selector] of missing) {
          if (!showsContent(selector)) continue
          performance.mark(name)
          missing.delete(name)
        }
        if (missing.size) return
        changes.disconnect()
        // The pictures come a little later.
        setTimeout(() => console.debug(stands), 500)
      }
      if (location.pathname === '/')
        changes.observe(document, {
          attributes: true,
          attributeFilter: ['class'],
          childList: true,
          subtree: true,
        })
    },
    [PARTS, STANDS] as const,
  )
}

const readTimes = (page: Page) =>
  page.evaluate(async (parts) => {
    const seen: PerformanceEntry[] = []
    for (const type of ['longtask', 'largest-contentful-paint']) {
      new PerformanceObserver((list) => seen.push(...list.getEntries())).observe({ type, buffered: true })
    }
    await new Promise((resolve) => setTimeout(resolve, 100))

    const times = new Map(performance.getEntries().map(({ name, startTime }) => [name, startTime]))
    const until = times.get('all of home') ?? Number.NaN
    const longTasks = seen.filter(({ entryType, startTime }) => entryType === 'longtask' && startTime < until)
    const scripts = performance
      .getEntriesByType('resource')
      .filter(
        ({ name, startTime }) => name.endsWith('.js') && startTime < until,
      ) as PerformanceResourceTiming[]
    return {
      'first paint': times.get('first-contentful-paint') ?? Number.NaN,
      ...Object.fromEntries(parts.map((name) => [name, times.get(name) ?? Number.NaN])),
      'largest paint':
        seen.filter(({ entryType }) => entryType === 'largest-contentful-paint').at(-1)?.startTime ??
        Number.NaN,
      'main thread blocked until all stands': longTasks.reduce((sum, { duration }) => sum + duration - 50, 0),
      script: scripts.reduce((sum, it) => sum + it.encodedBodySize, 0) / 1024,
    }
  }, Object.keys(PARTS))
