import { watch } from 'vue'
import { dialogs } from './dialogs'
import { historyPosition, onBrowserMove, travelTo, writeHistory } from './history'
import {
  createPage,
  getTabContainer,
  getTopPage,
  isBackConsumed,
  pages,
  popups,
  showPages,
  type Page,
  type Query,
} from './pageStack'
import type { PagePath, PageUrl } from './pageTable'
import { whenIdle } from './system'
import { isTabPath, TAB_ITEMS, type TabPath } from './tabs'

export { usePage, type PageContext } from './pageContext'
export { isTabPath } from './tabs'
export { handleBackAboveAll, pages, type Page, type Query } from './pageStack'

export type QueryInput = Record<string, string | number | boolean | null | undefined>

const HOME = TAB_ITEMS[0].path
/** A page whose code takes longer opens without it, and says that it is loading. */
const CODE_TIMEOUT_MS = 300
const DOUBLE_TAP_MS = 400

let known: readonly PagePath[] = []
let loadCode: (path: PagePath) => Promise<unknown>

/** Navigations run one after the other: each sees the stack that the last one left. */
let turn: Promise<unknown> = Promise.resolve()
/** A move of the browser whose page isn't there yet gives way to what comes after it. */
let moves = 0
let lastOpen = { url: '', at: 0 }

/** Resolves when the page of the browser's address is on the stack. */
export async function startPages(
  paths: readonly PagePath[],
  load: (path: PagePath) => Promise<unknown>,
): Promise<void> {
  known = paths
  loadCode = load
  const { path, query } = place(window.location.href)
  writeHistory('replace', historyPosition(), addressOf(path, query))
  onBrowserMove((isShown) => {
    const top = getTopPage()
    if (top && historyPosition() < top.position && isBackRefused(top)) return
    if (historyPosition() === guard) window.history.back()
    else void follow(isShown)
  })
  await follow(true)
  watch(
    () => [popups.value.length, dialogs.questions.length, dialogs.choices.length].some(Boolean),
    guardFirstPage,
  )
}

/** The entry below the first page, which keeps the browser from leaving the app under an open popup. */
let guard: number | undefined

/** Browsers pass over an entry that came without the user's doing, so it is made with the first popup that he opens. */
function guardFirstPage(): void {
  void enqueue(async () => {
    const [first, second] = pages.value
    const isGuarded = guard !== undefined || !first || second || first.position > 0
    if (isGuarded || !navigator.userActivation?.hasBeenActive) return false
    guard = first.position - 1
    const address = addressOf(first.path, first.query)
    writeHistory('replace', guard, address)
    writeHistory('push', first.position, address)
    return true
  })
}

/** Whether the top page stays when the browser goes back. Then the browser returns to it. */
function isBackRefused({ position }: Page): boolean {
  const before = turn
  let goOn!: () => void
  // Where the page leads instead waits until the browser has returned.
  turn = new Promise<void>((resolve) => (goOn = resolve)).then(() => before)
  const refused = isBackConsumed(true)
  if (refused) void travelTo(position).then(goOn)
  else goOn()
  return refused
}

/** The browser itself went somewhere: the first address, or its own back and forward. */
async function follow(isShown: boolean): Promise<void> {
  const move = ++moves
  const { path, query } = place(window.location.href)
  await waitForCode(path)
  if (move === moves) arrive(path, query, isShown)
}

function arrive(path: PagePath, query: Query, isShown: boolean): void {
  const position = historyPosition()
  const top = getTopPage()
  const container = getTabContainer()
  if (container && isTabPath(path)) {
    showPages([{ ...container, position, path, query }], container === top || isShown ? 'none' : 'back')
    return
  }
  const below = pages.value.filter((page) => page.position < position)
  const here = pages.value.find((page) => page.position === position && page.path === path)
  const motion = !top || isShown ? 'none' : position < top.position ? 'back' : 'forward'
  showPages([...below, here ?? createPage(path, query, position)], motion)
}

/** Fetches the code of a page that is likely to be next, when the app has nothing better to do. */
export const preparePage = (path: PagePath) => whenIdle(() => void loadCode(path).catch(() => {}))

/** Opens a page on top of the others. A second tap on the same thing opens it once. */
export function open(url: PageUrl, query?: QueryInput): Promise<boolean> {
  const target = pageUrl(url, query)
  const now = performance.now()
  if (lastOpen.url === target && now - lastOpen.at < DOUBLE_TAP_MS) return Promise.resolve(false)
  lastOpen = { url: target, at: now }
  return show(target, (path, pageQuery) => {
    const top = getTopPage()?.position ?? historyPosition()
    showPages([...pages.value, createPage(path, pageQuery, top + 1)], 'forward')
    return moveTo(top, 'push')
  })
}

