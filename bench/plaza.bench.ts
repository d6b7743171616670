/*
 * Measures the plaza of strategies: the way to its first cards, to another tab and to another
 * category, and then scrolling through 300 of them. The long list is made from real entries and
 * served page by page in place of the service's. It is loaded at full processor speed, and only
 * the scrolling runs slowed down.
 */
import type { Page } from '@playwright/test'
import { expect } from '@playwright/test'
import { framesDuring, shareInTime, test, timeOfTap } from './fixtures.ts'

const SQUARE = '.plaza .pager > :nth-child(3)'

test('the plaza opens with its cards, and so does another category', async ({ page, signIn, figure }) => {
  await signIn()
  await page.goto('/')
  await page.getByRole('article').first().waitFor()
  await page.waitForLoadState('networkidle')

  const plaza = page.getByRole('navigation').getByRole('button', { name: '策略', exact: true })
  figure('tap on the plaza to its first cards', await timeOfTap(page, plaza, '.plaza [role=article]'))
  await page.waitForLoadState('networkidle')
  const square = page.getByRole('tab', { name: '广场' })
  figure('tap on the square to its cards', await timeOfTap(page, square, `${SQUARE} [role=article]`))
  await page.waitForLoadState('networkidle')
  const grids = page.getByRole('button', { name: '网格', exact: true })
  // The first card itself has to be a grid, so cards left from the previous category don't count.
  const firstGrid = `${SQUARE} .rows > :first-child [aria-label*="网格"]`
  figure('change of category to its cards', await timeOfTap(page, grids, firstGrid))
})

/** Replaces the service's plaza with one of 300 strategies. */
async function enlargePlaza(page: Page) {
  const reply = await page.request.get('/api/v1/strategies/library?tab=square&size=60')
  const { data } = await reply.json()
  // Repeats 60 real strategies five times, under ids of their own from 5000 to 5299. It needs all
  // 60 from the service: past the end of a shorter reply, an entry would have nothing but its id.
  const items = Array.from({ length: 300 }, (_, i) => ({ ...data.items[i % 60], id: String(5000 + i) }))
  await page.route('**/strategies/library?**', (route) => {
    const query = new URL(route.request().url()).searchParams
    // Pages count from 1: page 2 with a size of 20 gives the entries 20 to 39. The total stays
    // 300, whatever the page.
    const [at, size] = [Number(query.get('page')) - 1, Number(query.get('size'))]
    const rows = items.slice(at * size, (at + 1) * size)
    return route.fulfill({ json: { code: 0, data: { items: rows, total: items.length } } })
  })
}

test('300 strategies scroll', async ({ page, signIn, figure }) => {
  test.slow()
  await signIn()
  await enlargePlaza(page)
  // At full speed until all cards are there.
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  await page.goto('/pages/strategy/index')
  await page.getByRole('tab', { name: '广场' }).tap()
  const cards = page.locator(`${SQUARE} [role=article]`)
  const pane = page.locator(`${SQUARE} .scroll-pane`)
  await cards.first().waitFor()
  // The list grows as it is scrolled, so each try goes to what is the end by then. The short inner
  // timeout makes the next try come soon.
  await expect(async () => {
    await pane.evaluate((list) => list.scrollTo(0, list.scrollHeight))
    await expect(cards).toHaveCount(300, { timeout: 200 })
  }).toPass({ timeout: 60_000 })
  // From the middle, the swipes have room in both directions.
  await pane.evaluate((list) => list.scrollTo(0, list.scrollHeight / 2))
  await page.waitForLoadState('networkidle')

  // Back to the phone's speed for the part that is measured.
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const frames = await framesDuring(page, async () => {
    for (const yDistance of [-3000, -3000, 3000, 3000]) {
      const gesture = { x: 195, y: 500, yDistance, speed: 2500, gestureSourceType: 'touch' } as const
      await session.send('Input.synthesizeScrollGesture', gesture)
    }
  })
  figure('scrolling 300 strategies: frames in time', shareInTime(frames), '%')
  figure('scrolling 300 strategies: longest frame', Math.max(...frames))
})
