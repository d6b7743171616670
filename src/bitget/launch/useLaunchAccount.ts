import { computed, reactive, ref, watch } from 'vue'
import { $tr } from '@/locale'
import { confirm } from '@/platform/dialogs'
import { useLoaded } from '@/ui/useLoaded'
import type { BitgetAccount } from '../account'
import { accountName, bitgetAccounts, useBitgetAccounts } from '../accounts'
import { goToAccounts } from '../tabs'

/** The account that a launch trades on, and what to do if there is none. */
export function useLaunchAccount() {
  const accounts = useBitgetAccounts()
  const asked = useLoaded(bitgetAccounts.get)
  const account = computed(() => (accounts.account?.isActive ? accounts.account : null))

  const obstacle = computed(() => {
    if (accounts.isBound === false)
      return { text: 'mine_index_pages_bitgetLaunchNoAccount', action: 'bg_launch_bind', act: goToAccounts }
    const isUnknown = asked.failed && !account.value
    return isUnknown ? { text: 'bg_launch_accounts_failed', action: '重试', act: asked.retry } : null
  })

  /** The id of the account that the user knows about. */
  const known = ref('')
  watch(account, (now) => (known.value ||= now?.credentialId ?? ''), { immediate: true })

  /** Null if he doesn't want it: if that account was unbound elsewhere, another one has taken its place. */
  async function agreeOn(starts: boolean): Promise<BitgetAccount | null> {
    const now = account.value
    if (!now || now.credentialId === known.value) return now
    const isMeant = await confirm({
      title: 'mine_index_pages_bitgetStartAccountSwitchTitle',
      content: $tr('bg_launch_other_account', { account: accountName(now) }),
      steady: starts,
    })
    if (!isMeant) return null
    known.value = now.credentialId
    return now
  }

  return reactive({ account, obstacle, agreeOn })
}
