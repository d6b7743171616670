/*
 * Shared steps for journeys through login, sign-up and password pages in two languages. `read`
 * ties the top page to one set of texts and returns actions that take text keys, so the same
 * journey runs in either language. The exported constants are such keys.
 */
import { expect, type Page } from '@playwright/test'
import { readTexts } from '../scripts/texts'
import { moveFingers } from './touch'

export const CODE = '123456'
export const LANGUAGES = [
  { locale: 'zh-CN', texts: readTexts('zh-Hans'), refusal: 0 },
  { locale: 'en-US', texts: readTexts('en'), refusal: 1 },
] as const

/** The page on top, with the texts of one language. */
export function read(page: Page, texts: Record<string, string>) {
  // A key without a text stands for itself, so `warned` can also be given the words as they
  // appear.
  const say = (key: string) => texts[key] ?? key
  const top = page.locator('.page:not([inert])')
  return {
    top,
    field: (key: string) => top.getByLabel(say(key), { exact: true }),
    tap: (key: string) => top.getByRole('button', { name: say(key), exact: true }).tap(),
    turnTo: (tab: string) => top.getByRole('tab', { name: say(tab) }).tap(),
    // Searches the whole page and not just `top`, unlike `warned`.
    told: (key: string) =>
      expect(page.getByRole('status').getByText(say(key), { exact: true })).toBeVisible(),
    warned: (text: string) =>
      expect(top.getByRole('alert').getByText(say(text), { exact: true })).toBeVisible(),

    /** Types like a phone's keyboard: Enter goes to the next field, and after the last one it sends the form. */
    async type(...lines: string[]) {
      // Types into whatever has the focus, so the first field must be focused before the call.
      for (const line of lines) {
        await page.keyboard.type(line)
        await page.keyboard.press('Enter')
      }
    },

    /** Scrolls to the end of the agreement and confirms every point. */
    async agree() {
      const sheet = top.getByRole('dialog')
      const accept = sheet.getByRole('button').last()
      // Accepting too early has to be refused with a hint to read to the end.
      await accept.tap()
      await expect(page.locator('.toast-place')).toHaveText(
        /请先阅读至协议底部|Please read to the bottom first/,
      )
      // Drags along the scroll bar, 6 pixels inside its right edge. With a bar from 100 to 500,
      // the finger goes from 110 to 500.
      const bar = (await sheet.locator('.bar').boundingBox())!
      const x = bar.x + bar.width - 6
      await moveFingers(page, [
        [
          [x, bar.y + 10],
          [x, bar.y + bar.height],
        ],
      ])
      // The end is reached, but no point is ticked yet, so this second try is refused as well,
      // with another hint.
      await accept.tap()
      await expect(page.locator('.toast-place')).toHaveText(/请勾选全部确认项|Please check all confirmations/)
      // Taps near the left edge of the label; without a position the tap would land in its middle.
      for (const point of await sheet.locator('label').all()) await point.tap({ position: { x: 9, y: 20 } })
      await accept.tap()
      await expect(sheet).toBeHidden()
    },
  }
}

export const PHONE = 'login_index_pages_text13'
export const EMAIL = 'forgot_password_index_pages_text5'
export const SEND = 'forgot_password_index_pages_text11'
export const LOG_IN = 'login_index_pages_text11'
export const SIGN_UP = 'login_index_pages_text27'
