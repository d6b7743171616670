import { ref } from 'vue'
import { ensureExchangeConnected } from '@/account/gates'
import { open } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'
import { useLatest } from '@/ui/useLatest'

/** Opens the page where the strategy is set up. `leave` runs once nothing keeps the user here any more. */
export function useCreatePage(leave: () => void) {
  const leaving = ref(false)
  const latest = useLatest()

  async function goOn(url: PageUrl): Promise<void> {
    if (leaving.value) return
    const wanted = latest()
    leaving.value = true
    const mayLeave = await ensureExchangeConnected()
    leaving.value = false
    // Users who have closed the sheet in the meantime stay where they are.
    if (!mayLeave || !wanted()) return
    leave()
    await open(url)
  }

  return { leaving, goOn }
}
