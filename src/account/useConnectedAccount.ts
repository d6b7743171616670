import { ref } from 'vue'
import { goBackOrHome, usePage } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'
import { ensureExchangeConnected } from './gates'
import { getExchangeStatus } from './weexConnection'

/**
 * For a page that needs an account to trade with: true unless the service says that there is none. Users without an
 * account are told so and leave the page; if there is no page below, they go to `home`. If it can't be found out now,
 * the page opens, and a start asks again.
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
