import type { ShallowRef } from 'vue'
import { goBackOrHome, usePage } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'

/** Keeps a page open until the user's changes to the filters are saved, or the user gives them up. */
export function useFilterGuard(
  panel: Readonly<ShallowRef<{ confirmLeave(): Promise<boolean> } | null>>,
  fallback: PageUrl,
): void {
  let leaving = false

  async function leave() {
    if (leaving) return
    leaving = true
    const mayLeave = await panel.value?.confirmLeave()
    leaving = false
    if (mayLeave) await goBackOrHome(fallback)
  }

  usePage().onBack(() => {
    if (panel.value) void leave()
    return panel.value !== null
  })
}
