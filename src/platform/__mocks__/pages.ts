/*
 * Replaces the page stack with a single page whose visibility is a ref that tests can set.
 * Callbacks registered on that page react to the ref or to `refresh`, while the navigation
 * functions are spies that go nowhere.
 */
import { vi } from 'vitest'
import { onScopeDispose, ref, watch } from 'vue'
import type * as pages from '../pages'

/**
 * For `vi.mock('@/platform/pages')` in unit tests: one page around everything, which `fakePage.visible` covers and
 * shows again. Opening another page leads nowhere.
 */
export * from '../pages'

export function createFakePage() {
  const visible = ref(true)
  const refreshers = new Set<() => unknown>()
  return {
    id: 1,
    path: '/pages/index/index',
    query: {} as pages.Query,
    visible,
    layer: document.createElement('div'),
    onShow(run) {
      // A page that is already visible runs this on registration. `sync` runs it within the
      // assignment, so that tests needn't wait for a tick.
      watch(visible, (isShown) => isShown && run(), { immediate: true, flush: 'sync' })
    },
    onHide(run) {
      watch(visible, (isShown) => isShown || run(), { flush: 'sync' })
    },
    onBack() {},
    onRefresh(run) {
      refreshers.add(run)
      // Without a scope, `true` keeps Vue from warning, and the callback stays in the set.
      onScopeDispose(() => refreshers.delete(run), true)
    },
    canRefresh: () => refreshers.size > 0,
    async refresh() {
      await Promise.all([...refreshers].map((run) => run()))
    },
  } satisfies pages.PageContext
}

export const fakePage = createFakePage()
/**
 * An explicit export wins over the same name from `export *`, so only the names listed here are
 * replaced.
 */
export const usePage = vi.fn<typeof pages.usePage>(() => fakePage)

export const open = vi.fn<typeof pages.open>(async () => true)
export const redirect = vi.fn<typeof pages.redirect>(async () => true)
export const relaunch = vi.fn<typeof pages.relaunch>(async () => true)
export const back = vi.fn<typeof pages.back>(async () => true)
export const switchTab = vi.fn<typeof pages.switchTab>(async () => true)
export const reopen = vi.fn<typeof pages.reopen>(async () => true)
export const goBackOrHome = vi.fn<typeof pages.goBackOrHome>(async () => {})
export const preparePage = vi.fn<typeof pages.preparePage>()
