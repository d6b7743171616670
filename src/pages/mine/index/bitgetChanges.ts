import { reactive } from 'vue'
import { belongsToUser } from '@/session/userState'
import { bitgetApi } from '@/api/bitget'
import { sendOrFind } from '@/api/lostAnswer'
import type { BitgetAccount } from '@/bitget/account'
import {
  accountName,
  bitgetAccounts,
  bitgetAuthorizations,
  renewBitgetAuthorizations,
} from '@/bitget/accounts'
import { pickAuthorization } from '@/bitget/authorization'
import { isAccountInUse, untoldBitgetFailure } from '@/bitget/errors'
import { runsOverview } from '@/bitget/overview'
import { $tr } from '@/locale'
import { confirm, toast } from '@/platform/dialogs'

/*
 * What the user can do with an account that he has bound. Where an answer gets lost, the service is asked what has
 * come of it before anything is said.
 */

/** Ids of the accounts that are being changed. */
const busy = reactive({ renewing: '', unbinding: '' })
belongsToUser(() => Object.assign(busy, { renewing: '', unbinding: '' }))
export const bitgetChanges: Readonly<typeof busy> = busy

async function askAnew<Answer>(answer: { expire(): void; get(): Promise<Answer> }): Promise<Answer> {
  answer.expire()
  return answer.get()
}

export async function renewAuthorization({ credentialId }: BitgetAccount): Promise<void> {
  if (busy.renewing) return
  const agreed = await confirm({
    title: 'mine_index_pages_bitgetRefreshAuth',
    content: 'bitget_renew_question',
    confirmText: 'bitget_renew_confirm',
  })
  if (!agreed || busy.renewing) return
  busy.renewing = credentialId
  const until = () =>
    pickAuthorization(bitgetAuthorizations.answer.value ?? [], credentialId)?.expiresAtMs ?? 0
  const before = until()
  try {
    await sendOrFind(
      () => bitgetApi.renewAccountAuthorization(credentialId),
      async () => (await askAnew(bitgetAuthorizations)) && (until() > before || null),
    )
    await renewBitgetAuthorizations()
    toast('bitget_renewed', { icon: 'success' })
  } catch (error) {
    const content = untoldBitgetFailure(error, 'bitget_renew_try_again')
    if (content) void confirm({ title: 'bitget_renew_failed', content, showCancel: false })
  } finally {
    busy.renewing = ''
  }
}

/** Rejects where the label is still the old one. */
export async function renameAccount({ credentialId }: BitgetAccount, label: string): Promise<void> {
  await sendOrFind(
    () => bitgetApi.updateAccountLabel(credentialId, label),
    async () => {
      const accounts = await askAnew(bitgetAccounts)
      return accounts.some((it) => it.credentialId === credentialId && it.label === label) || null
    },
  )
  const renamed = bitgetAccounts.answer.value?.map((it) =>
    it.credentialId === credentialId ? { ...it, label } : it,
  )
  if (renamed) bitgetAccounts.keep(renamed)
}

export async function unbindAccount(account: BitgetAccount): Promise<void> {
  if (busy.unbinding) return
  const agreed = await confirm({
    title: 'mine_index_pages_bitgetUnbindTitle',
    content: $tr('mine_index_pages_bitgetUnbindMsg', { account: accountName(account) }),
    confirmText: 'mine_index_pages_bitgetUnbind',
    danger: true,
  })
  if (!agreed || busy.unbinding) return
  busy.unbinding = account.credentialId
  try {
    if (await removeUnlessKept(account)) toast('mine_index_pages_bitgetUnbindDone', { icon: 'success' })
  } catch (error) {
    toast(untoldBitgetFailure(error, 'mine_index_pages_bitgetUnbindFailed'))
  } finally {
    busy.unbinding = ''
  }
}

/** False when the user keeps it after all, because of what is still open there. */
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
  await sendOrFind(
    () => bitgetApi.removeAccount(credentialId, { force }),
    async () => !(await askAnew(bitgetAccounts)).some(isLeft) || null,
  )
  // An answer that is still on its way may know of it; it changes nothing any more.
  const known = bitgetAccounts.answer.value
  if (known) bitgetAccounts.keep(known.filter((it) => !isLeft(it)))
  runsOverview.expire()
}
