/*
 * Rings the controls that a picture names and puts their numbers where they hide the least.
 * `drawMarks` has `findRing` measure each control in the page and then hands all the boxes to
 * `draw` in a single call. So nothing is drawn until every control has been found, and a missing
 * or ambiguous one fails the picture.
 */
import type { Screen } from './screen.ts'

/** The name of a control. If several in sight have that name, `place` says which one. */
export type Mark = string | { name: string; place: number }
/**
 * The place counts from 0 among the controls in sight, not among all of that name.
 */
export const first = (name: string): Mark => ({ name, place: 0 })
export const second = (name: string): Mark => ({ name, place: 1 })

/** By their numbers. */
export type Marks = Record<number, Mark | Mark[]>

interface Ring {
  number: string
  x: number
  y: number
  width: number
  height: number
  corner: string
}

/** Draws the numbers on the screen. Fails if a control isn't there for the reader to tap. */
export async function drawMarks(screen: Screen, marks: Marks): Promise<void> {
  const rings: Ring[] = []
  // The keys arrive as strings, which is why `draw` compares with '0'.
  for (const [number, given] of Object.entries(marks)) {
    for (const mark of [given].flat()) rings.push(await findRing(screen, number, mark))
  }
  await screen.page.evaluate(draw, rings)
}

async function findRing(screen: Screen, number: string, mark: Mark): Promise<Ring> {
  const { name, place } = typeof mark === 'string' ? { name: mark, place: 0 } : mark
  const found: Ring[] = []
  for (const target of await screen.all(name)) {
    const ring = await target.evaluate((element, it) => {
      const { x, y, width, height } = element.getBoundingClientRect()
      const top = document.elementFromPoint(x + width / 2, y + height / 2)
      // A control is in sight if its middle shows the control itself, something inside it or
      // something around it. Under a dialog, another element is hit there, and outside the window
      // none is.
      if (!top || !(element.contains(top) || top.contains(element))) return null
      return { number: it, x, y, width, height, corner: getComputedStyle(element).borderRadius }
    }, number)
    if (ring) found.push(ring)
  }
  const ring = found[place]
  if (!ring) throw new Error(`"${name}" is not in sight.`)
  // A bare name makes no choice, so a second match is an error rather than a guess.
  if (typeof mark === 'string' && found.length > 1) {
    throw new Error(`"${name}" is there ${found.length} times: say which one is meant.`)
  }
  return ring
}

/** Runs in the browser. */
function draw(rings: Ring[]) {
  // These stand inside the function because Playwright sends only its source to the browser, where
  // the module's other names don't exist.
  const SIZE = 22
  const GAP = 3
  const COLOUR = '#7c4dff'

  /** What a number shouldn't cover. */
  const taken: DOMRect[] = []
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    if (!text.textContent?.trim() || !text.parentElement?.checkVisibility()) continue
    const range = document.createRange()
    range.selectNodeContents(text)
    // One box for each line of text, so that the blank end of a short line stays free for a
    // number.
    taken.push(...range.getClientRects())
  }
  for (const icon of document.querySelectorAll('svg, img')) taken.push(icon.getBoundingClientRect())
  const coveredBy = (badge: DOMRect) =>
    taken.reduce((sum, it) => {
      const width = Math.min(badge.right, it.right) - Math.max(badge.left, it.left)
      const height = Math.min(badge.bottom, it.bottom) - Math.max(badge.top, it.top)
      // An overlap of 5 by 10 pixels adds 50. Anything 100 pixels or taller is ignored, so a
      // number may lie on a large chart or picture.
      return width > 0 && height > 0 && it.height < 100 ? sum + width * height : sum
    }, 0)

  const layer = document.createElement('div')
  layer.style.cssText = 'position:fixed;inset:0;z-index:2147483647;pointer-events:none'
  for (const { number, x, y, width, height, corner } of rings) {
    // The ring lies 3 pixels outside the control but stays 2 pixels within the window. A control
    // from 0 to 390 in a window 390 wide gets a ring from 2 to 388.
    const [left, top] = [Math.max(x - GAP, 2), Math.max(y - GAP, 2)]
    const right = Math.min(x + width + GAP, innerWidth - 2)
    const bottom = Math.min(y + height + GAP, innerHeight - 2)
    const ring = document.createElement('div')
    ring.style.cssText = `position:absolute;box-sizing:border-box;left:${left}px;top:${top}px;width:${right - left}px;height:${bottom - top}px;border:2px solid ${COLOUR};border-radius:max(8px, calc(${corner} + ${GAP}px))`

    // Rings lie below all numbers.
    layer.prepend(ring)
    if (number === '0') continue
    const middle = [(left + right) / 2, (top + bottom) / 2] as const
    const places = [
      [left, top],
      [right, top],
      [left, bottom],
      [right, bottom],
      [left, middle[1]],
      [right, middle[1]],
      [middle[0], top],
      [middle[0], bottom],
      [middle[0], top - SIZE / 2],
      [middle[0], bottom + SIZE / 2],
    ].map(([atX = 0, atY = 0]) => {
      // Centres the number on the point, then keeps it 3 pixels from the edges. In a window 390
      // wide, a point at 388 would start the number at 377, so it moves to 365.
      const inside = (at: number, end: number) => Math.min(Math.max(at - SIZE / 2, 3), end - SIZE - 3)
      return new DOMRect(inside(atX, innerWidth), inside(atY, innerHeight), SIZE, SIZE)
    })
    // On a tie the earlier place wins, so the top left corner is taken when nothing is in the way.
    const place = places.reduce((best, it) => (coveredBy(it) < coveredBy(best) ? it : best))
    // Keeps later numbers off this one.
    taken.push(place)
    const badge = document.createElement('b')
    badge.textContent = number
    badge.style.cssText = `position:absolute;left:${place.x}px;top:${place.y}px;display:grid;place-items:center;width:${SIZE}px;height:${SIZE}px;border-radius:50%;background:${COLOUR};box-shadow:0 0 0 2px #fff;color:#fff;font:700 13px/1 sans-serif`
    layer.append(badge)
  }
  // A modal dialog lies above everything outside it.
  const dialogs = document.querySelectorAll('dialog[open]')
  ;(dialogs[dialogs.length - 1] ?? document.body).append(layer)
}
