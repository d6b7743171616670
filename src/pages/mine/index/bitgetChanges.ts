import { ref } from 'vue'
import { belongsToUser } from '@/session/userState'
import { bitgetApi } from '@/api/bitget'
import { sendOrFind } from '@/api/lostAnswer'
import type { BitgetAccount } from '@/bitget/account'
import { accountName, bitgetAccounts } from '@/bitget/accounts'
import { isAccountInUse, untoldBitgetFailure } from '@/bitget/errors'
import { runsOverview } from '@/bitget/overview'
import { $tr } from '@/locale'
import { confirm, toast } from '@/platform/dialogs'
import { describeStakes, stakesAtBitget } from './stakes'

/*
 * What users can do with the accounts that they have bound. If an answer is lost, the service is asked what has come
 * of the change before the app says anything.
 */

/** The account that is being unbound. */
const unbinding = ref('')
belongsToUser(() => (unbinding.value = ''))
export const isUnbinding = (credentialId: string) => unbinding.value === credentialId

function fetchAccounts(): Promise<BitgetAccount[]> {
  bitgetAccounts.expire()
  return bitgetAccounts.get()
}

/** Rejects if the label is still the old one. */
export async function renameAccount({ credentialId }: BitgetAccount, label: string): Promise<void> {
  await sendOrFind(
    () => bitgetApi.updateAccountLabel(credentialId, label),
    async () => {
      const accounts = await fetchAccounts()
      return accounts.some((it) => it.credentialId === credentialId && it.label === label) || null
    },
  )
  const renamed = bitgetAccounts.answer.value?.map((it) =>
    it.credentialId === credentialId ? { ...it, label } : it,
  )
  if (renamed) bitgetAccounts.keep(renamed)
}

export async function unbindAccount(account: BitgetAccount): Promise<void> {
  if (unbinding.value) return
  unbinding.value = account.credentialId
  try {
    const stakes = await describeStakes(stakesAtBitget(account.credentialId))
    const message = $tr('mine_index_pages_bitgetUnbindMsg', { account: accountName(account) })
    const agreed = await confirm({
      title: 'mine_index_pages_bitgetUnbindTitle',
      content: [stakes, message].filter(Boolean).join('\n\n'),
      confirmText: 'mine_index_pages_bitgetUnbind',
      danger: true,
    })
    if (agreed && (await removeUnlessKept(account)))
      toast('mine_index_pages_bitgetUnbindDone', { icon: 'success' })
  } catch (error) {
    toast(untoldBitgetFailure(error, 'mine_index_pages_bitgetUnbindFailed'))
  } finally {
    unbinding.value = ''
  }
}

/** False if the user decides to keep it after all, because of what is still open there. */
async function removeUnlessKept(account: BitgetAccount): Promise<boolean> {
  try {
    await remove(account)
  } catch (error) {
    if (!isAccountInUse(error)) throw error
    const agreed = await confirm({
      title: 'mine_index_pages_bitgetUnbindForceTitle',
      content: 'mine_index_pages_bitgetUnbindForceMsg',
      confirmText: 'mine_index_pages_bitgetUnbindForceConfirm',
      danger: true,
    })
    if (!agreed) return false
    await remove(account, true)
  }
  return true
}

async function remove({ credentialId }: BitgetAccount, force = false): Promise<void> {
  const isLeft = (account: BitgetAccount) => account.credentialId === credentialId
  try {
    await bitgetApi.removeAccount(credentialId, { force })
  } catch (error) {
    // Only the answer may be lost, or another phone may have been first.
    const accounts = await fetchAccounts().catch(() => null)
    if (!accounts || accounts.some(isLeft)) throw error
  }
  // An answer that is still on its way may include it, but no longer counts.
  const known = bitgetAccounts.answer.value
  if (known) bitgetAccounts.keep(known.filter((it) => !isLeft(it)))
  runsOverview.expire()
}
