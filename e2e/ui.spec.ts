/*
 * Tries the building blocks on their own page, which is loaded anew before each test: lists,
 * popups, a wheel, rich text and cards. Gestures go through moveFingers, as real touch events with
 * fixed distances, so limits can be tested to the pixel. Since coordinates hit whatever lies
 * there, popups must have come to rest before a drag or tap uses them. Results that follow an
 * animation are polled instead of read once.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { moveFingers, type Place } from './touch'

/** The building blocks, on the page that shows them all. */
test.beforeEach(({ page }) => page.goto('/pages/dev/ui'))

/**
 * Takes a start and a distance, not an end: from [190, 300] by [0, 80] the finger goes to [190,
 * 380].
 */
const drag = (page: Page, [x, y]: Place, [across, down]: Place) =>
  moveFingers(page, [
    [
      [x, y],
      [x + across, y + down],
    ],
  ])

/**
 * Rounded, so that fractions of a pixel left by scrolling or scaling don't make two equal places
 * differ.
 */
const left = async (part: Locator) => Math.round((await part.boundingBox())!.x)

/** Waits until a popup has stopped moving. */
const hasArrived = (part: Locator) => part.tap({ trial: true })

test('a pull of 80 px refreshes the list; a shorter, a sideways and one in mid-list do not', async ({
  page,
}) => {
  const loads = page.getByTestId('loads')
  const pull = (way: Place) => drag(page, [190, 300], way)
  await expect(page.getByText('row 19')).toBeAttached()

  // One pixel short of the limit. The next pull goes down far enough with its 100 px, but 110 px
  // across make it a sideways one. The count stays at 1, the load on opening.
  await pull([0, 79])
  await pull([110, 100])
  await expect(loads).toHaveText('1')
  // It turns for a moment only.
  const turns = page.waitForFunction(() => document.querySelector('.ring.spins'))
  // The wait for the spinner was begun above, before the pull, because it may have turned and gone
  // by the time the finger's events are all sent.
  await pull([0, 80])
  await turns
  await expect(loads).toHaveText('2')
  await expect(page.locator('.ring.spins')).toBeHidden()

  // The finger goes up, which scrolls the list down by up to 200 px. The pull of 100 px after it
  // only scrolls back and must not refresh.
  await drag(page, [190, 600], [0, -200])
  await pull([0, 100])
  await expect(loads).toHaveText('2')
})

test('a list goes on at its end, and a page that failed on a tap', async ({ page }) => {
  const scrollToEnd = () =>
    page
      .locator('.scroll-pane')
      .first()
      .evaluate((pane) => pane.scrollTo(0, pane.scrollHeight))
  await expect(page.getByText('row 19')).toBeAttached()
  await scrollToEnd()
  await expect(page.getByText('row 29')).toBeAttached()
  // This page of rows is the one that fails. The list then waits for a tap on its button; the tap
  // brings the missing rows, and scrolling works again from there.
  await scrollToEnd()
  await page.getByRole('button', { name: '加载失败，点击重试' }).tap()
  await expect(page.getByText('row 39')).toBeAttached()
  await scrollToEnd()
  await expect(page.getByText('没有更多了')).toBeAttached()
})

