import { ref, watchEffect } from 'vue'
import { usePage } from '@/platform/pages'

const POLL_MS = 2500

/** Asks again and again while the service works on a run, as long as the page shows; after a failure too. */
export function usePolling(isWanted: () => boolean, ask: () => Promise<void>): void {
  const page = usePage()
  const asking = ref(false)
  watchEffect((stop) => {
    if (asking.value || !page.visible.value || !isWanted()) return
    const timer = setTimeout(async () => {
      asking.value = true
      await ask()
      asking.value = false
    }, POLL_MS)
    stop(() => clearTimeout(timer))
  })
}
