import type { Component } from 'vue'
import HomePage from '@/pages/index/index/HomePage.vue'
import { withTexts } from '@/locale'
import { PAGES, type PagePath } from '@/platform/pageTable'

type PageModule = { default: Component }

/** A page's component is the one file in its folder whose name ends in "Page". */
const files = {
  ...import.meta.glob<PageModule>(['../pages/**/*Page.vue', '!../pages/index/index/*', '!../pages/dev/**']),
  ...(import.meta.env.API_BASE_URL === '{origin}'
    ? import.meta.glob<PageModule>('../pages/dev/**/*Page.vue')
    : {}),
}
const imports = new Map(
  Object.entries(files).map(([file, load]) => [file.slice(2, file.lastIndexOf('/')), load]),
)
/** Nearly every start shows the home tab: its code comes with the app's own. */
const loaded = new Map<string, Component>([['/pages/index/index', HomePage]])

export const PAGE_PATHS = (Object.keys(PAGES) as PagePath[]).filter(
  (path) => !path.startsWith('/pages/dev/') || imports.has(path),
)

/** The component of a page whose code has arrived. */
export const getLoadedPage = (path: PagePath) => loaded.get(path)

export async function loadPage(path: PagePath): Promise<Component> {
  const load = imports.get(path) ?? (() => import('./MissingPage.vue') as Promise<PageModule>)
  const component = loaded.get(path) ?? (await withTexts(load)).default
  loaded.set(path, component)
  return component
}