test('popups close one by one: by Escape, back, the mask and a drag', async ({ page }) => {
  const dialogs = page.getByRole('dialog')
  const opener = page.getByRole('button', { name: 'Sheet', exact: true })
  // Resolves only when the sheet stands still, as the drags and taps below aim at fixed points of
  // the screen.
  const openSheet = async () => {
    await opener.tap()
    await hasArrived(page.getByRole('button', { name: '手动配置' }))
  }

  await openSheet()
  await page.getByRole('button', { name: '手动配置' }).tap()
  await expect(dialogs).toHaveCount(2)
  await page.keyboard.press('Escape')
  await expect(dialogs).toHaveCount(1)
  // Focus returns to whatever opened the closed popup: first the button inside the sheet, then the
  // one on the page.
  await expect(page.getByRole('button', { name: '手动配置' })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(dialogs).toHaveCount(0)
  await expect(opener).toBeFocused()

  await openSheet()
  // A drag of 30 px is too short and the sheet springs back; 150 px closes it.
  await drag(page, [190, 680], [0, 30])
  await expect(dialogs).toBeVisible()
  await drag(page, [190, 680], [0, 150])
  await expect(dialogs).toHaveCount(0)

  await openSheet()
  // This point lies above the sheet, on the mask.
  await page.touchscreen.tap(190, 200)
  await expect(dialogs).toHaveCount(0)
})

test('a list in a sheet refreshes by a pull, and the sheet stays', async ({ page }) => {
  await page.getByRole('button', { name: 'Sheet with a list' }).tap()
  const sheet = page.getByRole('dialog', { name: 'List' })
  // The second number changes from 0 to 1 with the refresh. Exact matching keeps longer texts that
  // contain the same characters out.
  await hasArrived(sheet.getByText('1 · 0', { exact: true }))
  await drag(page, [190, 500], [0, 100])
  await expect(sheet.getByText('1 · 1', { exact: true })).toBeVisible()
  await expect(sheet).toBeVisible()
})

test('a wheel gives its value only on Done', async ({ page }) => {
  const time = page.getByRole('button', { name: '08:45' })
  const choose = async (minute: string, end: string) => {
    await time.tap()
    const option = page.getByRole('option', { name: minute, exact: true }).last()
    await option.tap()
    // The tapped option must be the selected one before the sheet is ended; while the wheel still
    // turns, the old minute could be taken.
    await expect(option).toHaveAttribute('aria-selected', 'true')
    await page.getByRole('dialog').getByRole('button', { name: end }).tap()
  }
  // Choosing 47 and cancelling must leave 08:45 on the button. Only then is 46 chosen and
  // confirmed, which gives 08:46.
  await choose('47', '取消')
  await expect(time).toBeVisible()
  await choose('46', '完成')
  await expect(page.getByRole('button', { name: '08:46' })).toBeVisible()
})

test.describe('HTML that tries to run something', () => {
  // The browser refuses it too, and says so.
  test.use({ expectedErrors: [/inline event handler/] })

  test('text from outside keeps its structure and loses what could harm', async ({ page, baseURL }) => {
    const source = page.getByLabel('HTML')
    const shown = page.getByTestId('rich-text')
    // Pairs of what goes in and what must remain. Some elements vanish with their content, others
    // leave their text, and links keep only addresses that resolve to a web page. In the third
    // pair, &#9; is a tab, which browsers drop when they read an address, so comparing the raw
    // text wouldn't do. Plain text, as in the last pair, has its signs escaped and keeps its line
    // break.
    const cases = [
      ['<p onclick="steal()">Hi</p><script>steal()</script>', '<p>Hi</p>'],
      ['<a href="JaVaScRiPt:steal()">tap</a>', '<a>tap</a>'],
      ['<a href="java&#9;script:steal()">tap</a>', '<a>tap</a>'],
      ['<a href="mailto:a@x.test">tap</a><a href="#part">tap</a>', '<a>tap</a><a>tap</a>'],
      ['<a href="//x.test/a">tap</a>', '<a href="https://x.test/a">tap</a>'],
      ['<a href="/terms">tap</a>', `<a href="${baseURL}terms">tap</a>`],
      ['<img src="/icon.svg">', `<img src="${baseURL}icon.svg" loading="lazy">`],
      ['<img src=x onerror=steal()>Hi', 'Hi'],
      ['<img src="data:image/svg+xml,<svg onload=steal()>">Hi', 'Hi'],
      ['<iframe src="https://x.test"></iframe>Hi', 'Hi'],
      ['<form action="https://x.test"><input name="password">Hi</form>', 'Hi'],
      ['<svg><a href="https://x.test"><text>x</text></a></svg>Hi', 'Hi'],
      ['<style>body{display:none}</style><p style="position:fixed" class="mask">Hi</p>', '<p>Hi</p>'],
      ['<p> <br></p><p>&nbsp;</p>', '<p>&nbsp;</p>'],
      [
        '<table width="900"><tbody><tr><td height="99">Hi</td></tr></tbody></table>',
        '<table><tbody><tr><td>Hi</td></tr></tbody></table>',
      ],
      ['<h2>A</h2><ul><li><b>b</b></li></ul>', '<h2>A</h2><ul><li><b>b</b></li></ul>'],
      ['<a href="https://x.test/?a=1">c</a>', '<a href="https://x.test/?a=1">c</a>'],
      ['2 < 3 > 1\nnext', '2 &lt; 3 &gt; 1\nnext'],
    ]
    for (const [html = '', clean] of cases) {
      await source.fill(html)
      // The HTML put in serves as the message, so a failure names the pair it belongs to.
      await expect.poll(() => shown.innerHTML(), html).toBe(clean)
    }
  })
})

test('cards go round under a finger, either way', async ({ page }) => {
  const cards = page.getByRole('group', { name: 'Cards' })
  await cards.scrollIntoViewIfNeeded()
  const { y } = (await cards.boundingBox())!
  // Measured from the edge of the group, so a card counts as the current one when it lies where
  // 'One' lay at the start, wherever the group itself is.
  const placeOfCard = async (name: string) => (await left(cards.getByText(name))) - (await left(cards))
  const inSight = await placeOfCard('One')
  // The drag covers more than half a card: on a busy machine, the finger has no speed that would carry it on.
  for (const [way, name] of [
    [-220, 'Two'],
    [220, 'One'],
    [220, 'Four'],
    [-220, 'One'],
    [-220, 'Two'],
  ] as const) {
    // Starts half the distance from x = 195 and ends as far on the other side: for -220 from 305
    // to 85, for 220 from 85 to 305. Going back from 'One' must bring 'Four', which shows that the
    // row is closed to a ring.
    await drag(page, [195 - way / 2, y + 30], [way, 0])
    await expect.poll(() => placeOfCard(name), name).toBe(inSight)
  }
  // Another width changes the layout under the cards. The current one must return to its place
  // instead of staying at the old scroll position.
  for (const width of [430, 320]) {
    await page.setViewportSize({ width, height: 844 })
    await expect.poll(() => placeOfCard('Two'), `${width}`).toBe(inSight)
  }
})
