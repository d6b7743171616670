/*
 * Renews the authorisation of one Bitget account: asks the user, sends the request, reloads the
 * authorisations and tells the outcome in a toast or a dialog. The shared `renewing` holds the
 * account from the user's consent to the end, whatever the outcome, and a second call returns at
 * once while it is set.
 */
import { ref } from 'vue'
import { bitgetApi } from '@/api/bitget'
import { sendOrFind } from '@/api/lostAnswer'
import { confirm, toast } from '@/platform/dialogs'
import { belongsToUser } from '@/session/userState'
import { authorizationOf, bitgetAuthorizations, renewBitgetAuthorizations } from './accounts'
import { untoldBitgetFailure } from './errors'

/** The account whose authorisation is being renewed. */
const renewing = ref('')
belongsToUser(() => (renewing.value = ''))
export const isRenewing = (credentialId: string) => renewing.value === credentialId

/** If the answer is lost, the service is asked what has come of it before the app says anything. */
export async function renewAuthorization(credentialId: string): Promise<void> {
  if (renewing.value) return
  const agreed = await confirm({
    title: 'mine_index_pages_bitgetRefreshAuth',
    content: 'bitget_renew_question',
    confirmText: 'bitget_renew_confirm',
  })
  // Checked again, since another renewal may have begun while the question was open.
  if (!agreed || renewing.value) return
  renewing.value = credentialId
  const until = () => authorizationOf(credentialId)?.expiresAtMs ?? 0
  const before = until()
  try {
    await sendOrFind(
      () => bitgetApi.renewAccountAuthorization(credentialId),
      async () => {
        bitgetAuthorizations.expire()
        await bitgetAuthorizations.get()
        // Only a later expiry proves the renewal. An unknown expiry counts as 0, so a known one
        // that appears is proof as well.
        return until() > before || null
      },
    )
    await renewBitgetAuthorizations()
    toast('bitget_renewed', { icon: 'success' })
  } catch (error) {
    const content = untoldBitgetFailure(error, 'bitget_renew_try_again')
    if (content) void confirm({ title: 'bitget_renew_failed', content, showCancel: false })
  } finally {
    renewing.value = ''
  }
}
