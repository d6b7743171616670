import { shallowReadonly, shallowRef } from 'vue'
import type { PagePath } from './pageTable'
import { isTabPath } from './tabs'

/** A page's query: every value decoded once, here and nowhere else. */
export type Query = Readonly<Record<string, string>>

export interface Page {
  readonly id: number
  /** Where the browser's history holds this page. */
  readonly position: number
  /** Of the tab container, the path of the tab it shows. */
  readonly path: PagePath
  readonly query: Query
}

export type PageMotion = 'forward' | 'back' | 'none'

const stack = shallowRef<readonly Page[]>([])
const motion = shallowRef<PageMotion>('none')

/** The open pages, bottom first. All of them are alive; only the last one shows. */
export const pages = shallowReadonly(stack)
/** How the last change of the stack moves on screen. */
export const pageMotion = shallowReadonly(motion)

export const getTopPage = () => stack.value.at(-1)
/** The page that holds the five tabs; there is never more than one. */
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

/** Told whether the browser goes back by itself, or waits for the app to do it. */
export type BackHandler = (byBrowser: boolean) => boolean
const APP = 0
const backHandlers = new Map<number, BackHandler[]>()

/** Asks at a press of back on this page, the latest first; true keeps the page open. Returns the end of it. */
export function handleBack(pageId: number, handler: BackHandler): () => void {
  backHandlers.set(pageId, [...(backHandlers.get(pageId) ?? []), handler])
  return () => {
    const left = backHandlers.get(pageId)?.filter((other) => other !== handler) ?? []
    if (left.length) backHandlers.set(pageId, left)
    else backHandlers.delete(pageId)
  }
}

/** For what stands above all pages: it is asked before them. */
export const handleBackAboveAll = (handler: BackHandler) => handleBack(APP, handler)

export function isBackConsumed(byBrowser: boolean): boolean {
  return [APP, getTopPage()?.id ?? APP].some((id) =>
    [...(backHandlers.get(id) ?? [])].reverse().some((handler) => handler(byBrowser)),
  )
}

const openPopups = shallowRef<readonly { pageId: number }[]>([])
/** Of all pages, in the order in which they were opened. */
export const popups = shallowReadonly(openPopups)
export const hasPopup = (pageId: number) => popups.value.some((popup) => popup.pageId === pageId)

/** Tells what floats above the pages that one of them has a popup open, until the returned function is called. */
export function notePopup(pageId: number): () => void {
  const noted = { pageId }
  openPopups.value = [...popups.value, noted]
  return () => (openPopups.value = popups.value.filter((popup) => popup !== noted))
}
