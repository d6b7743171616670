/*
 * Settles the account for an instance in two steps that read the same scenario of the world.
 * startOptions describes the choice to the client, and startAccount enforces it when the start
 * comes, by throwing a refusal that carries the data for the missing answer. Both draw on accounts
 * that are not withdrawn.
 */
import type { Call } from '../call.ts'
import { scenarioOf } from '../scenarios.ts'
import { accountsOf, refuseFor, tradingAccount, type BitgetAccount } from './accounts.ts'
import { oneInstance, tradesOfInstance, type Instance } from './instances.ts'

/*
 * Which account an instance starts on. Usually that is clear. If not, the service says beforehand what it needs to
 * know, and refuses a start without it.
 */

const activeOf = (call: Call) => accountsOf(call).filter((account) => !account.isWithdrawn)

/**
 * is_current is true on no row if the instance's own account has been withdrawn, and startOptions
 * relies on that.
 */
const rowsOf = (call: Call, { credentialId }: Instance) =>
  activeOf(call).map(({ id, label }) => ({
    credential_id: id,
    label: call.say(label),
    is_current: id === credentialId,
    conflict_instances: [],
  }))

const lotsOf = (instance: Instance) =>
  tradesOfInstance(instance)
    .slice(-2)
    .map((trade) => ({
      symbol: trade.coin.pair,
      pos_side: trade.side.toUpperCase(),
      open_qty: trade.size.toFixed(4),
    }))

export function startOptions(call: Call) {
  const instance = oneInstance(call)
  const scenario = scenarioOf(call.world).account
  const accounts = scenario === 'unbound' ? [] : rowsOf(call, instance)
  const isCurrent = accounts.some((account) => account.is_current)
  // The default is the instance's account while it is active, otherwise the last active one, and
  // null without accounts. In the moved scenario it is the last one even if the current account is
  // active. A single account that isn't current needs no selection, because the default already
  // names it.
  return {
    accounts_readable: true,
    accounts,
    current_credential_id: isCurrent ? instance.credentialId : null,
    default_credential_id:
      isCurrent && scenario !== 'moved' ? instance.credentialId : (accounts.at(-1)?.credential_id ?? null),
    selection_required: scenario === 'asked' || (!isCurrent && accounts.length > 1),
    switch_blocked_reason:
      scenario === 'blocked'
        ? call.say(['该账户仍有未确认的成交', 'Some fills of this account are not confirmed yet'])
        : '',
    switch_requires_confirmation: scenario === 'moved',
    pending_lots: scenario === 'moved' ? lotsOf(instance) : [],
    note: accounts.length ? '' : call.say(['请先绑定 Bitget 账户', 'Bind a Bitget account first']),
  }
}

/**
 * A refusal asks for one more field in the body: credential_id in the asked scenario, force in the
 * moved one. The client repeats the call with it.
 */
export function startAccount(call: Call, instance: Instance): BitgetAccount {
  const { credential_id: chosen, force } = call.body
  const scenario = scenarioOf(call.world).account
  if (scenario === 'asked' && !chosen) {
    const more = { accounts: rowsOf(call, instance), current_credential_id: instance.credentialId }
    throw refuseFor('ACCOUNT_SELECTION_REQUIRED', ['请选择账户', 'Choose an account'], more)
  }
  if (scenario === 'moved' && !force) {
    const more = { lots: lotsOf(instance), to_credential_id: activeOf(call).at(-1)?.id }
    throw refuseFor(
      'ACCOUNT_SWITCH_NEEDS_CONFIRMATION',
      ['请确认更换账户', 'Confirm the other account'],
      more,
    )
  }
  return tradingAccount(call, chosen ?? instance.credentialId)
}
