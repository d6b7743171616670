/*
 * Drives the visible part of the page by hand and reads the two lengths that the app's frame
 * follows.
 */
import { expect, test, vi } from 'vitest'
import { keepAboveKeyboard } from './keyboard'

test('the app keeps above a keyboard that lies over the page, and under fingers that zoom stays as it is', () => {
  const inSight = Object.assign(new EventTarget(), { height: 800, offsetTop: 0, scale: 1 })
  vi.stubGlobal('visualViewport', inSight)
  const page = document.documentElement
  vi.spyOn(page, 'clientHeight', 'get').mockReturnValue(800)
  // Looks up the viewport once, so the stub must be there before.
  keepAboveKeyboard()
  const after = (change: Partial<typeof inSight>) => {
    Object.assign(inSight, change).dispatchEvent(new Event('resize'))
    return ['--covered', '--panned'].map((name) => page.style.getPropertyValue(name))
  }
  // 800 - 460 leaves 340 covered.
  expect(after({ height: 460, offsetTop: 120 })).toEqual(['340px', '120px'])
  expect(after({ height: 800, offsetTop: 0 })).toEqual(['0px', '0px'])
  // At scale 2 nothing counts as covered, and the offset of 50 is dropped with it.
  expect(after({ height: 400, offsetTop: 50, scale: 2 })).toEqual(['0px', '0px'])
})
