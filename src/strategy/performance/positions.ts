import { useWeexConnection } from '@/account/weexConnection'
import { fieldsOf, type Fields } from '@/api/fields'
import { normalizeMarketPair, toExchangeSymbol } from '@/market/pair'
import { gainAt, positionNow, type PricedPosition } from '@/market/positionNow'
import { getQuote, refreshQuotes } from '@/market/quotes'
import { steadyNow } from '@/platform/steadyClock'
import { expectOpenPnl, lastOpenPnl, sumPnl } from '@/strategy/record/openPnl'
import { readSide } from '@/strategy/trades/side'

export interface OpenPosition extends PricedPosition {
  pair: string
  openedAt: number | null
}

/** In ms. A price that is younger needn't be asked for again. */
const QUOTE_AGE = 15_000

export const ENTRY_PRICES = ['entry_price', 'open_price', 'open_avg_price', 'avg_open_price']

/** The service writes 0 for a price that it doesn't know. */
export const readPrice = (field: Fields, names: readonly string[]) =>
  names.map((name) => field.number(name)).find((price) => price !== null && price > 0) ?? null

export function readPosition(row: unknown, symbol: string): OpenPosition {
  const field = fieldsOf(row, 'shanghai')
  const size = field.number('size')
  const markPrice = readPrice(field, ['mark_price', 'current_price', 'last_price'])
  return {
    pair: normalizeMarketPair(field.line('symbol') || symbol),
    side: readSide(field.line('side')),
    size: size && Math.abs(size),
    leverage: field.number('leverage'),
    entryPrice: readPrice(field, ENTRY_PRICES),
    markPrice,
    pnl: gainAt(markPrice, field.number('unrealized_pnl', 'pnl', 'gross_pnl')),
    roe: gainAt(markPrice, field.number('roe_pct', 'return_pct')),
    openedAt: field.time('opened_at', 'entry_time', 'created_at') || null,
    readAt: steadyNow(),
  }
}

/** The position at the latest price that the app knows. */
export const atLastPrice = (position: OpenPosition) =>
  positionNow(position, getQuote(toExchangeSymbol(position.pair)))

/** What they stand at together, in USDT; null if that isn't known. */
export const pnlNow = (positions: readonly OpenPosition[]) => sumPnl(positions.map(atLastPrice))

/** Whatever was asked of another account doesn't count. */
const keyOf = (id: string) => `${id} ${useWeexConnection().changes}`

/** Call it before asking for a strategy's positions, and pass them to the returned function: see `lastPnl`. */
export function expectPositions(id: string): (positions: readonly OpenPosition[]) => void {
  const note = expectOpenPnl(keyOf(id))
  return (positions) => note(() => (positions.length ? pnlNow(positions) : null))
}

/** What a strategy's positions stand at by the last answer, if that is young enough; null if there are none. */
export const lastPnl = (id: string) => lastOpenPnl(keyOf(id))

/** The same for a screen without live prices. If the service has left one out, the market is asked. */
export async function priceOnce(positions: readonly OpenPosition[]): Promise<OpenPosition[]> {
  const unpriced = positions.filter(({ markPrice }) => markPrice === null)
  const symbols = unpriced.map(({ pair }) => toExchangeSymbol(pair))
  await refreshQuotes(symbols, QUOTE_AGE)
  return positions.map(atLastPrice)
}
