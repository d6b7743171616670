import { ref } from 'vue'
import { goBackOrHome, usePage } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'
import { ensureExchangeConnected } from './gates'
import { getExchangeStatus } from './weexConnection'

/**
 * For a page that needs an account to trade with: true once there is one, as far as the service says. Who has none is
 * told so, and leaves, to `home` where no page lies below. What can't be found out is asked again before a start.
 */
export function useConnectedAccount(home: PageUrl) {
  const hasAccount = ref(false)
  usePage().onShow(async () => {
    if (hasAccount.value) return
    const status = await getExchangeStatus()
    hasAccount.value =
      status === 'unknown' || (await ensureExchangeConnected({ onCancel: () => void goBackOrHome(home) }))
  })
  return hasAccount
}
