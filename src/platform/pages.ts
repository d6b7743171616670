import {
  computed,
  inject,
  onBeforeUnmount,
  onMounted,
  provide,
  shallowReadonly,
  shallowRef,
  watch,
  type Component,
  type InjectionKey,
  type Ref,
} from 'vue'
import { createRouter, createWebHistory, type RouteRecordRaw, type Router } from 'vue-router'
import { foreground } from './foreground'

/** A page's query: every value decoded once, here and nowhere else. */
export type Query = Readonly<Record<string, string>>
export type QueryInput = Record<string, string | number | boolean | null | undefined>

export interface Page {
  readonly id: number
  /** Where the browser's history holds this page. */
  readonly position: number
  /** The route path with its leading slash; of the tab container, the path of the tab it shows. */
  readonly path: string
  readonly query: Query
  readonly component: Component
}

const stack = shallowRef<readonly Page[]>([])
const direction = shallowRef<'forward' | 'back' | 'none'>('none')

/** The open pages, bottom first. All of them are alive; only the last one shows. */
export const pages = shallowReadonly(stack)
/** How the last change of the stack moves on screen. */
export const pageMotion = shallowReadonly(direction)

let router: Router
let tabPaths: readonly string[] = []
let nextId = 1

/** What the navigation under way does to the stack; null: the browser's own back or forward. */
let intent: 'open' | 'replace' | 'back' | 'quiet' | null = null
/** Navigations run one after the other: each sees the stack that the last one left. */
let turn: Promise<unknown> = Promise.resolve()
let lastOpen = { url: '', at: 0 }

const backHandlers = new Map<number, (() => boolean)[]>()

export const isTabPath = (path: string) => tabPaths.includes(path)

export function startPages(routes: RouteRecordRaw[], tabs: readonly string[]): Router {
  tabPaths = tabs
  router = createRouter({ history: createWebHistory(), routes })

  router.beforeEach(() => {
    const top = stack.value.at(-1)
    const pressedBack = intent === null && top && historyPosition() < top.position
    return !(pressedBack && isBackConsumed(top.id))
  })

  router.afterEach((to, _from, failure) => {
    const component = to.matched.at(-1)?.components?.default
    if (failure || intent === 'quiet' || !component) return
    const position = historyPosition()
    const below = stack.value.filter((page) => page.position < position)
    const here = stack.value.find((page) => page.position === position)
    const query = Object.fromEntries(
      Object.entries(to.query).map(([name, value]) => [
        name,
        String((Array.isArray(value) ? value[0] : value) ?? ''),
      ]),
    )
    const top = stack.value.at(-1)

    if (here && isTabPath(here.path) && isTabPath(to.path) && intent !== 'open') {
      // The container stays; only the address of its tab changes.
      if (here !== top) direction.value = 'back'
      stack.value = [...below, { ...here, path: to.path, query }]
    } else if (here && intent !== 'replace') {
      direction.value = 'back'
      stack.value = [...below, here]
    } else {
      direction.value = !top || intent === 'replace' ? 'none' : position < top.position ? 'back' : 'forward'
      stack.value = [
        ...below,
        { id: nextId++, position, path: to.path, query, component: component as Component },
      ]
    }
  })

  return router
}

/** Opens a page on top of the others. A second tap on the same thing opens it once. */
export function open(url: string, query?: QueryInput): Promise<boolean> {
  const target = pageUrl(url, query)
  const now = performance.now()
  if (lastOpen.url === target && now - lastOpen.at < 400) return Promise.resolve(false)
  lastOpen = { url: target, at: now }
  if (isTabPath(pathOf(target))) return switchTab(target)
  return enqueue(() => navigate('open', () => router.push(locationOf(target))))
}

/** Opens a page in place of the top one. */
export function redirect(url: string, query?: QueryInput): Promise<boolean> {
  const target = pageUrl(url, query)
  return enqueue(() => navigate('replace', () => router.replace(locationOf(target))))
}

/** Closes every page and starts again at the given one. */
export function relaunch(url: string, query?: QueryInput): Promise<boolean> {
  const target = pageUrl(url, query)
  return enqueue(async () => {
    const [bottom] = stack.value
    const top = stack.value.at(-1)
    if (bottom && top && bottom !== top) await travel('quiet', bottom.position - top.position)
    stack.value = stack.value.slice(0, 1).map((page) => ({ ...page, path: '' }))
    return navigate('replace', () => router.replace(locationOf(target)))
  })
}

/** Goes back by so many pages, at most to the lowest. Rejects when nothing lies below. */
export function back(count = 1): Promise<boolean> {
  return enqueue(async () => {
    const top = stack.value.at(-1)
    const target = stack.value[Math.max(0, stack.value.length - 1 - count)]
    if (!top || !target || target === top) throw new Error('no page to go back to')
    await travel('back', target.position - top.position)
    return true
  })
}

/** Brings the tab container forward with the tab of this path. A tab's path takes no query. */
export function switchTab(path: string): Promise<boolean> {
  if (!isTabPath(path)) return Promise.reject(new Error(`not a tab: ${path}`))
  const container = () => stack.value.find((page) => isTabPath(page.path))
  if (!container()) return relaunch(path)
  return enqueue(async () => {
    const top = stack.value.at(-1)
    const target = container()
    if (!top || !target) return false
    if (target.path !== path) {
      // Shown at once, so that a page that slides away uncovers the right tab.
      stack.value = stack.value.map((page) => (page === target ? { ...page, path } : page))
    }
    if (target.id !== top.id) await travel('back', target.position - top.position)
    return navigate('back', () => router.replace(locationOf(path)))
  })
}

