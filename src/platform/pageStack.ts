import { shallowReadonly, shallowRef } from 'vue'
import type { PagePath } from './pageTable'
import { isTabPath } from './tabs'

/** A page's query. Every value is decoded once, here and nowhere else. */
export type Query = Readonly<Record<string, string>>

export interface Page {
  readonly id: number
  /** The page's position in the browser's history. */
  readonly position: number
  /** For the tab container, the path of the tab that it shows. */
  readonly path: PagePath
  readonly query: Query
}

export type PageMotion = 'forward' | 'back' | 'none'

const stack = shallowRef<readonly Page[]>([])
const motion = shallowRef<PageMotion>('none')

/** The open pages, the lowest first. They all stay alive; only the last one shows. */
export const pages = shallowReadonly(stack)
/** How the last change of the stack moves on the screen. */
export const pageMotion = shallowReadonly(motion)

export const getTopPage = () => stack.value.at(-1)
/** The page that holds the five tabs. There is never more than one. */
export const getTabContainer = () => stack.value.find((page) => isTabPath(page.path))

export function showPages(next: readonly Page[], how: PageMotion): void {
  motion.value = how
  stack.value = next
}

let nextId = 1
export const createPage = (path: PagePath, query: Query, position: number): Page => ({
  id: nextId++,
  path,
  query,
  position,
})

/** Called with whether the browser itself is going back, or waits for the app to do it. */
export type BackHandler = (byBrowser: boolean) => boolean
const APP = 0
const backHandlers = new Map<number, BackHandler[]>()

/**
 * Calls the handler when the user presses back on this page, the latest first; true keeps the page open. Returns a
 * function that ends this.
 */
export function handleBack(pageId: number, handler: BackHandler): () => void {
  backHandlers.set(pageId, [...(backHandlers.get(pageId) ?? []), handler])
  return () => {
    const left = backHandlers.get(pageId)?.filter((other) => other !== handler) ?? []
    if (left.length) backHandlers.set(pageId, left)
    else backHandlers.delete(pageId)
  }
}

/** For something above all pages: it is asked before they are. */
export const handleBackAboveAll = (handler: BackHandler) => handleBack(APP, handler)

export function isBackConsumed(byBrowser: boolean): boolean {
  return [APP, getTopPage()?.id ?? APP].some((id) =>
    [...(backHandlers.get(id) ?? [])].reverse().some((handler) => handler(byBrowser)),
  )
}

const openPopups = shallowRef<readonly { pageId: number }[]>([])
/** The popups of all pages, in the order in which they opened. */
export const popups = shallowReadonly(openPopups)
export const hasPopup = (pageId: number) => popups.value.some((popup) => popup.pageId === pageId)

/**
 * Says that a page has a popup open, until the returned function is called. For anything that floats above the pages.
 */
export function notePopup(pageId: number): () => void {
  const noted = { pageId }
  openPopups.value = [...popups.value, noted]
  return () => (openPopups.value = popups.value.filter((popup) => popup !== noted))
}
