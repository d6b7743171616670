import { ref } from 'vue'
import { ensureExchangeConnected } from '@/account/gates'
import { open } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'
import { useLatest } from '@/ui/useLatest'

/** The way on to the page where the strategy is set up. `leave` runs once nothing holds the user any more. */
export function useCreatePage(leave: () => void) {
  const leaving = ref(false)
  const latest = useLatest()

  async function goOn(url: PageUrl): Promise<void> {
    if (leaving.value) return
    const wanted = latest()
    leaving.value = true
    const mayLeave = await ensureExchangeConnected()
    leaving.value = false
    // Who has closed the sheet meanwhile stays where he is.
    if (!mayLeave || !wanted()) return
    leave()
    await open(url)
  }

  return { leaving, goOn }
}
