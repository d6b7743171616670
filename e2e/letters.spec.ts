/*
 * Walks pages of two venues on a 320 px wide screen with letters enlarged by 1.3, and expects no
 * text to break, be cut off or overlap. The letters must be enlarged before the first page opens,
 * because they come with a script that runs when a page loads. findFaults then runs inside the
 * browser and hands back a list of sentences. An empty list is a pass, and the test asks again
 * until it gets one or its time is up.
 */
import { expect, test } from './fixtures'
import { enlargeLetters } from './letters'

/** Figures that break in two, and texts that are cut off or lie on another one. */
function findFaults(): string[] {
  // This function is sent to the browser as text, so it can use nothing from outside its own body.
  // While there is no active page it answers 'loading', which isn't an empty list and so makes the
  // poll ask again.
  const page = document.querySelector('.page:not([inert])')
  if (!page) return ['loading']
  const faults: string[] = []
  const lines: { text: string; parent: Element; ink: DOMRect }[] = []

  /** What shows of a line. A text may end in dots or scroll out of sight, but nothing else may cut it off. */
  function inkOf({ left, right, top, bottom }: DOMRect, text: string, parent: Element): DOMRect | null {
    // The ink is a band round the middle of the line, not the whole line box, so tight line
    // heights don't count as overlaps. A 20 px font gives a reach of 8 and a band 16 px high.
    const middle = (top + bottom) / 2
    const reach = 0.4 * Number.parseFloat(getComputedStyle(parent).fontSize)
    for (let at = parent; at !== page; at = at.parentElement!) {
      const { overflow, textOverflow, contain } = getComputedStyle(at)
      // A box that neither hides its overflow nor contains its paint lets the text show beyond it,
      // so it can't cut anything off.
      if (overflow === 'visible' && !/strict|content|paint/.test(contain)) continue
      const box = at.getBoundingClientRect()
      if (left >= box.right || right <= box.left || middle >= box.bottom || middle <= box.top) return null
      const isCut = right > box.right + 1 || left < box.left - 1
      if (isCut && !/auto|scroll/.test(overflow) && textOverflow !== 'ellipsis')
        faults.push(`${text} is cut off`)
      // The visible part shrinks with each clipping ancestor, so an outer box is compared with
      // what the inner ones left over.
      left = Math.max(left, box.left)
      right = Math.min(right, box.right)
    }
    return new DOMRect(left, middle - reach, right - left, 2 * reach)
  }

  const range = document.createRange()
  const texts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const node = texts.currentNode as Text
    const parent = node.parentElement!
    const text = node.data.trim()
    if (!text || !parent.checkVisibility({ visibilityProperty: true })) continue
    // The page scrolls below these.
    if (parent.closest('.tab-bar, .foot, .fab')) continue
    for (const { 0: figure, index } of node.data.matchAll(/\d[\d.,]*\d/g)) {
      range.setStart(node, index)
      range.setEnd(node, index + figure.length)
      // A figure that wraps yields rectangles with different tops.
      if (new Set([...range.getClientRects()].map(({ top }) => top)).size > 1) faults.push(`${figure} breaks`)
    }
    range.selectNodeContents(node)
    for (const line of range.getClientRects()) {
      const ink = line.width > 0 && inkOf(line, text, parent)
      if (!ink) continue
      // Lines with the same parent may touch, and so may others by up to 1 px. Beyond that in both
      // directions, they lie on each other.
      const below = lines.find(
        (other) =>
          other.parent !== parent &&
          Math.min(other.ink.right, ink.right) - Math.max(other.ink.left, ink.left) > 1 &&
          Math.min(other.ink.bottom, ink.bottom) - Math.max(other.ink.top, ink.top) > 1,
      )
      if (below) faults.push(`${text} lies on ${below.text}`)
      lines.push({ text, parent, ink })
    }
  }
  // Faults found beside visible skeletons are dropped, since the layout is still going to change.
  const isLoading = [...page.querySelectorAll('.skeleton')].some(
    (it) => it.checkVisibility() && it.getBoundingClientRect().top < innerHeight,
  )
  return isLoading ? ['loading'] : faults
}

const PAGES = {
  weex: [
    '/pages/index/index',
    '/pages/strategy/index',
    '/pages/strategy/personal-strategy',
    '/pages/mine/index',
    '/pages/market/index',
    '/pages/market/detail?pair=SHIB/USDT',
    '/pages/strategy/detail?id=2004',
    '/pages/strategy/my-strategy-detail?id=7001',
    '/pages/mine/positions',
    '/pages/mine/favorites',
  ],
  bitget: [
    '/pages/strategy/personal-strategy',
    '/pages/mine/index',
    '/pages/strategy/detail-bg?bg_strategy_id=official_mean38_LTCUSDT_30m',
    '/pages/strategy/my-strategy-detail-bg?instance_id=bgi-1001',
    '/pages/mine/bitget-positions',
  ],
}

test.use({ locale: 'en-US', viewport: { width: 320, height: 1600 } })

for (const venue of ['weex', 'bitget'] as const) {
  test(`on a small phone with enlarged letters, figures and names at ${venue} stay whole and apart`, async ({
    page,
    context,
    signIn,
  }) => {
    test.slow()
    await enlargeLetters(context)
    await signIn(venue === 'bitget' ? venue : null)
    for (const address of PAGES[venue]) {
      await page.goto(address, { waitUntil: 'networkidle' })
      await expect.poll(() => page.evaluate(findFaults), address).toEqual([])
    }
  })
}
