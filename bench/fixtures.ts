import type { Locator, Page } from '@playwright/test'
import { test as base } from '../e2e/fixtures.ts'

interface Fixtures {
  /** Notes one measured figure; the table shows the median over all runs under this name. */
  figure: (name: string, value: number, unit?: string) => void
}

declare global {
  /** Whether the selected element is in sight, with its content instead of skeletons. */
  var showsContent: (selector: string) => boolean
}

/** A journey on a mid-range phone: its processor is four times slower than this machine's. */
export const test = base.extend<Fixtures>({
  page: async ({ page }, use) => {
    await page.addInitScript(() => {
      globalThis.showsContent = (selector) =>
        [...document.querySelectorAll<HTMLElement>(selector)].some(
          (element) =>
            element.checkVisibility({ visibilityProperty: true }) &&
            element.innerText.trim() &&
            !element.querySelector('.skeleton'),
        )
    })
    const phone = await page.context().newCDPSession(page)
    await phone.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    await use(page)
  },

  // oxlint-disable-next-line no-empty-pattern -- the runner reads the wanted fixtures from this pattern
  figure: async ({}, use, info) => {
    await use((name, value, unit = 'ms') => {
      info.annotations.push({ type: 'figure', description: JSON.stringify({ name, value, unit }) })
    })
  },
})

/**
 * Milliseconds from a tap until its result is painted on screen. Measured inside the page, so that the way to the
 * browser and back doesn't count.
 */
export async function timeOfTap(page: Page, target: Locator, brings: string): Promise<number> {
  const time = page.evaluate(
    (selector) =>
      new Promise<number>((resolve) => {
        const follow = ({ timeStamp }: Event) => {
          const done = () => resolve(performance.now() - timeStamp)
          const look = () => requestAnimationFrame(showsContent(selector) ? done : look)
          look()
        }
        addEventListener('click', follow, { capture: true, once: true })
      }),
    brings,
  )
  await target.tap()
  return time
}

/** The lengths of the page's frames in milliseconds while something goes on. */
export async function framesDuring(page: Page, run: () => Promise<unknown>): Promise<number[]> {
  const frames = await page.evaluateHandle(() => {
    const lengths: number[] = []
    let last = 0
    const count = (now: number) => {
      if (last) lengths.push(now - last)
      last = now
      requestAnimationFrame(count)
    }
    requestAnimationFrame(count)
    return lengths
  })
  await run()
  return frames.jsonValue()
}

/** In percent. A frame that is late by a hair still makes it to the screen in time. */
export const shareInTime = (frames: readonly number[]) =>
  (100 * frames.filter((length) => length < 17.5).length) / frames.length
