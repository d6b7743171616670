import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { readList } from '@/api/reply'
import { pairText } from '@/market/pair'
import { serviceNow } from '@/platform/serviceTime'
import type { HeldPosition } from '@/strategy/own/openPositions'
import { isAlike, sizeOf, type WaitingExit } from '@/strategy/performance/waitingExits'
import { readSide } from '@/strategy/trades/side'
import { readHeldPosition } from '../records/attributedPositions'
import { isOpenLot } from '../records/tradeCards'

/** A part of what an instance holds or held, from its opening to its close, as the service has booked it. */
export interface Lot extends HeldPosition {
  isOpen: boolean
  /** How it stands at the exchange; "" if the service doesn't say. */
  state: string
  openedAt: number | null
  pnl: unknown
  /** Prices; null without one. */
  stopLoss: number | null
  takeProfit: number | null
}

/** The latest lots are enough: what is open was opened last. */
export async function fetchLots(id: string, query: { live?: boolean }): Promise<Lot[]> {
  return readList(await bitgetApi.getInstanceLots(id, { page: 1, page_size: 100, ...query }))
    .map((row) => fieldsOf(row))
    .map((field) => ({
      isOpen: isOpenLot(field),
      pair: pairText(field.line('symbol')),
      side: readSide(field.line('pos_side')),
      size: field.number('remaining_quantity', 'qty'),
      entryPrice: field.number('open_price'),
      state: field.line('current_position_state').toLowerCase(),
      openedAt: field.number('opened_at_ms'),
      pnl: field.value('unrealized_pnl_usdt'),
      stopLoss: field.number('stop_loss_price') || null,
      takeProfit: field.number('take_profit_price') || null,
    }))
}

export const namesHolder = (row: object) => fieldsOf(row).list('contributors').length > 0

const CONFIRMED = 'confirmed'
/** The exchange no longer has it, though the books still do. */
const GONE = 'venue_flat_ledger_pending'

/**
 * If a position doesn't name its holders, the instance's lots in the same coin and direction say which part of it is
 * the instance's. Without any, it belongs to somebody else.
 */
export function claimWith(lots: readonly Lot[], instance_id: string) {
  let unclaimed = lots.filter(({ state }) => state !== GONE)
  return (row: Record<string, unknown>) => {
    if (namesHolder(row)) return [row]
    const position = readHeldPosition(row)
    const whole = Math.abs(position.size ?? Infinity) * 0.999
    const own: Lot[] = []
    for (const lot of unclaimed) if (isAlike(lot, position) && sizeOf(own) < whole) own.push(lot)
    unclaimed = unclaimed.filter((lot) => !own.includes(lot))
    if (own.length === 0) return []
    const shares = own.map(({ size, entryPrice, state, pnl }) => ({
      instance_id,
      remaining_quantity: size,
      avg_entry_price: entryPrice,
      strategy_pnl: state === CONFIRMED ? pnl : null,
    }))
    // The exchange knows the figures of a whole position best.
    const contributors = sizeOf(own) < whole ? [...shares, {}] : [{ instance_id }]
    return [{ ...row, pos_side: position.side ?? own[0]!.side ?? row.pos_side, contributors }]
  }
}

/** What the service says of an open lot if it can read its account. */
const FOLLOWED = [CONFIRMED, 'ownership_unconfirmed', GONE]
/** In ms. The service copies the exchange's positions later than it books a lot. */
const COPIED_AFTER = 180_000

/** What the service no longer follows at the exchange. Null if it says of none how it stands, and no account has it. */
export function findAstray(lots: readonly Lot[], found: readonly HeldPosition[]): HeldPosition[] | null {
  const lost = notAmong(
    found,
    lots.filter(
      ({ state, openedAt }) =>
        !FOLLOWED.includes(state) && serviceNow() - (openedAt ?? Infinity) > COPIED_AFTER,
    ),
  )
  const known = lost.filter(({ state }) => state)
  return known.length === 0 && lost.some((lot) => sizeLike(lot, found) === 0) ? null : known
}

/** Whether nothing is open by the books but what was found. */
export const isAllFound = (lots: readonly Lot[], found: readonly HeldPosition[]) =>
  notAmong(
    found,
    lots.filter(({ state }) => state !== GONE),
  ).length === 0

/** What waits at the exchange to close them. */
export const exitsOfLots = (lots: readonly Lot[]): WaitingExit[] =>
  lots
    .filter(({ isOpen, state }) => isOpen && state !== GONE)
    .flatMap(({ pair, side, size, ...prices }) =>
      (['stopLoss', 'takeProfit'] as const).flatMap((kind) => {
        const price = prices[kind]
        return price ? [{ pair, side, size, kind, price }] : []
      }),
    )

/** Without those that were found on the accounts where the instance traded before. */
export const notAmong = (found: readonly HeldPosition[], lots: readonly Lot[]) =>
  lots.filter((lot) => sizeLike(lot, lots) > sizeLike(lot, found) * 1.001)

/** The total size in the same coin and direction. */
const sizeLike = (position: HeldPosition, held: readonly HeldPosition[]) =>
  sizeOf(held.filter((it) => isAlike(it, position)))
