import type { Locator, Page } from '@playwright/test'

export type Place = readonly [x: number, y: number]

/** The middle of something, once it can be tapped there. */
export async function placeOf(target: Locator): Promise<Place> {
  await target.tap({ trial: true })
  const box = await target.boundingBox()
  // It has just gone, for example because the next question comes.
  if (!box) return placeOf(target)
  return [box.x + box.width / 2, box.y + box.height / 2]
}

/** Touches a tab beside everything: popups that open by themselves wait for that. */
export async function touchScreen(page: Page): Promise<void> {
  await page.getByRole('navigation').waitFor()
  await page.touchscreen.tap(5, 5)
}

/** In ms. After a touch, such a popup would have opened by then. */
export const REST = 1500

/**
 * Taps the same place twice, whatever lies there by the second tap. There is no pause: a busy machine adds more than
 * people do.
 */
export async function doubleTap(page: Page, [x, y]: Place): Promise<void> {
  const browser = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    browser.send('Input.dispatchTouchEvent', { type, touchPoints })
  await Promise.all([1, 2].flatMap(() => [touch('touchStart', [{ x, y }]), touch('touchEnd', [])]))
  await browser.detach()
}

/** Moves real fingers on the page at the same pace, one path per finger. A finger lifts where its path ends. */
export async function moveFingers(
  page: Page,
  paths: readonly (readonly Place[])[],
  steps = 12,
): Promise<void> {
  const browser = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', fingers: readonly [id: number, Place][]) =>
    browser.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: fingers.map(([id, [x, y]]) => ({ x, y, id })),
    })

  let down = paths.map((path, id) => ({ path, id }))
  await touch(
    'touchStart',
    down.map(({ path, id }) => [id, path[0]!]),
  )
  for (let leg = 0; down.length; leg++) {
    const leaving = down.filter(({ path }) => path.length - 1 <= leg)
    down = down.filter((finger) => !leaving.includes(finger))
    if (!down.length) break
    // When fingers lift, the event names only those.
    if (leaving.length)
      await touch(
        'touchEnd',
        leaving.map(({ path, id }) => [id, path.at(-1)!]),
      )
    for (let step = 1; step <= steps; step++) {
      const part = step / steps
      await touch(
        'touchMove',
        down.map(({ path, id }) => {
          const [from, to] = [path[leg]!, path[leg + 1]!]
          return [id, [from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part]]
        }),
      )
    }
  }
  await touch('touchEnd', [])
  await browser.detach()
}
