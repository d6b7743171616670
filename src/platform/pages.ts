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

export { useIsShown, usePage, type PageContext } from './pageContext'
export { isTabPath } from './tabs'
export { handleBackAboveAll, pages, type Page, type Query } from './pageStack'

export type QueryInput = Record<string, string | number | boolean | null | undefined>

const HOME = TAB_ITEMS[0].path
/** A page whose code takes longer opens without it, and says that it is loading. */
const CODE_TIMEOUT_MS = 300
const DOUBLE_TAP_MS = 400

let known: readonly PagePath[] = []
let loadCode: (path: PagePath) => Promise<unknown>

/** Navigations run one after the other, each on the stack that the last one left. */
let turn: Promise<unknown> = Promise.resolve()
/** When the browser moves to a page that isn't there yet, whatever comes next takes priority. */
let moves = 0
let lastOpen = { url: '', at: 0 }

/** Resolves when the page for the browser's address is on the stack. */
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

/** The entry below the first page. It keeps the browser from leaving the app when a popup is open. */
let guard: number | undefined

/**
 * Browsers skip entries that were made without the user doing anything, so it is made when the user opens a first
 * popup.
 */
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
  // If the page leads somewhere else instead, that waits until the browser has returned.
  turn = new Promise<void>((resolve) => (goOn = resolve)).then(() => before)
  const refused = isBackConsumed(true)
  if (refused) void travelTo(position).then(goOn)
  else goOn()
  return refused
}

/** The browser itself went somewhere: to the first address, or back and forward. */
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

/** Fetches the code of a page that is likely to come next, when the app has nothing better to do. */
export const preparePage = (path: PagePath) => whenIdle(() => void loadCode(path).catch(() => {}))

/** Opens a page on top of the others. Tapping the same thing twice opens it once. */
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

/** Goes back by this many pages, at most to the lowest. Rejects if there is no page below. */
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
 * Goes back from the only page to the one before it, from before a reload: the browser still knows it. False if it
 * doesn't.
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

/** Brings the tab container to the front, with the tab of this path. */
export function switchTab(path: TabPath): Promise<boolean> {
  if (!getTabContainer()) return relaunch(path)
  return enqueue(async () => {
    const container = getTabContainer()
    if (!container) return false
    showPages([{ ...container, path, query: {} }], container === getTopPage() ? 'none' : 'back')
    return moveTo(container.position, 'replace')
  })
}

/** Opens pages again that had to close, each on top of the one before. The first one may be a tab. */
export function reopen(urls: readonly PageUrl[]): Promise<boolean> {
  return enqueue(async () => {
    const container = getTabContainer()
    const start = container?.position ?? getTopPage()?.position ?? historyPosition()
    const wanted = urls.map((url, at) => ({ ...place(url), position: start + at }))
    const top = wanted.at(-1)
    if (!top) return false
    await waitForCode(top.path)
    const opened = wanted.map((page) =>
      container && isTabPath(page.path)
        ? { ...container, ...page }
        : createPage(page.path, page.query, page.position),
    )
    showPages(opened, 'none')
    moves++
    await travelTo(start)
    for (const { path, query, position } of opened)
      writeHistory(position === start ? 'replace' : 'push', position, addressOf(path, query))
    return true
  })
}

/** Makes the visible page again from scratch and drops all others, as a reload would. */
export function renewPage(): void {
  const top = getTopPage()
  if (top) showPages([createPage(top.path, top.query, top.position)], 'none')
}

/**
 * Goes back if it can, and otherwise to the target: a tab, or a fresh start there. Two copies of the same page on top
 * of each other are left together.
 */
export async function goBackOrHome(target: PageUrl = HOME): Promise<void> {
  const [below, top] = pages.value.slice(-2)
  try {
    await back(below && top && below.path === top.path ? 2 : 1)
  } catch {
    await (isTabPath(target) ? switchTab(target) : relaunch(target))
  }
}

/**
 * For the back key and the arrow in a navigation bar. A dialog or the page may use the press itself. Like the browser's
 * own button, it finds the page from before a reload. `oneByOne` also leads from a page to one of its own kind.
 */
export async function pressBack(fallback?: PageUrl, oneByOne = false): Promise<void> {
  if (isBackConsumed(false)) return
  if (oneByOne && pages.value.length > 1) await back()
  else await leave(fallback)
}

/** Goes back, also to the page from before a reload, or else to the target. */
export async function leave(target?: PageUrl): Promise<void> {
  if (!(await backBeforeReload())) await goBackOrHome(target)
}

export function pageUrl(path: PageUrl, query: QueryInput = {}): PageUrl {
  const search = new URLSearchParams()
  for (const [name, value] of Object.entries(query)) {
    if (value !== undefined && value !== null && value !== '') search.set(name, String(value))
  }
  const text = search.toString()
  return text ? (`${path}${path.includes('?') ? '&' : '?'}${text}` as PageUrl) : path
}

/** An address that isn't in the table of pages leads to the home tab. */
function place(address: string): { path: PagePath; query: Query } {
  const { pathname, searchParams } = new URL(address, window.location.origin)
  const path = pathname.toLowerCase().replace(/\/$/, '')
  const query = [...searchParams.keys()].map((name) => [name, searchParams.get(name) ?? ''])
  return { path: known.find((it) => it === path) ?? HOME, query: Object.fromEntries(query) }
}

const addressOf = (path: PagePath, query: Query) => {
  // Leaves the slash of a pair readable, which a query allows.
  const search = new URLSearchParams(query).toString().replaceAll('%2F', '/')
  return search ? `${path}?${search}` : path
}

/** A tab's address never becomes a page of its own: it brings up the tab container. */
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

/** Makes the browser's history follow the stack: moves to this position and gives it the address of the top page. */
async function moveTo(position: number, write?: 'push' | 'replace'): Promise<boolean> {
  moves++
  const top = getTopPage()
  await travelTo(position)
  if (write && top) writeHistory(write, top.position, addressOf(top.path, top.query))
  return true
}
