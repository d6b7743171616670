/*
 * Makes one Playwright test for each picture in each language. A test prepares the sandbox, opens
 * the page, goes through the steps, draws the marks and writes a WebP file to `public/tutorial`.
 * The page has to settle before every step and before the marks, because these are placed where
 * the controls are at that moment.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { test } from '../../e2e/fixtures.ts'
import { PICTURES } from './list.ts'
import { drawMarks } from './marks.ts'
import { Screen, type Language } from './screen.ts'

const LANGUAGES: [Language, locale: string][] = [
  ['zh', 'zh-CN'],
  ['en', 'en-US'],
]
const QUALITY = 0.45

for (const [language, locale] of LANGUAGES) {
  test.describe(language, () => {
    test.use({ locale, keepsPositions: false })

    for (const { name, at, steps = [], visitor, scenario: wanted, assistant, marks } of PICTURES) {
      test(name, async ({ page, scenario, signIn }) => {
        // Scenario and sign-in precede the page, so that its first load already meets them.
        if (wanted) await scenario(wanted)
        if (!visitor) await signIn()
        const screen = new Screen(page, language)
        await page.goto(at)
        for (const step of steps) {
          await settle(page)
          if (typeof step === 'string') await (await screen.all(step))[0]!.tap()
          else await step(screen)
        }
        await settle(page)
        // Hidden only after the steps, so that they can still use the button, and before the
        // marks, so that it can't cover a control they look for. `visibility` leaves the layout as
        // it is.
        if (!assistant) await page.addStyleTag({ content: '.fab { visibility: hidden }' })
        await drawMarks(screen, marks)
        await mkdir(`public/tutorial/${language}`, { recursive: true })
        await writeFile(`public/tutorial/${language}/${name}.webp`, await takePicture(page))
      })
    }
  })
}

/** Waits until nothing is loading any more and everything has stopped moving. */
async function settle(page: Page) {
  // Gives loading a moment to begin. Without it, the check below could pass before any skeleton
  // appears.
  await page.waitForTimeout(500)
  await page.waitForFunction(() =>
    [...document.querySelectorAll('.skeleton, .toast-place > *')].every((it) => {
      const { top, bottom } = it.getBoundingClientRect()
      // Skeletons and toasts that are hidden or wholly above or below the window don't hold up the
      // picture.
      return !it.checkVisibility() || bottom < 0 || top > innerHeight
    }),
  )
  await page.waitForTimeout(500)
}

async function takePicture(page: Page): Promise<Buffer> {
  const shot = `data:image/png;base64,${(await page.screenshot()).toString('base64')}`
  // The screenshot is a PNG, so the page's own canvas encodes it again as WebP.
  const encoded = await page.evaluate(
    async ([source, quality]) => {
      const picture = new Image()
      picture.src = source
      await picture.decode()
      const { width, height } = picture
      const canvas = Object.assign(document.createElement('canvas'), { width, height })
      canvas.getContext('2d')!.drawImage(picture, 0, 0)
      return canvas.toDataURL('image/webp', quality)
    },
    [shot, QUALITY] as const,
  )
  // Only what follows the comma of the data address is the file.
  return Buffer.from(encoded.split(',')[1]!, 'base64')
}
