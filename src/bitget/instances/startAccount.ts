import { bitgetApi } from '@/api/bitget'
import { fieldsOf, toWireId } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import { chooseAction, confirm } from '@/platform/dialogs'
import { confirmMove, type Standing } from '@/strategy/own/openPositions'
import { accountName, bitgetAccounts } from '../accounts'
import { errorDetails } from '../errors'
import { accountChoiceText, obstacleOn } from '../obstacles'
import { goToAccounts } from '../tabs'
import { sideWord } from '../records/recordTexts'
import type { BitgetInstance } from './instance'
import type { InstanceCall } from './instanceCall'
import { fetchLeftBehind } from './instanceStanding'
import { isOwnMove } from './knownInstance'

/**
 * The account on which an instance continues, if the service has to be told. `force`: the user knows what it leaves
 * behind.
 */
export interface StartBody {
  credential_id?: unknown
  force?: true
}

export interface StartAccountChoice {
  body: StartBody
  /** By the user. Otherwise, the instance stays on the account where he has seen it. */
  isChosen: boolean
  /** He has been told what stays behind on another account. */
  isTold?: boolean
}

interface StartAccount {
  /** In the service's own form. */
  wireId: unknown
  id: string
  name: string
  isCurrent: boolean
  hasConflict: boolean
}

const accountId = (value: unknown) => (Number(value) > 0 ? String(value).trim() : '')

function readAccounts(rows: unknown[], currentId: string): StartAccount[] {
  return rows.map((row) => {
    const field = fieldsOf(row)
    const id = field.id('credential_id')
    return {
      wireId: field.value('credential_id'),
      id,
      name: accountChoiceText({ label: field.line('label'), credentialId: id }),
      isCurrent: currentId ? id === currentId : field.value('is_current') === true,
      hasConflict: field.list('conflict_instances').length > 0,
    }
  })
}

/** Whether the start has been called off, or its user has gone: then nobody is asked anything. */
type Call = Pick<InstanceCall, 'isLeft'>

/**
 * Asks the service on which accounts an instance can start, and the user if there is something to decide. Null means
 * that the start must not go on, and that the user knows why.
 */
export async function chooseStartAccount(
  instance: BitgetInstance,
  call: Call,
): Promise<StartAccountChoice | null> {
  const { id, credentialId } = instance
  const options = unwrapData(await bitgetApi.getInstanceStartOptions(id).catch(() => null))
  if (call.isLeft()) return null
  const field = fieldsOf(options)
  // The service then says itself what is wrong with the start.
  if (!isPlainObject(options) || field.value('accounts_readable') === false)
    return { body: {}, isChosen: false }

  const now = accountId(field.value('current_credential_id'))
  const currentId = isOwnMove({ id, credentialId: now }) ? now : credentialId || now
  const accounts = readAccounts(field.list('accounts'), currentId)
  if (accounts.length === 0) return offerBinding(field.line('note'))
  const blocked = field.line('switch_blocked_reason')
  if (blocked) return tell('mine_index_pages_bitgetStartAccountBlockedTitle', blocked)

  const preferred = accountId(field.value('default_credential_id'))
  const needsChoice = field.value('selection_required') === true
  const needsConsent = field.value('switch_requires_confirmation') === true
  const own = accounts.find((account) => account.isCurrent)
  if (own && !needsChoice && !needsConsent) return { body: { credential_id: own.wireId }, isChosen: false }

  const others = accounts.filter((account) => account !== own)
  // The service proposes one, perhaps the one that the instance has.
  const proposed = needsChoice ? [] : accounts.filter(({ id }) => id === preferred)
  const offered = !needsConsent ? accounts : [proposed, others, accounts].find((list) => list.length)!
  const isPicked = needsChoice || offered.length > 1
  const account = isPicked ? await pickAccount(offered, preferred) : offered[0]
  if (!account) return null
  const isMoved = currentId !== '' && account !== own
  const lots = field.list('pending_lots')
  const text = own ? 'bg_start_account_switch' : 'bg_start_account_gone'
  const isKnown = isPicked && !needsConsent
  const change = { instance, call, isMoved, isKnown, lots, text }
  const answer = isMoved || needsConsent ? await askAbout(account.name, change) : 'yes'
  if (answer === 'no') return null
  const body = { credential_id: account.wireId, ...(needsConsent && ({ force: true } as const)) }
  return { body, isChosen: true, isTold: answer === 'told' }
}

/**
 * Asks again after a start was refused because of its account. Null if there is nothing to ask, or if the user
 * declines.
 */
