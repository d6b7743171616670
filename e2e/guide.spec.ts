/*
 * Checks the guide of seven slides in three ways: how it is entered and left, how it answers taps
 * and swipes, and whether the notes on its pictures stay readable. Gestures come from the touch
 * helpers, and the title of the slide in view tells where they led. For the layout, a function is
 * run inside the browser that measures the elements and returns a list of faults, which has to be
 * empty for each slide, screen size, language and letter size tried.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { enlargeLetters } from './letters'
import { doubleTap, moveFingers, placeOf, touchScreen, type Place } from './touch'

const slide = (page: Page) => page.locator('.pane:not([inert]) .slide')
const title = (page: Page) => slide(page).getByRole('heading', { level: 2 })
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * The finger moves 280 pixels to the right at a constant height, which means one slide back.
 */
const SWIPE_BACK: Place[] = [
  [60, 400],
  [340, 400],
]

test.describe('from the promotion that greets a user', () => {
  test.use({ greeted: false })

  test('the guide leads back, and counts as seen at its end only', async ({ page, signIn }) => {
    const marks: string[] = []
    // The list collects the method of each request that marks the guide as seen, so an empty list
    // proves that none was sent and a single POST that it was sent once.
    page.on('request', (request) => {
      if (request.url().endsWith('/strategy-guide/complete')) marks.push(request.method())
    })
    // An init script runs before the scripts of the page on each load, so the app already finds
    // the other popup marked as seen when it starts.
    await page.addInitScript(() => localStorage.setItem('torvane:campaign_popup_seen:first-run', '1'))
    // The real reply is fetched and merely thinned out to promotions with jump_type 3, so the one
    // that leads to the guide is what greets the user.
    await page.route('**/strategies/popups*', async (route) => {
      const reply = await (await route.fetch()).json()
      reply.data.items = reply.data.items.filter((item: { jump_type: number }) => item.jump_type === 3)
      await route.fulfill({ json: reply })
    })
    await signIn()
    await page.goto('/')
    await touchScreen(page)

    await button(page, '开始学习').tap()
    await expect(title(page)).toHaveText('看懂策略表现')
    await page.goBack()
    await expect(page).toHaveURL('/pages/index/index')
    expect(marks).toEqual([])

    await page.goForward()
    await button(page, '步骤 7').tap()
    // The wait begins before the tap, because a quick reply could otherwise be over before anyone
    // listens.
    const marked = page.waitForResponse(/strategy-guide\/complete/)
    await slide(page).getByRole('button', { name: '完成引导' }).tap()
    expect((await marked).ok()).toBe(true)
    await expect(page).toHaveURL('/pages/index/index')
    expect(marks).toEqual(['POST'])
  })
})

test('a tap goes on by one slide, a swipe goes back, and the end leads to the strategies', async ({
  page,
}) => {
  await page.goto('/pages/strategy/guide')
  // Both taps together move one slide: the single swipe below is enough to return to the first
  // title.
  await doubleTap(page, await placeOf(button(page, '下一步')))
  await expect(title(page)).toHaveText('确认交易风险')
  // The guide ignores swipes until a double tap is over.
  await placeOf(button(page, '步骤 2'))
  await moveFingers(page, [SWIPE_BACK])
  await expect(title(page)).toHaveText('看懂策略表现')

  await button(page, '步骤 6').tap()
  await button(page, '下一步').tap()
  await expect(title(page)).toHaveText('选择运行时间并启动')
  // Opened by its own address, the guide ends at the strategies, whereas from the promotion it
  // ends on the home page.
  await slide(page).getByRole('button', { name: '完成引导' }).tap()
  await expect(page).toHaveURL('/pages/strategy/index')
})

test('a swipe that comes too soon after a tap does not leave the guide', async ({ page }) => {
  await page.goto('/pages/strategy/guide')
  await button(page, '下一步').tap()
  await moveFingers(page, [SWIPE_BACK])
  // Browsers drop a tap that comes right after a swipe.
  await expect(async () => {
    // Each try gets a second for the tap and a second for the title, so several fit into the ten
    // seconds. That the button can be tapped at all shows that the guide is still open.
    await button(page, '步骤 7').tap({ timeout: 1000 })
    await expect(title(page)).toHaveText('选择运行时间并启动', { timeout: 1000 })
  }).toPass({ timeout: 10_000 })
})

/** Which parts of the picture in sight are covered or cut off. */
function findFaults(picture: Element): string[] {
  const frame = picture.getBoundingClientRect()
  const inSight = (element: Element) => {
    const { width, left } = element.getBoundingClientRect()
    // An element without width is not displayed, and one that begins at or beyond the right edge
    // of the picture is out of view: with an edge at 320, a left of 320 is dropped.
    return width > 0 && left < frame.right
  }
  const all = (selector: string) => [...picture.querySelectorAll(selector)].filter(inSight)
  const notes = all('.note')
  const parts = all('.note, .app-button, .h-cell, .chip, dt, dd, h3, footer')
  const faults = notes.flatMap((note) => {
    const a = note.getBoundingClientRect()
    const covered = parts.filter((part) => {
      const b = part.getBoundingClientRect()
      // The overlap is the smaller right edge minus the larger left one. A note from 10 to 110 and
      // a button from 100 to 200 share 10 pixels. Both directions must exceed 1 pixel, so mere
      // contact or rounding is no fault, and neither is a part that encloses the note.
      const wide = Math.min(a.right, b.right) - Math.max(a.left, b.left)
      const high = Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top)
      return part !== note && !part.contains(note) && wide > 1 && high > 1
    })
    // A note is measured against the screen drawn around it, or against the whole picture where
    // there is none.
    const screen = (note.closest('.screen') ?? picture).getBoundingClientRect()
    const isCut = a.top < screen.top || a.bottom > screen.bottom + 1 || a.right > screen.right
    return [...covered.map((part) => `covers ${part.textContent}`), ...(isCut ? ['is cut off'] : [])].map(
      (fault) => `${note.textContent} ${fault}`,
    )
  })
  // Without this, a picture in which no note is found would return an empty list and pass.
  return notes.length ? faults : ['no notes']
}

for (const [locale, letters] of [
  ['zh-CN', 'usual'],
  ['en-US', 'usual'],
  ['en-US', 'enlarged'],
] as const) {
  test.describe(`in ${locale} with ${letters} letters`, () => {
    test.use({ locale })

    test('every note of the guide stands free on phones of all sizes', async ({ page, context }) => {
      if (letters === 'enlarged') await enlargeLetters(context)
      await page.goto('/pages/strategy/guide')
      const dots = page.locator('nav').getByRole('button')
      await expect(dots).toHaveCount(7)
      for (let step = 0; step < 7; step++) {
        await dots.nth(step).tap()
        // The dot must be current before anything is measured, or the figures could belong to the
        // slide before.
        await expect(dots.nth(step)).toHaveAttribute('aria-current', 'step')
        for (const [width, height] of [
          [320, 568],
          [360, 640],
          [375, 667],
          [375, 812],
          [430, 932],
        ] as const) {
          await page.setViewportSize({ width, height })
          // Nearly the whole slide must be in view, which holds the measuring back while it is
          // still sliding in.
          await expect(slide(page)).toBeInViewport({ ratio: 0.99 })
          // The layout may need a moment after a resize, so the faults are measured again until
          // none is left. On failure the message names the case, such as 1 320x568.
          await expect
            .poll(
              () => slide(page).locator('.picture').evaluate(findFaults),
              `${step + 1} ${width}x${height}`,
            )
            .toEqual([])
        }
      }
    })
  })
}
