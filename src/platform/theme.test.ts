/*
 * Starts the theme module anew on chosen stored values, then reads the result from the document's
 * root and from storage.
 */
import { expect, test, vi } from 'vitest'
import { storage } from './storage'

async function startWith(kept: Record<string, unknown>) {
  for (const name of ['theme', 'Theme_Style']) storage.set(name, kept[name])
  // The module reads storage only while it loads, so the values must be set first and the cached
  // module dropped before the import.
  vi.resetModules()
  return (await import('./theme')).useTheme()
}
const root = document.documentElement
const accent = () => root.style.getPropertyValue('--user-accent')

// "Light" isn't exactly "light", so it starts dark. The unknown accent "gone" sets no colour, yet
// stays stored as it was.
test.each([
  [{}, 'dark', ''],
  [{ theme: 'Light', Theme_Style: 'gone' }, 'dark', ''],
  [{ theme: 'light', Theme_Style: 'emerald' }, 'light', '#13c2c2'],
])('with %o kept the app starts %s', async (kept, theme, colour) => {
  await startWith(kept)
  expect([root.dataset.theme, accent()]).toEqual([theme, colour])
  expect(storage.get('Theme_Style')).toBe((kept as { Theme_Style?: string }).Theme_Style)
})

test('theme and accent change apart from each other, and stay', async () => {
  const { toggleTheme, setThemeVars } = await startWith({ Theme_Style: 'emerald' })
  toggleTheme('light')
  expect([root.dataset.theme, accent()]).toEqual(['light', '#13c2c2'])
  setThemeVars('primary')
  expect([root.dataset.theme, accent()]).toEqual(['light', ''])
  expect([storage.get('theme'), storage.get('Theme_Style')]).toEqual(['light', 'primary'])
})
