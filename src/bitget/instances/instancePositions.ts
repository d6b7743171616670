import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject } from '@/api/reply'
import { pairText } from '@/market/pair'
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
   * If the instance's account is no longer bound: what it had open there, by the service's books. Nobody can say
   * whether it still is. Null if the books can't be read.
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
  const accounts = [...own, ...all.filter((account) => account.isActive && !isOwn(account))]
  const [answers, booked] = await Promise.all([
    Promise.allSettled(
      accounts.map(async (account) => {
        const rows = await fetchRows(account, query)
        return isOwn(account) ? rows : rows.flatMap((row) => namedRow(row, account))
      }),
    ),
    own.length > 0 ? [] : fetchBooked(id).catch(() => null),
  ])
  const unread = accounts.filter((_, at) => answers[at]!.status === 'rejected')
  if (accounts.length > 0 && unread.length === accounts.length) throw new Error('no account can be read')
  const found = attributeBgPositions(
    answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : [])),
    id,
    symbol,
  )
  return { ...found, unread: unread.map(accountName), left: booked && notAmong(found.own, booked) }
}

async function fetchRows({ credentialId }: BitgetAccount, query: Query): Promise<unknown[]> {
  return listed(await bitgetApi.getPositions(credentialId, query))
}

/** On other accounts than its own, only positions that name the instance belong to it. */
const namedRow = (row: unknown, account: BitgetAccount) =>
  isPlainObject(row) && fieldsOf(row).list('contributors').length > 0
    ? { ...row, account_name: accountName(account) }
    : []

/** The latest lots are enough: what is open was opened last. */
async function fetchBooked(id: string): Promise<HeldPosition[]> {
  return listed(await bitgetApi.getInstanceLots(id, { page: 1, page_size: 100 }))
    .map((row) => fieldsOf(row))
    .filter(isOpenLot)
    .map((field) => ({
      pair: pairText(field.line('symbol')),
      side: readSide(field.line('pos_side')),
      size: field.number('remaining_quantity', 'qty'),
      entryPrice: field.number('open_price'),
    }))
}

function listed(reply: unknown): unknown[] {
  const rows = findList(reply)
  if (!rows) throw new Error('the reply has no list')
  return rows
}

/** Without those that were found on the accounts where the instance traded before. */
const notAmong = (found: readonly HeldPosition[], booked: readonly HeldPosition[]) =>
  booked.filter((lot) => sizeLike(lot, booked) > sizeLike(lot, found) * 1.001)

/** The total size in the same coin and direction. */
const sizeLike = ({ pair, side }: HeldPosition, held: readonly HeldPosition[]) =>
  held
    .filter((it) => it.pair === pair && it.side === side)
    .reduce((sum, { size }) => sum + (size ?? Infinity), 0)
