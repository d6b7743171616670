import { DEMO_ID } from '../accounts.ts'
import { Refusal, type Call, type Text } from '../call.ts'
import { worldState } from '../world.ts'

const DAY_MS = 86400_000
export const AUTHORISED_FOR = 30 * DAY_MS

export interface BitgetAccount {
  id: number
  userId: string
  label: string
  deposit: number
  authorisedAt: number
}

export const bitgetAccounts = worldState(() => {
  const demo = {
    id: 61,
    userId: DEMO_ID,
    label: '主账户',
    deposit: 8200,
    authorisedAt: Date.now() - 5 * DAY_MS,
  }
  return { list: [demo] as BitgetAccount[], lastId: 61 }
})

/** Refuses with a reason code, which the app turns into its own text. */
export const refuseFor = (reason: string, text: Text, more = {}) =>
  new Refusal(text, { code: 400, extra: { data: { reason, ...more } } })

export const accountsOf = (call: Call) =>
  bitgetAccounts(call.world).list.filter((it) => it.userId === call.user.id)

export function oneAccount(call: Call, id: unknown = call.params.id): BitgetAccount {
  const found = accountsOf(call).find((account) => String(account.id) === String(id).trim())
  if (!found) throw refuseFor('CREDENTIAL_INACTIVE', ['账户凭证已失效', 'This account is no longer valid'])
  return found
}
