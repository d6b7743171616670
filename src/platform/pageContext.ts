import {
  computed,
  inject,
  onBeforeUnmount,
  onMounted,
  onScopeDispose,
  provide,
  ref,
  shallowReactive,
  watch,
  type InjectionKey,
  type Ref,
} from 'vue'
import { foreground } from './foreground'
import { getTopPage, handleBack, type BackHandler, type Page, type Query } from './pageStack'
import type { PagePath } from './pageTable'
import type { TabPath } from './tabs'

/** What a page knows about itself. The content of a tab gets the same, but shows and hides with its tab. */
export interface PageContext {
  readonly id: number
  readonly path: PagePath
  readonly query: Query
  /** The page is on top of the stack, and the user sees the app. */
  readonly visible: Readonly<Ref<boolean>>
  /** This page's popups teleport here: above its content, below the next page. */
  readonly layer: HTMLElement
  /** Runs when the page has loaded, and whenever it shows again. */
  onShow(run: () => void): void
  /** Runs when the page is covered, left, or the app goes to the background. */
  onHide(run: () => void): void
  /** Called when the user presses back, the latest first. True keeps the page open. */
  onBack(run: BackHandler): void
  /** Runs when the user pulls the page down. The ring turns until the returned promise has settled. */
  onRefresh(run: () => unknown): void
  /** Whether a pull would renew anything. */
  canRefresh(): boolean
  /** Renews everything that the page shows. Never rejects. */
  refresh(): Promise<void>
}

const pageKey: InjectionKey<PageContext> = Symbol('page')

/** The page that this component belongs to. */
export function usePage(): PageContext {
  const page = inject(pageKey)
  if (!page) throw new Error('usePage() needs a page around it')
  return page
}

/** Whether the page around a component shows. Outside of all pages, as in a dialog, it always does. */
export const useIsShown = (): Readonly<Ref<boolean>> => inject(pageKey, null)?.visible ?? ref(true)

export function providePage(page: () => Page): PageContext {
  const { id } = page()
  const visible = computed(() => foreground.value && getTopPage()?.id === id)
  return provideContext(id, visible, page)
}

/** For the content of one tab: the container's page, but visible only while that tab is active. */
export function provideTabPage(path: TabPath): PageContext {
  const container = usePage()
  const visible = computed(() => container.visible.value && container.path === path)
  return provideContext(container.id, visible, () => ({
    path,
    query: container.path === path ? container.query : {},
  }))
}

/** For one of several panes on a page: visible only while that pane is in sight. */
export function providePane(isInSight: () => boolean): PageContext {
  const page = usePage()
  const visible = computed(() => page.visible.value && isInSight())
  return provideContext(page.id, visible, () => page, page.layer)
}

function provideContext(
  id: number,
  visible: Readonly<Ref<boolean>>,
  page: () => Pick<Page, 'path' | 'query'>,
  layer = createLayer(),
): PageContext {
  const refreshers = shallowReactive(new Set<() => unknown>())

  const context: PageContext = {
    id,
    get path() {
      return page().path
    },
    get query() {
      return page().query
    },
    visible,
    layer,
    onShow: (run) => followVisible(visible, run, () => {}),
    onHide: (run) => followVisible(visible, () => {}, run),
    onBack: (run) => onBeforeUnmount(handleBack(id, (byBrowser) => visible.value && run(byBrowser))),
    onRefresh(run) {
      refreshers.add(run)
      onScopeDispose(() => refreshers.delete(run))
    },
    canRefresh: () => refreshers.size > 0,
    async refresh() {
      await Promise.allSettled([...refreshers].map(async (run) => run()))
    },
  }
  provide(pageKey, context)
  return context
}

/** Made before the page's content, so that popups find their place during setup. */
function createLayer(): HTMLElement {
  const layer = document.createElement('div')
  layer.className = 'page-layer'
  return layer
}

function followVisible(visible: Readonly<Ref<boolean>>, show: () => void, hide: () => void): void {
  let shown = false
  let mounted = false
  const follow = (now: boolean) => {
    if (!mounted || now === shown) return
    shown = now
    if (now) show()
    else hide()
  }
  onMounted(() => {
    mounted = true
    follow(visible.value)
  })
  watch(visible, follow)
  onBeforeUnmount(() => follow(false))
}
