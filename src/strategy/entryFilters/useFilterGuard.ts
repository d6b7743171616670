import type { ShallowRef } from 'vue'
import { goBackOrHome, usePage } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'

/** Keeps a page open until the filters that the user has changed on it are saved, or he leaves them. */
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