/**
 * Back when there is somewhere to go back to, else to the target: a tab, or a fresh start there.
 * Two copies of one page on top of each other are left together.
 */
export async function goBackOrHome(target = '/pages/index/index'): Promise<void> {
  const [below, top] = stack.value.slice(-2)
  try {
    await back(below && top && below.path === top.path ? 2 : 1)
  } catch {
    await (isTabPath(pathOf(target)) ? switchTab(target) : Promise.reject(new Error('not a tab'))).catch(() =>
      relaunch(target),
    )
  }
}

/** The back key and the arrow of a navigation bar: the page may use the press itself. */
export async function pressBack(fallback?: string): Promise<void> {
  const top = stack.value.at(-1)
  if (!top || !isBackConsumed(top.id)) await goBackOrHome(fallback)
}

export function pageUrl(path: string, query: QueryInput = {}): string {
  const search = new URLSearchParams()
  for (const [name, value] of Object.entries(query)) {
    if (value !== undefined && value !== null && value !== '') search.set(name, String(value))
  }
  const text = search.toString()
  return text ? `${path}${path.includes('?') ? '&' : '?'}${text}` : path
}

const pathOf = (url: string) => url.split(/[?#]/, 1)[0] ?? ''
/** Forced: a page may open itself again, with the same query too. */
function locationOf(url: string) {
  const { path, query } = router.resolve(url)
  return { path, query, force: true }
}

const historyPosition = () => Number(window.history.state?.position ?? 0)

function isBackConsumed(pageId: number): boolean {
  const handlers = backHandlers.get(pageId) ?? []
  return [...handlers].reverse().some((handler) => handler())
}

function enqueue(run: () => Promise<boolean>): Promise<boolean> {
  const result = turn.then(run)
  turn = result.catch(() => {})
  return result
}

async function navigate(kind: NonNullable<typeof intent>, run: () => Promise<unknown>): Promise<boolean> {
  intent = kind
  try {
    return !(await run())
  } finally {
    intent = null
  }
}

/** A step in the browser's history, which tells its end only through the router. */
function travel(kind: NonNullable<typeof intent>, delta: number): Promise<boolean> {
  return navigate(
    kind,
    () =>
      new Promise((resolve) => {
        const stop = router.afterEach((_to, _from, failure) => {
          stop()
          resolve(failure)
        })
        router.go(delta)
      }),
  )
}

/** What a page knows of itself; a tab's content gets the same, with its own times of showing. */
export interface PageContext {
  readonly path: string
  readonly query: Query
  /** On top of the stack, and the app in front. */
  readonly visible: Readonly<Ref<boolean>>
  /** Selector of the place where this page's popups render: above its content, below the next page. */
  readonly layer: string
  /** Runs when the page has loaded, and whenever it shows again. */
  onShow(run: () => void): void
  /** Runs when the page is covered, left, or the app goes to the background. */
  onHide(run: () => void): void
  /** Asked at a press of back, the latest first; true keeps the page open. */
  onBack(run: () => boolean): void
}

const pageKey: InjectionKey<PageContext> = Symbol('page')

/** The page that this component belongs to. Load is its set-up, ready `onMounted`, unload `onUnmounted`. */
export function usePage(): PageContext {
  const page = inject(pageKey)
  if (!page) throw new Error('usePage() needs a page around it')
  return page
}

export function providePage(page: () => Page): PageContext {
  const { id } = page()
  const context = createContext(
    id,
    page,
    computed(() => foreground.value && stack.value.at(-1)?.id === id),
  )
  provide(pageKey, context)
  return context
}

/** For the content of one tab: the container's page, visible only while the tab is the active one. */
export function provideTabPage(path: string): PageContext {
  const container = usePage()
  const id = Number(container.layer.replace(/\D/g, ''))
  const context = createContext(
    id,
    () => container,
    computed(() => container.visible.value && container.path === path),
  )
  provide(pageKey, context)
  return context
}

export const layerId = (pageId: number) => `page-layer-${pageId}`

function createContext(
  id: number,
  page: () => Pick<Page, 'path' | 'query'>,
  visible: Readonly<Ref<boolean>>,
): PageContext {
  function onVisible(show: () => void, hide: () => void) {
    let shown = false
    let mounted = false
    const follow = (now: boolean) => {
      if (!mounted || now === shown) return
      shown = now
      ;(now ? show : hide)()
    }
    onMounted(() => {
      mounted = true
      follow(visible.value)
    })
    watch(visible, follow)
    onBeforeUnmount(() => follow(false))
  }

  return {
    get path() {
      return page().path
    },
    get query() {
      return page().query
    },
    visible,
    layer: `#${layerId(id)}`,
    onShow: (run) => onVisible(run, () => {}),
    onHide: (run) => onVisible(() => {}, run),
    onBack(run) {
      const handlers = backHandlers.get(id) ?? []
      backHandlers.set(id, [...handlers, run])
      onBeforeUnmount(() => {
        const left = backHandlers.get(id)?.filter((handler) => handler !== run) ?? []
        if (left.length) backHandlers.set(id, left)
        else backHandlers.delete(id)
      })
    },
  }
}
