import { bitgetApi } from '@/api/bitget'
import { isPlainObject, readList } from '@/api/reply'
import { $tr } from '@/locale'
import { heldPositionText, type HeldPosition } from '@/strategy/own/openPositions'
import type { WaitingExit } from '@/strategy/performance/waitingExits'
import { expectOpenPnl, lastOpenPnl, sumPnl } from '@/strategy/record/openPnl'
import type { BitgetAccount } from '../account'
import { accountName, bitgetAccounts } from '../accounts'
import { attributeBgPositions, type AttributedPositions } from '../records/attributedPositions'
import { withPrices } from '../records/pricedPositions'
import { instanceKey } from './busyInstances'
import type { BitgetInstance } from './instance'
import { claimWith, exitsOfLots, fetchLots, findAstray, isAllFound, namesHolder, notAmong } from './lots'

export interface InstancePositions extends AttributedPositions {
  /** The names of the accounts that couldn't be read, and may have more. */
  unread: string[]
  /** Others couldn't be read either, but by the service's books it holds nothing there. */
  isByBooks: boolean
  /**
   * What is open by the service's books, but on none of the accounts that can be read: it may still be on one that is
   * no longer bound. Null if there may be something, but nobody can say.
   */
  left: readonly HeldPosition[] | null
  /** What waits at the exchange to close them, by the service's books. */
  exits: readonly WaitingExit[]
}

/** What may be open where the app can't close it; "" if nothing is. */
export function leftText(left: InstancePositions['left']): string {
  if (left === null) return $tr('bg_positions_left_unknown')
  return left.length ? $tr('bg_positions_left', { positions: left.map(heldPositionText).join('\n') }) : ''
}

type Ref = Pick<BitgetInstance, 'id' | 'credentialId'>

/** An answer from before a move to another account doesn't count. */
const pnlKey = ({ id, credentialId }: Ref) => `${instanceKey(id)} ${credentialId}`

/** What an instance's positions stand at by the last answer, if that is young enough; null if there are none. */
export const lastPnl = (instance: Ref) => lastOpenPnl(pnlKey(instance))

interface Query {
  /** From the exchange itself, not the service's copy. */
  live?: boolean
}

/**
 * An instance's positions, on any account: if it has moved to another one, its positions have stayed on the old one.
 * Rejects if no account can be read.
 */
export async function fetchInstancePositions(
  { id, credentialId, symbol }: Ref & Pick<BitgetInstance, 'symbol'>,
  query: Query,
): Promise<InstancePositions> {
  const note = expectOpenPnl(pnlKey({ id, credentialId }))
  const isOwn = (account: BitgetAccount) => account.credentialId === credentialId
  const all = await bitgetAccounts.get()
  const own = all.filter(isOwn)
  const isBound = own.length > 0
  const accounts = [...own, ...all.filter((account) => account.isActive && !isOwn(account))]
  const [answers, booked] = await Promise.all([
    Promise.allSettled(accounts.map((account) => fetchRows(account, query))),
    fetchLots(id, query).catch(() => null),
  ])
  const unread = accounts.filter((_, at) => answers[at]!.status === 'rejected')
  if (accounts.length > 0 && unread.length === accounts.length) throw new Error('no account can be read')

  const lots = booked?.filter(({ isOpen }) => isOpen)
  // Empty books say nothing: the first position may not be there yet. And if its own account can't be read, what
  // another one holds may well be another strategy's.
  const mayClaim = isBound && answers[0]!.status === 'fulfilled' && booked?.length
  const claim = mayClaim && lots ? claimWith(lots, id) : null
  const rows = answers.flatMap((answer, at) => {
    const account = accounts[at]!
    const held = answer.status === 'fulfilled' ? answer.value.filter(isPlainObject) : []
    const mine = claim ? held.flatMap(claim) : held.filter((row) => isOwn(account) || namesHolder(row))
    return isOwn(account) ? mine : mine.map((row) => ({ ...row, account_name: accountName(account) }))
  })
  const found = attributeBgPositions(await withPrices(rows), id, symbol)
  const findLeft = () => {
    if (!isBound) return lots ? notAmong(found.own, lots) : null
    return unread.length > 0 || !lots ? [] : findAstray(lots, found.own)
  }
  const isByBooks = unread.length > 0 && !unread.some(isOwn) && !!lots && isAllFound(lots, found.own)
  const left = findLeft()
  // What else may be open would be missing from the sum.
  const isComplete = !found.unattributed && (isByBooks || unread.length === 0) && left?.length === 0
  note(() => (isComplete && found.own.length ? sumPnl(found.own) : null))
  return {
    ...found,
    unread: isByBooks ? [] : unread.map(accountName),
    isByBooks,
    left,
    exits: exitsOfLots(lots ?? []),
  }
}

async function fetchRows({ credentialId }: BitgetAccount, query: Query): Promise<unknown[]> {
  return readList(await bitgetApi.getPositions(credentialId, query))
}
