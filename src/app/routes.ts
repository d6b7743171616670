import type { Component } from 'vue'
import HomePage from '@/pages/index/index/HomePage.vue'
import { withTexts } from '@/locale'
import { PAGES, type PagePath } from '@/platform/pageTable'

/** Nearly every start shows the home tab, so its code comes with the app's own. */
const loaded = new Map<string, Component>([['/pages/index/index', HomePage]])

export const PAGE_PATHS = (Object.keys(PAGES) as PagePath[]).filter(
  (path) => !path.startsWith('/pages/dev/') || import.meta.env.TORVANE_FOR_DEVELOPERS === 'true',
)

/** The component of a page whose code has arrived. */
export const getLoadedPage = (path: PagePath) => loaded.get(path)

export async function loadPage(path: PagePath): Promise<Component> {
  const known = loaded.get(path)
  if (known) return known
  // The list of all other pages is long, and the home tab doesn't need it.
  const { default: page } = await withTexts(async () => (await import('./pageFiles')).importPage(path))
  loaded.set(path, page)
  return page
}
