import type { Page } from '@playwright/test'

export type Place = readonly [x: number, y: number]

/** Real fingers on the page, one path for each, moving in step: where a path ends, its finger leaves. */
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
    // An end that names fingers is theirs alone.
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
