import { expect } from '@playwright/test'
import { test, timeOfTap } from './fixtures.ts'

test('tabs switch', async ({ page, signIn, figure }) => {
  await signIn()
  await page.goto('/')
  const tab = (index: number) => page.getByRole('navigation').getByRole('button').nth(index)
  await expect(tab(0)).toHaveAttribute('aria-current', 'page')
  await page.waitForLoadState('networkidle')

  figure('a tab opens for the first time', await timeOfTap(page, tab(4), '.pane:nth-of-type(2)'))
  figure('a tab shows again', await timeOfTap(page, tab(0), '.pane:nth-of-type(1)'))
})
