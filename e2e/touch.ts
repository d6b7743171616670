import type { Page } from '@playwright/test'

export type Place = readonly [x: number, y: number]

/** Real fingers on the page, one path for each: they come down, move in step and leave together. */
export async function moveFingers(
  page: Page,
  paths: readonly (readonly Place[])[],
  steps = 12,
): Promise<void> {
  const browser = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', places: readonly Place[]) =>
    browser.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: places.map(([x, y], id) => ({ x, y, id })),
    })

  await touch(
    'touchStart',
    paths.map((path) => path[0]!),
  )
  const legs = Math.max(...paths.map((path) => path.length)) - 1
  for (let leg = 0; leg < legs; leg++) {
    for (let step = 1; step <= steps; step++) {
      const part = step / steps
      const places = paths.map((path): Place => {
        const from = path[leg] ?? path.at(-1)!
        const to = path[leg + 1] ?? path.at(-1)!
        return [from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part]
      })
      await touch('touchMove', places)
    }
  }
  await touch('touchEnd', [])
  await browser.detach()
}
