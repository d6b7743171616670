import { expect, type Page } from '@playwright/test'

/** The page below may have choices too. */
const question = (page: Page) => page.locator('.page:not([inert]) main')
export const heading = (page: Page) => question(page).getByRole('heading')

/** Answers the assessment from this question up to the given number. */
export async function answer(page: Page, from: number, to: number, next = '下一题'): Promise<void> {
  for (let number = from; number <= to; number++) {
    await expect(heading(page)).toHaveText(new RegExp(`^${number}\\D`))
    const several = question(page).getByRole('checkbox')
    if (await several.count()) {
      await several.nth(1).tap()
      await several.nth(2).tap()
      await page.getByRole('button', { name: next, exact: true }).tap()
    } else {
      await question(page).getByRole('radio').nth(1).tap()
    }
  }
}
