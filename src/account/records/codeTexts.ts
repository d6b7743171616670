/*
 * Turns the codes in order and position records into text for the screen, and directions into
 * colours as well. Most labels come from labelsOf, which binds a table of text keys to a lookup
 * function. An order's direction takes a longer path: the exchange's own words come first, then
 * the full direction, and only the known half where the rest would be an assumption.
 */
import { $tr } from '@/locale'
import { formatPrice } from './figures'
import type { Order } from './orders'
import type { PositionSide } from './positions'

/** Names for the exchange's codes. An unknown code shows as it came. */
type Texts = Readonly<Record<string, string>>
/**
 * The lookup is exact, so codes must arrive in upper case, as readOrder delivers them. An empty
 * code gives "--".
 */
const labelsOf = (texts: Texts) => (code: string) => (code ? $tr(texts[code] ?? code) : '--')

export const sideLabel = (side: PositionSide) =>
  $tr(side === 'long' ? 'mine_positions_pages_text1' : 'mine_positions_pages_text2')

/**
 * Several spellings of one mode share a text, so a new spelling needs its own entry here.
 */
export const marginModeLabel = labelsOf({
  SHARED: 'mine_positions_pages_text15',
  CROSSED: 'mine_positions_pages_text15',
  CROSS: 'mine_positions_pages_text15',
  ISOLATED: 'mine_positions_pages_text16',
  FIXED: 'mine_positions_pages_text16',
})

export const positionModeLabel = labelsOf({
  MERGED: 'mine_positions_pages_text79',
  UNIFIED: 'mine_positions_pages_text79',
  COMBINED: 'mine_positions_pages_text79',
  SEPARATED: 'mine_positions_pages_text80',
})

const STATUSES: Texts = {
  FILLED: 'mine_positions_pages_text64',
  CANCELED: 'mine_positions_pages_text65',
  CANCELLED: 'mine_positions_pages_text65',
  PARTIALLY_FILLED: 'mine_positions_pages_text66',
  PARTIAL_FILLED: 'mine_positions_pages_text66',
  PARTIALLY_CANCELED: 'mine_order_detail_pages_text28',
  NEW: 'mine_positions_pages_text67',
  PENDING: 'mine_positions_pages_text68',
  LIVE: 'mine_positions_pages_text68',
  FAILED: 'mine_index_pages_bitgetStatusFailed',
  REJECTED: 'mine_positions_pages_text69',
  UNTRIGGERED: 'mine_positions_pages_text70',
}
export const orderStatusLabel = labelsOf(STATUSES)
/**
 * The spread has to come first: the later CANCELED replaces the one from STATUSES, and the other
 * statuses keep their texts.
 */
export const orderDetailStatusLabel = labelsOf({ ...STATUSES, CANCELED: 'mine_order_detail_pages_text26' })

export const orderTypeLabel = labelsOf({
  LIMIT: 'mine_positions_pages_text52',
  MARKET: 'mine_positions_pages_text48',
  STOP: 'mine_positions_pages_text55',
  STOP_MARKET: 'mine_positions_pages_text55',
  STOP_LIMIT: 'mine_positions_stop_limit',
  TAKE_PROFIT: 'mine_positions_pages_text57',
  TAKE_PROFIT_MARKET: 'mine_positions_pages_text57',
})

/** 0 means a market order, at the best price available. */
export const orderPriceText = (price: number | null) =>
  price === 0 ? $tr('mine_positions_pages_text51') : formatPrice(price)

export const timeInForceLabel = labelsOf({
  GOOD_TIL_CANCEL: 'GTC',
  IMMEDIATE_OR_CANCEL: 'IOC',
  FILL_OR_KILL: 'FOK',
  POST_ONLY: 'Post Only',
})

const CANCEL_REASONS: Texts = {
  USER_CANCELED: 'mine_order_detail_pages_text29',
  LIQUIDATE_CANCELED: 'mine_order_detail_pages_text30',
  RISK_CANCELED: 'mine_order_detail_pages_text31',
  EXPIRED: 'mine_order_detail_pages_text32',
  MATCH_CANCELED: 'mine_order_detail_pages_text33',
}
/**
 * Unlike the labels made by labelsOf, an unknown or empty reason gets a general text here, not the
 * code or "--".
 */
export const cancelReasonLabel = (code: string) =>
  $tr(CANCEL_REASONS[code] ?? 'mine_order_detail_pages_text34')

const directionLabel = labelsOf({
  OPEN_LONG: 'mine_positions_pages_text58',
  CLOSE_LONG: 'mine_positions_pages_text59',
  OPEN_SHORT: 'mine_positions_pages_text60',
  CLOSE_SHORT: 'mine_positions_pages_text61',
})

/** What an order does, as precisely as its record says: "Open long", or just "Long" or "Buy". */
export function formatOrderDirection({ directionText, direction, side, positionSide }: Order): string {
  if (directionText) return directionText
  // True if exactly one of the two sides is known. With neither, the direction is looked up as it
  // is, and an empty one shows as "--".
  const isHalfKnown = (side === null) !== (positionSide === null)
  // With only BUY known, readOrder fills in OPEN_LONG, although the order might close a short
  // position, so the label falls back to "Buy". A direction that starts with CLOSE is kept in
  // full, such as CLOSE_LONG for a STOP order that names just its long position.
  if (!isHalfKnown || direction.startsWith('CLOSE')) return directionLabel(direction)
  if (positionSide) return sideLabel(positionSide)
  // Only one side is known and it isn't the position's, so anything but BUY is SELL here.
  return $tr(side === 'BUY' ? 'mine_positions_pages_text62' : 'mine_positions_pages_text63')
}

/** "Close long", in its colour. */
export function directionTag(side: PositionSide, closes: boolean) {
  // A short position that closes gives CLOSE_SHORT, which must match the keys of directionLabel
  // and the codes in orderDirectionTone; its tone is "up".
  const direction = `${closes ? 'CLOSE' : 'OPEN'}_${side.toUpperCase()}`
  return { text: directionLabel(direction), tone: orderDirectionTone(direction) }
}

/** The colour of the price direction from which it gains. Closing a short position is a purchase. */
export function orderDirectionTone(direction: string): 'up' | 'down' | undefined {
  // An empty or unknown direction gets no tone at all.
  if (direction === 'OPEN_LONG' || direction === 'CLOSE_SHORT') return 'up'
  return direction === 'OPEN_SHORT' || direction === 'CLOSE_LONG' ? 'down' : undefined
}
