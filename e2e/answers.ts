import { expect, type Page } from '@playwright/test'

export const heading = (page: Page) => page.locator('.page:not([inert]) main').getByRole('heading')

/** Answers what the assessment asks, from this question to the one of the given number. */
export async function answer(page: Page, from: number, to: number, next = '下一题'): Promise<void> {
  for (let number = from; number <= to; number++) {
    await expect(heading(page)).toHaveText(new RegExp(`^${number}\\D`))
    const several = page.getByRole('checkbox')
    if (await several.count()) {
      await several.nth(1).tap()
      await several.nth(2).tap()
      await page.getByRole('button', { name: next, exact: true }).tap()
    } else {
      await page.getByRole('radio').nth(1).tap()
    }
  }
}
