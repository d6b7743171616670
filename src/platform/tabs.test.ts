/*
 * Checks that the tab bar's hiding is counted per holder, and that only a tab's exact path passes
 * as one.
 */
import { expect, test } from 'vitest'
import { holdTabBarHidden, isTabPath, tabBarHidden } from './tabs'

test('the tab bar shows again when everybody who hid it has let go', () => {
  const [first, second] = [holdTabBarHidden(), holdTabBarHidden()]
  first()
  // Letting go twice counts once; otherwise two holds would already be down to zero here.
  first()
  expect(tabBarHidden.value).toBe(true)
  second()
  expect(tabBarHidden.value).toBe(false)
})

test.each([
  ['/pages/mine/index', true],
  ['/pages/mine/index?x=1', false],
  ['pages/mine/index', false],
])('%s is a tab: %s', (path, is) => expect(isTabPath(path)).toBe(is))
