import { test } from './fixtures.ts'

test('the app opens on its home tab', async ({ page, signIn, figure }) => {
  await signIn()
  await page.goto('/', { waitUntil: 'commit' })
  const timeOf = async (selector: string) => {
    const shown = await page.waitForFunction((it) => showsContent(it) && performance.now(), selector, {
      polling: 'raf',
    })
    return Number(await shown.jsonValue())
  }
  const figuresAt = await timeOf('.asset-card')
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

  figure('first paint', Number(await firstPaint.jsonValue()))
  figure('home shows what the user owns', figuresAt)
  figure('home shows all its content', shownAt)
  figure('main thread blocked until then', blocked)
  figure('script loaded until then, compressed', script / 1024, 'KB')
})
