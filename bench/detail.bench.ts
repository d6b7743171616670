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

test('a card leads to the figures of its strategy', async ({ page, signIn, figure }) => {
  await signIn()
  const figures = '.page:nth-of-type(2) .earnings'
  figure(
    'tap on a card to the head and figures of its page',
    await timeOfTap(page, await firstCard(page), figures),
  )
})

test('a card leads to the curve of its strategy', async ({ page, signIn, figure }) => {
  await signIn()
  const curve = '.page:nth-of-type(2) .earnings:has(.drawn)'
  figure('tap on a card to its drawn curve', await timeOfTap(page, await firstCard(page), curve))
})
