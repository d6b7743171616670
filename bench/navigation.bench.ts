/*
 * Measures how fast the app moves between tabs and between pages. The tab test opens one for the
 * first time and then goes back to the one it started from; the page test opens a second page on
 * top and closes it.
 */
import { expect } from '@playwright/test'
import { test, timeOfTap } from './fixtures.ts'

test('tabs switch', async ({ page, signIn, figure }) => {
  await signIn()
  await page.goto('/')
  const tab = (index: number) => page.getByRole('navigation').getByRole('button').nth(index)
  await expect(tab(0)).toHaveAttribute('aria-current', 'page')
  await page.waitForLoadState('networkidle')

  figure('a tab opens for the first time', await timeOfTap(page, tab(4), '.pane:nth-of-type(2)'))
  figure('a tab shows again', await timeOfTap(page, tab(0), '.pane:nth-of-type(1):not(.away)'))
})

test('a page opens and closes', async ({ page, figure }) => {
  await page.goto('/pages/dev/shell')
  const button = (name: string) =>
    page.locator('.page:not([inert])').getByRole('button', { name, exact: true })
  await button('Open').waitFor()
  await page.waitForLoadState('networkidle')

  figure('a page opens', await timeOfTap(page, button('Open'), '.page:nth-of-type(2)'))
  // The end of closing is recognised by the missing `covered` class, so the class has to be there
  // first, or the measurement would end at once.
  await expect(page.locator('.page.covered')).toBeAttached()
  figure('a page closes', await timeOfTap(page, button('Back'), '.page:nth-of-type(1):not(.covered)'))
})
