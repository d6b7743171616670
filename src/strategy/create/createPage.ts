import { ref } from 'vue'
import { ensureExchangeConnected } from '@/account/gates'
import { open } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'

/** The way on to the page where the strategy is set up. `leave` runs once nothing holds the user any more. */
export function useCreatePage(leave: () => void) {
  const leaving = ref(false)

  async function goOn(url: PageUrl): Promise<void> {
    if (leaving.value) return
    leaving.value = true
    const mayLeave = await ensureExchangeConnected()
    leaving.value = false
    if (!mayLeave) return
    leave()
    await open(url)
  }

  return { leaving, goOn }
}
