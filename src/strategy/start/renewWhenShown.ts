import { usePage } from '@/platform/pages'
import { isBusy } from '@/strategy/record/busyCards'
import type { Loaded } from '@/ui/useLoaded'

/**
 * For a page that sets up a strategy, which may have changed while the user was away. During a start, what is on
 * screen stays: that is what starts.
 */
export function renewWhenShown(id: string, loaded: Loaded<unknown>): void {
  usePage().onShow(() => {
    if (loaded.data !== null && !loaded.loading && !isBusy({ id })) void loaded.reload()
  })
}
