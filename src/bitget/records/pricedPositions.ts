import { fieldsOf } from '@/api/fields'
import { toExchangeSymbol } from '@/market/pair'
import { getQuote, refreshQuotes } from '@/market/quotes'
import { inTime } from '@/api/inTime'
import { readHeldPosition } from './attributedPositions'

type Row = Record<string, unknown>

/** In ms. A price that is younger needn't be asked for again. */
const QUOTE_AGE = 15_000
/** In ms. What is open matters more than what it has gained. */
const PATIENCE = 3000

/**
 * If the service leaves out a position's price, its gain may be an old one. Both are then taken from the market, as on
 * the page with all positions.
 */
export async function withPrices(rows: readonly Row[]): Promise<Row[]> {
  const isPriced = (row: Row) => Boolean(fieldsOf(row).number('mark_price'))
  const symbolOf = (row: Row) => toExchangeSymbol(row.symbol)
  const symbols = rows.filter((row) => !isPriced(row)).map(symbolOf)
  if (symbols.length) await inTime(refreshQuotes(symbols, QUOTE_AGE), PATIENCE).catch(() => {})
  return rows.map((row) => (isPriced(row) ? row : atPrice(row, getQuote(symbolOf(row)).lastPrice)))
}

function atPrice(row: Row, price: number): Row {
  const { side, size, entryPrice } = readHeldPosition(row)
  if (price <= 0 || !side) return row
  const gain = (coins: number | null, entry: number | null) =>
    coins && entry ? (price - entry) * coins * (side === 'short' ? -1 : 1) : null
  const contributors = fieldsOf(row)
    .list('contributors')
    .map((holder) => {
      const field = fieldsOf(holder)
      const strategy_pnl = gain(field.number('remaining_quantity'), field.number('avg_entry_price'))
      return { ...(holder as Row), strategy_pnl }
    })
  return { ...row, mark_price: price, unrealized_pnl_usdt: gain(size, entryPrice), contributors }
}