/** Opens a page in place of the top one. */
export function redirect(url: PageUrl, query?: QueryInput): Promise<boolean> {
  return show(pageUrl(url, query), (path, pageQuery) => {
    const position = getTopPage()?.position ?? historyPosition()
    showPages([...pages.value.slice(0, -1), createPage(path, pageQuery, position)], 'none')
    return moveTo(position, 'replace')
  })
}

/** Closes every page and starts again at the given one. */
export function relaunch(url: PageUrl, query?: QueryInput): Promise<boolean> {
  return enqueue(async () => {
    const target = place(pageUrl(url, query))
    await waitForCode(target.path)
    const position = pages.value[0]?.position ?? historyPosition()
    showPages([createPage(target.path, target.query, position)], 'none')
    return moveTo(position, 'replace')
  })
}

/** Goes back by so many pages, at most to the lowest. Rejects when nothing lies below. */
export function back(count = 1): Promise<boolean> {
  return enqueue(async () => {
    const left = pages.value.slice(0, Math.max(1, pages.value.length - count))
    const target = left.at(-1)
    if (!target || left.length === pages.value.length) throw new Error('no page to go back to')
    showPages(left, 'back')
    return moveTo(target.position)
  })
}

/**
 * Back to what lay below the only page before the app was loaded anew: the browser still knows it. False when it
 * doesn't either.
 */
export function backBeforeReload(): Promise<boolean> {
  return enqueue(async () => {
    const position = historyPosition()
    if (position === 0 || pages.value.length > 1) return false
    await travelTo(position - 1)
    await follow(false)
    return true
  })
}

/** Brings the tab container forward with the tab of this path. */
export function switchTab(path: TabPath): Promise<boolean> {
  if (!getTabContainer()) return relaunch(path)
  return enqueue(async () => {
    const container = getTabContainer()
    if (!container) return false
    showPages([{ ...container, path, query: {} }], container === getTopPage() ? 'none' : 'back')
    return moveTo(container.position, 'replace')
  })
}

/** Makes the page in sight anew and lets go of all others, as a reload would. */
export function renewPage(): void {
  const top = getTopPage()
  if (top) showPages([createPage(top.path, top.query, top.position)], 'none')
}

/**
 * Back when there is somewhere to go back to, else to the target: a tab, or a fresh start there.
 * Two copies of one page on top of each other are left together.
 */
export async function goBackOrHome(target: PageUrl = HOME): Promise<void> {
  const [below, top] = pages.value.slice(-2)
  try {
    await back(below && top && below.path === top.path ? 2 : 1)
  } catch {
    await (isTabPath(target) ? switchTab(target) : relaunch(target))
  }
}

/** The back key and the arrow of a navigation bar: a dialog or the page may use the press itself. */
export async function pressBack(fallback?: PageUrl): Promise<void> {
  if (!isBackConsumed(false)) await goBackOrHome(fallback)
}

export function pageUrl(path: PageUrl, query: QueryInput = {}): PageUrl {
  const search = new URLSearchParams()
  for (const [name, value] of Object.entries(query)) {
    if (value !== undefined && value !== null && value !== '') search.set(name, String(value))
  }
  const text = search.toString()
  return text ? (`${path}${path.includes('?') ? '&' : '?'}${text}` as PageUrl) : path
}

/** Any address that isn't in the table of pages leads to the home tab. */
function place(address: string): { path: PagePath; query: Query } {
  const { pathname, searchParams } = new URL(address, window.location.origin)
  const path = pathname.toLowerCase().replace(/\/$/, '')
  const query = [...searchParams.keys()].map((name) => [name, searchParams.get(name) ?? ''])
  return { path: known.find((it) => it === path) ?? HOME, query: Object.fromEntries(query) }
}

const addressOf = (path: PagePath, query: Query) => {
  // A pair stays readable: nothing has to hide its slash in a query.
  const search = new URLSearchParams(query).toString().replaceAll('%2F', '/')
  return search ? `${path}?${search}` : path
}

/** A tab's address never makes a page of its own: it brings the tab container. */
function show(url: PageUrl, run: (path: PagePath, query: Query) => Promise<boolean>): Promise<boolean> {
  const target = place(url)
  if (isTabPath(target.path)) return isTabPath(url) ? switchTab(url) : relaunch(url)
  return enqueue(async () => {
    await waitForCode(target.path)
    return run(target.path, target.query)
  })
}

function waitForCode(path: PagePath): Promise<unknown> {
  const loaded = loadCode(path).catch(() => {})
  return Promise.race([loaded, new Promise((resolve) => setTimeout(resolve, CODE_TIMEOUT_MS))])
}

function enqueue(run: () => Promise<boolean>): Promise<boolean> {
  const result = turn.then(run)
  turn = result.catch(() => {})
  return result
}

/** Lets the browser's history follow the stack: to this position, and there to the address of the top page. */
async function moveTo(position: number, write?: 'push' | 'replace'): Promise<boolean> {
  moves++
  const top = getTopPage()
  await travelTo(position)
  if (write && top) writeHistory(write, top.position, addressOf(top.path, top.query))
  return true
}
