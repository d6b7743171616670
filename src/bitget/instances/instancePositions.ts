import { bitgetApi } from '@/api/bitget'
import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject, readList } from '@/api/reply'
import { pairText } from '@/market/pair'
import { serviceNow } from '@/platform/serviceTime'
import type { HeldPosition } from '@/strategy/own/openPositions'
import { readSide } from '@/strategy/trades/side'
import type { BitgetAccount } from '../account'
import { accountName, bitgetAccounts } from '../accounts'
import { attributeBgPositions, type AttributedPositions } from '../records/attributedPositions'
import { isOpenLot } from '../records/tradeCards'
import type { BitgetInstance } from './instance'

export interface InstancePositions extends AttributedPositions {
  /** The names of the accounts that couldn't be read. */
  unread: string[]
  /**
   * What is open by the service's books, but on none of the accounts that can be read: it may still be on one that is
   * no longer bound. Null if the instance's own account isn't, and the books can't be read.
   */
  left: readonly HeldPosition[] | null
}

interface Query {
  /** From the exchange itself, not the service's copy. */
  live?: boolean
}

/**
 * An instance's positions, on any account: if it has moved to another one, its positions have stayed on the old one.
 * Rejects if no account can be read.
 */
export async function fetchInstancePositions(
  { id, credentialId, symbol }: Pick<BitgetInstance, 'id' | 'credentialId' | 'symbol'>,
  query: Query,
): Promise<InstancePositions> {
  const isOwn = (account: BitgetAccount) => account.credentialId === credentialId
  const all = await bitgetAccounts.get()
  const own = all.filter(isOwn)
  const isBound = own.length > 0
  const accounts = [...own, ...all.filter((account) => account.isActive && !isOwn(account))]
  const [answers, booked] = await Promise.all([
    Promise.allSettled(
      accounts.map(async (account) => {
        const rows = await fetchRows(account, query)
        return isOwn(account) ? rows : rows.flatMap((row) => namedRow(row, account))
      }),
    ),
    fetchBooked(id, isBound ? isAstray : () => true).catch(() => (isBound ? [] : null)),
  ])
  const unread = accounts.filter((_, at) => answers[at]!.status === 'rejected')
  if (accounts.length > 0 && unread.length === accounts.length) throw new Error('no account can be read')
  const found = attributeBgPositions(
    answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : [])),
    id,
    symbol,
  )
  const left = isBound && unread.length > 0 ? [] : booked && notAmong(found.own, booked)
  return { ...found, unread: unread.map(accountName), left }
}

async function fetchRows({ credentialId }: BitgetAccount, query: Query): Promise<unknown[]> {
  return readList(await bitgetApi.getPositions(credentialId, query))
}

/** On other accounts than its own, only positions that name the instance belong to it. */
const namedRow = (row: unknown, account: BitgetAccount) =>
  isPlainObject(row) && fieldsOf(row).list('contributors').length > 0
    ? { ...row, account_name: accountName(account) }
    : []

/** What the service says of an open lot if it can read its account. */
const FOLLOWED = ['confirmed', 'ownership_unconfirmed', 'venue_flat_ledger_pending']
/** In ms. The service copies the exchange's positions later than it books a lot. */
const COPIED_AFTER = 180_000

/** The service no longer follows the lot at the exchange. */
const isAstray = (lot: Fields) =>
  !FOLLOWED.includes(lot.line('current_position_state').toLowerCase()) &&
  serviceNow() - (lot.number('opened_at_ms') ?? Infinity) > COPIED_AFTER

/** The latest lots are enough: what is open was opened last. */
async function fetchBooked(id: string, counts: (lot: Fields) => boolean): Promise<HeldPosition[]> {
  return readList(await bitgetApi.getInstanceLots(id, { page: 1, page_size: 100 }))
    .map((row) => fieldsOf(row))
    .filter((lot) => isOpenLot(lot) && counts(lot))
    .map((field) => ({
      pair: pairText(field.line('symbol')),
      side: readSide(field.line('pos_side')),
      size: field.number('remaining_quantity', 'qty'),
      entryPrice: field.number('open_price'),
    }))
}

/** Without those that were found on the accounts where the instance traded before. */
const notAmong = (found: readonly HeldPosition[], booked: readonly HeldPosition[]) =>
  booked.filter((lot) => sizeLike(lot, booked) > sizeLike(lot, found) * 1.001)

/** The total size in the same coin and direction. */
const sizeLike = ({ pair, side }: HeldPosition, held: readonly HeldPosition[]) =>
  held
    .filter((it) => it.pair === pair && it.side === side)
    .reduce((sum, { size }) => sum + (size ?? Infinity), 0)
