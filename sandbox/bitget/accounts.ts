import { DEMO_ID } from '../accounts.ts'
import { Refusal, type Call, type Text } from '../call.ts'
import { scenarioOf } from '../scenarios.ts'
import { worldState } from '../world.ts'

const DAY_MS = 86400_000
export const AUTHORISED_FOR = 30 * DAY_MS

export interface BitgetAccount {
  id: number
  userId: string
  label: Text
  deposit: number
  authorisedAt: number
  /** Its key has been revoked at the exchange. */
  isWithdrawn?: boolean
  /** What the relay calls its key: "trade" if it is missing. Only an authorisation says whether it may trade. */
  scope?: 'read'
  /** Its key has no permission to trade. */
  isReadOnly?: boolean
}

export const bitgetAccounts = worldState(() => {
  const now = Date.now()
  const demo: BitgetAccount[] = [
    {
      id: 61,
      userId: DEMO_ID,
      label: ['主账户', 'Main account'],
      deposit: 8200,
      authorisedAt: now - 5 * DAY_MS,
    },
    // Its authorisation ends within the hour.
    {
      id: 62,
      userId: DEMO_ID,
      label: ['', ''],
      deposit: 1500,
      authorisedAt: now - AUTHORISED_FOR + DAY_MS / 30,
    },
    {
      id: 63,
      userId: DEMO_ID,
      label: ['旧账户', 'Old account'],
      deposit: 0,
      authorisedAt: now - 2 * AUTHORISED_FOR,
      isWithdrawn: true,
    },
  ]
  return { list: demo, lastId: 63 }
})

/** Refuses with a reason code, for which the app has its own text. */
export const refuseFor = (reason: string, text: Text, more = {}) =>
  new Refusal(text, { code: 400, extra: { data: { reason, ...more } } })

export const accountsOf = (call: Call) =>
  bitgetAccounts(call.world).list.filter((it) => it.userId === call.user.id)

/** Whether the scenario applies to this account. */
function isPermitGone(call: Call, account: BitgetAccount): boolean {
  const { permit } = scenarioOf(call.world)
  return permit !== 'held' && accountsOf(call)[permit === 'second' ? 1 : 0] === account
}

/** The relay leaves out some authorisations that have ended. */
export const isPermitListed = (call: Call, account: BitgetAccount) =>
  !account.isReadOnly && !(scenarioOf(call.world).permit === 'expired' && isPermitGone(call, account))

/** When the authorisation of an account ends, or was revoked. */
export function permitOf(call: Call, account: BitgetAccount): { expires: number; revoked: number | null } {
  const anHourAgo = Date.now() - DAY_MS / 24
  const isGone = isPermitGone(call, account)
  const isRevoked = isGone && scenarioOf(call.world).permit === 'revoked'
  return {
    expires: isGone && !isRevoked ? anHourAgo : account.authorisedAt + AUTHORISED_FOR,
    revoked: isRevoked ? anHourAgo : null,
  }
}

export function renewPermit(call: Call, account: BitgetAccount) {
  if (isPermitGone(call, account)) scenarioOf(call.world).permit = 'held'
  account.authorisedAt = Date.now()
}

/** An account to trade on. Refuses one whose key is gone, or whose authorisation has ended. */
export function tradingAccount(call: Call, id: unknown): BitgetAccount {
  const account = oneAccount(call, id)
  if (account.isWithdrawn) throw refuseFor('CREDENTIAL_INACTIVE', INACTIVE)
  refuseReadOnly(account)
  const { expires, revoked } = permitOf(call, account)
  if (revoked || expires <= Date.now()) {
    throw new Refusal(['该账户的交易授权已失效', 'The authorisation to trade on this account has ended'])
  }
  return account
}

export function refuseReadOnly({ isReadOnly }: BitgetAccount) {
  if (isReadOnly) throw new Refusal(['该 API Key 没有交易权限', 'The API key of this account may not trade'])
}

const INACTIVE: Text = ['账户凭证已失效', 'This account is no longer valid']

export function oneAccount(call: Call, id: unknown = call.params.id): BitgetAccount {
  const found = accountsOf(call).find((account) => String(account.id) === String(id).trim())
  if (!found) throw refuseFor('CREDENTIAL_INACTIVE', INACTIVE)
  return found
}
