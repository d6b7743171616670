import { fieldsOf, type Fields } from '@/api/fields'
import { normalizeMarketPair } from '@/market/pair'
import type { PricedPosition } from '@/market/positionNow'
import { steadyNow } from '@/platform/steadyClock'
import { readSide } from '@/strategy/trades/side'

export interface OpenPosition extends PricedPosition {
  pair: string
  openedAt: number | null
}

export const ENTRY_PRICES = ['entry_price', 'open_price', 'open_avg_price', 'avg_open_price']

/** The service writes 0 for a price that it doesn't know. */
export const readPrice = (field: Fields, names: readonly string[]) =>
  names.map((name) => field.number(name)).find((price) => price !== null && price > 0) ?? null

export function readPosition(row: unknown, symbol: string): OpenPosition {
  const field = fieldsOf(row, 'shanghai')
  const size = field.number('size')
  return {
    pair: normalizeMarketPair(field.line('symbol') || symbol),
    side: readSide(field.line('side')),
    size: size && Math.abs(size),
    leverage: field.number('leverage'),
    entryPrice: readPrice(field, ENTRY_PRICES),
    markPrice: readPrice(field, ['mark_price', 'current_price', 'last_price']),
    pnl: field.number('unrealized_pnl', 'pnl', 'gross_pnl'),
    roe: field.number('roe_pct', 'return_pct'),
    openedAt: field.time('opened_at', 'entry_time', 'created_at') || null,
    readAt: steadyNow(),
  }
}