export async function settleRefusedAccount(
  refusal: Error,
  choice: StartAccountChoice,
  instance: BitgetInstance,
  call: Call,
): Promise<StartAccountChoice | null> {
  const { reason, details } = errorDetails(refusal)
  const field = fieldsOf(details)
  const isMoved = (id: string) => id !== '' && id !== instance.credentialId
  if (reason === 'ACCOUNT_SWITCH_NEEDS_CONFIRMATION') {
    const target = accountId(field.value('to_credential_id'))
    const body = { ...(target && { credential_id: toWireId(target) }), force: true } as const
    const isTold = choice.isTold && ['', accountId(choice.body.credential_id)].includes(target)
    const change = { instance, call, isMoved: isMoved(target), lots: field.list('lots') }
    const answer = isTold ? 'told' : await askAbout(await nameOf(target), change)
    return answer === 'no' ? null : { body, isChosen: true }
  }
  if (reason !== 'ACCOUNT_SELECTION_REQUIRED') return null
  const currentId = accountId(field.value('current_credential_id'))
  const accounts = readAccounts(field.list('accounts'), currentId)
  const chosen = accounts.length > 0 && (await pickAccount(accounts, currentId))
  if (!chosen) return null
  const change = { instance, call, isMoved: true, isKnown: true, lots: [] }
  if (isMoved(chosen.id) && (await askAbout(chosen.name, change)) === 'no') return null
  return { body: { credential_id: chosen.wireId }, isChosen: true }
}

interface AccountChange {
  instance: BitgetInstance
  call: Call
  /** It goes on with another account than before. */
  isMoved: boolean
  /** The user has just picked the account himself. */
  isKnown?: boolean
  /** What the service says to be open on the one before. */
  lots: readonly unknown[]
  /** The question, if there are none. */
  text?: string
}

/**
 * No strategy moves to another account without the user knowing, and what stays behind is named once. "told": it was, and
 * he agrees.
 */
async function askAbout(
  account: string,
  { instance, call, isMoved, isKnown, lots, text = 'bg_start_account_switch' }: AccountChange,
): Promise<'yes' | 'told' | 'no'> {
  if (lots.length || !isMoved) return (await confirmSwitch(account, lots)) ? 'told' : 'no'
  let left: Standing | undefined
  const fetchStanding = async () => (left = await fetchLeftBehind(instance))
  const agrees = await confirmMove(
    { title: instance.title, fetchStanding },
    {
      pair: '',
      account,
      lead: $tr(text, { account }),
      isChosen: isKnown,
      starts: true,
      isWanted: () => !call.isLeft(),
    },
  )
  if (!agrees) return 'no'
  return left?.positions?.length ? 'told' : 'yes'
}

async function nameOf(credentialId: string): Promise<string> {
  const accounts = await bitgetAccounts.get().catch(() => [])
  const account = accounts.find((it) => it.credentialId === credentialId)
  if (account) return accountChoiceText(account)
  return credentialId ? accountName({ label: '', credentialId }) : $tr('bg_start_other_account')
}

async function pickAccount(
  accounts: readonly StartAccount[],
  preferred: string,
): Promise<StartAccount | undefined> {
  const rank = ({ id, isCurrent }: StartAccount) =>
    obstacleOn(id) ? 3 : id === preferred ? 0 : isCurrent ? 1 : 2
  const sorted = [...accounts].sort((a, b) => rank(a) - rank(b))
  const items = sorted.map(({ name, isCurrent, hasConflict }) => {
    if (isCurrent) return $tr('mine_index_pages_bitgetStartAccountPickCurrent', { label: name })
    return hasConflict ? $tr('mine_index_pages_bitgetStartAccountPickConflict', { label: name }) : name
  })
  const chosen = await chooseAction(items, 'mine_index_pages_bitgetStartAccountPickTitle')
  return chosen === null ? undefined : sorted[chosen]
}

const LOTS_NAMED = 3

function confirmSwitch(account: string, lots: readonly unknown[]): Promise<boolean> {
  const named = lots
    .map((lot) => {
      const field = fieldsOf(lot)
      return [pairText(field.line('symbol')), sideWord(field.line('pos_side')), field.line('open_qty')]
        .filter(Boolean)
        .join(' ')
    })
    .filter(Boolean)
    .slice(0, LOTS_NAMED)
  const values = { account, count: lots.length, lots: named.join($tr('、')) }
  return confirm({
    title: 'mine_index_pages_bitgetStartAccountSwitchTitle',
    content: $tr(
      lots.length ? 'mine_index_pages_bitgetStartAccountSwitchMsg' : 'bg_start_account_switch',
      values,
    ),
    steady: true,
  })
}

async function offerBinding(note: string): Promise<null> {
  const agreed = await confirm({
    title: 'mine_index_pages_bitgetStartAccountNeedBindTitle',
    content: note || 'mine_index_pages_bitgetStartAccountNeedBindMsg',
    confirmText: 'mine_index_pages_bitgetBindAction',
  })
  if (agreed) void goToAccounts()
  return null
}

async function tell(title: string, content: string): Promise<null> {
  await confirm({ title, content, showCancel: false })
  return null
}
