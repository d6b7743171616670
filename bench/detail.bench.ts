import type { Page } from '@playwright/test'
import { test, timeOfTap } from './fixtures.ts'

/** The name on the first card of the plaza, once the network is quiet. */
async function firstCard(page: Page) {
  await page.goto('/pages/strategy/index')
  const name = page.getByRole('article').first().getByRole('heading').getByRole('button')
  await name.waitFor()
  await page.waitForLoadState('networkidle')
  // Code is fetched ahead here, as it would be while a user reads the cards.
  await page.waitForTimeout(3000)
  return name
}

test('a card leads to the settings of its strategy', async ({ page, signIn, figure }) => {
  await signIn()
  const settings = '.page:nth-of-type(2) .tab-panel .figure-grid'
  figure(
    'tap on a card to the head and settings of its page',
    await timeOfTap(page, await firstCard(page), settings),
  )
})

test('a tab leads to the curve of a strategy', async ({ page, signIn, figure }) => {
  await signIn()
  await (await firstCard(page)).tap()
  const tab = page.locator('.page:nth-of-type(2) [role=tab]').nth(1)
  await tab.waitFor()
  await page.waitForTimeout(3000)
  figure(
    "tap on a strategy's second tab to its drawn curve",
    await timeOfTap(page, tab, '.page:nth-of-type(2) section:has(.drawn)'),
  )
})
