/*
 * Lets a user bind, rename, renew and remove exchange accounts, and shows their permits and the
 * audit log. Handlers for a single account get it from oneAccount and change that object or the
 * world's list directly. Binding, removing and renewing each leave an audit entry, written after
 * the change has succeeded; renaming leaves none. The key given on binding isn't stored: its first
 * letters only choose the outcome.
 */
import { entriesOf, record } from '../bitget/audit.ts'
import { signalEntries } from '../bitget/signalEntries.ts'
import {
  accountsOf,
  bitgetAccounts,
  isPermitListed,
  oneAccount,
  permitOf,
  refuseFor,
  refuseReadOnly,
  renewPermit,
  type BitgetAccount,
} from '../bitget/accounts.ts'
import { instancesOf, tradesOfInstance } from '../bitget/instances.ts'
import { Refusal, type Call, type Text } from '../call.ts'
import { textOf } from '../fields.ts'
import { limitOf } from '../paging.ts'
import { del, get, patch, post } from '../router.ts'

const MOST_ACCOUNTS = 6

/**
 * An account without a scope counts as one for trading, and one without isWithdrawn as active.
 */
const row = (call: Call, { id, label, scope, isWithdrawn = false }: BitgetAccount) => ({
  credential_id: id,
  label: call.say(label),
  venue: 'bitget',
  credential_kind: 'api_key',
  scope: scope ?? 'trade',
  is_active: !isWithdrawn,
})

/** What a user has typed is the same in every language. */
function givenLabel(call: Call): Text {
  const label = textOf(call.body, 'label').slice(0, 40)
  return [label, label]
}

const authorisation = (call: Call, account: BitgetAccount) => {
  const { id, authorisedAt } = account
  const { expires, revoked } = permitOf(call, account)
  // A revoked permit stays revoked even when its time is over as well. The remaining seconds
  // aren't held at zero: 90 seconds after the end they are -90.
  return {
    auth_id: `auth-${id}`,
    credential_id: id,
    status: revoked ? 'revoked' : expires > Date.now() ? 'active' : 'expired',
    scope: 'trade',
    environment: 'live',
    created_at_ms: authorisedAt,
    expires_at_ms: expires,
    revoked_at_ms: revoked,
    remaining_seconds: Math.round((expires - Date.now()) / 1000),
    revoked_reason: '',
    note: '',
  }
}

function bind(call: Call) {
  const [key, secret, passphrase] = ['api_key', 'secret', 'passphrase'].map((name) => textOf(call.body, name))
  if (!key || !secret || !passphrase) {
    throw new Refusal(['请填写完整的 API 信息', 'Please fill in the key, the secret and the passphrase'])
  }
  // This key shows how a refusal looks. Any other key is accepted.
  if (key.startsWith('blocked')) {
    throw refuseFor('IP_NOT_AUTHORIZED', ['白名单中没有 203.0.113.7', '203.0.113.7 is not on the whitelist'])
  }
  // Counted after the key was looked at, so a blocked key gets its own refusal even when the quota
  // is used up. The sixth account is still accepted, the seventh isn't.
  const current = accountsOf(call).length
  if (current >= MOST_ACCOUNTS) {
    const quota = { kind: 'accounts', limit: MOST_ACCOUNTS, current, remaining: 0 }
    throw refuseFor('QUOTA_EXCEEDED', ['已超出账户数量限额', 'You cannot bind more accounts'], quota)
  }
  const state = bitgetAccounts(call.world)
  // A new account starts with the scope "read" whatever the key allows. What the key may do
  // follows from isReadOnly alone, and the permissions in the reply are built from that.
  const made: BitgetAccount = {
    id: (state.lastId += 1),
    userId: call.user.id,
    label: givenLabel(call),
    deposit: 1000,
    authorisedAt: Date.now(),
    scope: 'read',
    // This key shows how a key with that problem looks.
    isReadOnly: key.startsWith('readonly'),
  }
  state.list.push(made)
  record(call, 'account.bind', 'account', String(made.id))
  const mayTrade = !made.isReadOnly
  return {
    ...row(call, made),
    perm_type: mayTrade ? 'read_write' : 'read_only',
    permissions: mayTrade ? ['uta_mgt', 'uta_trade'] : ['uta_mgt'],
    ips_count: 2,
    account_mode: 'unified',
    hold_mode: 'hedge_mode',
  }
}

function remove(call: Call) {
  const account = oneAccount(call)
  // Looks at the account noted on each trade, not on the instance, because an instance can be
  // moved to another account while its older trades stay where they were.
  const open = instancesOf(call)
    .flatMap(tradesOfInstance)
    .some((trade) => trade.open && trade.credentialId === account.id)
  // Only the exact text "true" overrides the check.
  if (open && call.query.get('force') !== 'true') {
    throw refuseFor('ACCOUNT_IN_USE', ['账户仍有持仓或挂单', 'The account still has open positions'])
  }
  const { list } = bitgetAccounts(call.world)
  // Relies on oneAccount returning the object in this list; a copy would give -1 and remove the
  // last account.
  list.splice(list.indexOf(account), 1)
  record(call, 'account.unbind', 'account', String(account.id))
  return { success: true }
}

function renew(call: Call) {
  const account = oneAccount(call)
  // Comes first, so that a read-only account gets neither a new permit nor an audit entry.
  refuseReadOnly(account)
  renewPermit(call, account)
  record(call, 'authorization.renew', 'authorization', `auth-${account.id}`)
  return authorisation(call, account)
}

function auditLogs(call: Call) {
  const instance = call.query.get('instance_id')
  // A missing or unreadable bound leaves that side open. Both bounds are inclusive.
  const since = Number(call.query.get('since_ms')) || 0
  const until = Number(call.query.get('until_ms')) || Infinity
  // Both sources go into a new array, so sorting doesn't disturb them. The cut comes last, which
  // keeps the newest entries among those that match.
  const found = [...entriesOf(call), ...signalEntries(call)]
    .sort((a, b) => b.occurred_at_ms - a.occurred_at_ms)
    .filter(
      ({ target_id, occurred_at_ms }) =>
        (!instance || target_id === instance) && occurred_at_ms >= since && occurred_at_ms <= until,
    )
  return found.slice(0, limitOf(call, 50, 200))
}

const B = '/api/bg/v1'

export const bitgetAccountCalls = [
  get(`${B}/accounts`, 'required', (call) => ({ items: accountsOf(call).map((it) => row(call, it)) })),
  post(`${B}/accounts`, 'required', bind),
  patch(`${B}/accounts/{id}`, 'required', (call) => {
    const account = oneAccount(call)
    account.label = givenLabel(call)
    return row(call, account)
  }),
  del(`${B}/accounts/{id}`, 'required', remove),
  post(`${B}/accounts/{id}/authorization/renew`, 'required', renew),
  post(`${B}/accounts/{id}/rotate`, 'required', renew),
  get(`${B}/authorizations/current`, 'required', (call) => ({
    items: accountsOf(call)
      .filter((it) => isPermitListed(call, it))
      .map((it) => authorisation(call, it)),
  })),
  get(`${B}/audit-logs`, 'required', auditLogs),
]
