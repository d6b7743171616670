/*
 * Measures the time from a tap on the tab of the user's own strategies to the first card with
 * content, once home is quiet.
 */
import { test, timeOfTap } from './fixtures.ts'

test("the user's own strategies open with their figures", async ({ page, signIn, figure }) => {
  await signIn()
  await page.goto('/')
  await page.getByRole('article').first().waitFor()
  await page.waitForLoadState('networkidle')

  const tab = page.getByRole('navigation').getByRole('button', { name: '我的策略' })
  figure('tap on my strategies to the first cards', await timeOfTap(page, tab, '.mine-card'))
})
