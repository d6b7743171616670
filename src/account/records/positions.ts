import { fieldsOf, type Fields } from '@/api/fields'
import { readContract, type Contract } from './contracts'

export type PositionSide = 'long' | 'short'

export interface Position {
  contract: Contract
  /** The strategy that holds it; "" for one that the user has opened himself. */
  strategy: string
  side: PositionSide | null
  /** The account has one position for both sides: this has none of its own. */
  isOneWay?: boolean
  leverage: number | null
}

export interface OpenPosition extends Position {
  strategyId: string
  /** In coins, without a sign. */
  size: number | null
  closeableSize: number | null
  entryPrice: number | null
  markPrice: number | null
  liquidationPrice: number | null
  breakEvenPrice: number | null
  /** What isn't realized yet, in USDT. */
  pnl: number | null
  /** Of the margin, in percent. */
  roe: number | null
  /** In USDT. */
  margin: number | null
  marginRatio: number | null
  /** What it is worth in sums, in USDT. */
  value: number
  /** Codes of the exchange, in upper case. */
  marginMode: string
  positionMode: string
  /** When the service said so, in milliseconds. */
  readAt: number
}

/** A position of the history. It may be closed only in part. */
export interface ClosedPosition extends Position {
  entryPrice: number | null
  exitPrice: number | null
  /** In coins. */
  openedSize: number | null
  closedSize: number | null
  /** In USDT: before fees, what they were, what was paid or got for holding it, and what is left. */
  realized: number | null
  fee: number | null
  funding: number | null
  net: number | null
  /** Of the margin, in percent. */
  rate: number | null
  openedAt: number | null
  /** When something of it was closed last. */
  closedAt: number | null
  isFullyClosed: boolean
}

const readPosition = (field: Fields): Position => ({
  contract: readContract(field),
  strategy: field.line('strategy_name'),
  side: readPositionSide(field.line('side')),
  leverage: field.number('leverage'),
})

export function readPositionSide(code: string): PositionSide | null {
  const side = code.toLowerCase()
  return side === 'long' || side === 'short' ? side : null
}

/** Null where a part is unknown, or nothing to divide by. */
const share = (amount: number | null, of: number | null) => (amount !== null && of ? amount / of : null)
const size = (value: number | null) => value && Math.abs(value)

/** 0 stands for a price that the exchange doesn't know. */
const readPrice = (field: Fields, ...names: string[]) => field.number(...names) || null

export function readOpenPosition(row: unknown): OpenPosition {
  const field = fieldsOf(row)
  const position = readPosition(field)
  const price = (...names: string[]) => readPrice(field, ...names)
  const coins = size(field.number('size'))
  const openValue = size(field.number('open_value'))
  const markPrice = price('mark_price')
  const margin =
    field.number('position_margin', 'margin', 'isolated_margin') ?? share(openValue, position.leverage)
  const gain = field.number('unrealized_pnl')
  // Without a price, a gain of 0 is none that anybody has reckoned.
  const pnl = markPrice === null ? gain || null : gain
  return {
    ...position,
    strategyId: field.id('strategy_id'),
    size: coins,
    closeableSize: field.number('close_available_size'),
    entryPrice: price('open_avg_price', 'open_price') ?? share(openValue, coins),
    markPrice,
    liquidationPrice: price('liquidation_price'),
    breakEvenPrice: price('break_even_price'),
    pnl,
    roe:
      field.number('return_rate', 'profit_rate') ??
      returnOn(pnl, margin) ??
      field.number('unrealized_pnl_percent'),
    margin,
    marginRatio: field.number('margin_ratio', 'margin_rate', 'maint_margin_rate'),
    value: field.number('open_value', 'position_value', 'margin', 'position_margin') ?? 0,
    marginMode: field.line('margin_mode').toUpperCase(),
    positionMode: field.line('separated_mode').toUpperCase(),
    readAt: Date.now(),
  }
}

/** In percent. */
export function returnOn(pnl: number | null, margin: number | null): number | null {
  const part = share(pnl, margin)
  return part === null ? null : part * 100
}

const REALIZED = ['realize_pnl', 'realized_pnl', 'cum_realize_pnl']
const RATES = [
  'profit_rate',
  'return_rate',
  'roi_rate',
  'pnl_rate',
  'realize_pnl_rate',
  'realized_pnl_rate',
  'realize_pnl_percent',
  'realized_pnl_percent',
  'profit_percent',
  'profit_pct',
]
const LAST_CLOSE = ['close_time', 'closed_time', 'finish_time', 'updated_time']

/** What sizes may differ by and still be the same. */
const DUST = 1e-12

export function readClosedPosition(row: unknown): ClosedPosition {
  const field = fieldsOf(row)
  const position = readPosition(field)
  const [openedValue, openedSize] = [field.number('cum_open_value'), field.number('cum_open_size')]
  const [closedValue, closedSize] = [field.number('cum_close_value'), field.number('cum_close_size')]
  const closedPart = openedSize && closedSize !== null ? closedSize / openedSize : 1
  /** What was paid for the part that is closed. */
  const cost = openedValue === null ? null : openedValue * closedPart

  const gain = cost === null || closedValue === null ? null : closedValue - cost
  const realized = field.number(...REALIZED) ?? (position.side === 'short' && gain ? -gain : gain)
  const openFee = readFee(field, 'cum_open_fee')
  const closeFee = readFee(field, 'cum_close_fee')
  const funding = readFee(field, 'cum_funding_fee')
  const fee = openFee === null || closeFee === null ? null : openFee + closeFee
  return {
    ...position,
    entryPrice:
      readPrice(field, 'open_price', 'avg_open_price', 'open_avg_price') ?? share(openedValue, openedSize),
    exitPrice: readPrice(field, 'close_price', 'avg_close_price') ?? share(closedValue, closedSize),
    openedSize,
    closedSize,
    realized,
    fee,
    funding,
    net: realized === null || fee === null || funding === null ? null : realized - fee + funding,
    rate: field.number(...RATES) ?? returnOn(realized, share(cost, position.leverage)),
    openedAt: field.time('open_time', 'created_time') || null,
    closedAt: field.time(...LAST_CLOSE) || null,
    isFullyClosed:
      openedSize && closedSize !== null
        ? closedSize >= openedSize - DUST
        : Math.abs(field.number('size') ?? 0) <= DUST,
  }
}

/** The exchange leaves out a fee that there wasn't. */
const readFee = (field: Fields, name: string) => (field.value(name) === undefined ? 0 : field.number(name))
