import { fieldsOf, type Fields } from '@/api/fields'
import { gainAt } from '@/market/positionNow'
import { steadyNow } from '@/platform/steadyClock'
import { readContract, type Contract } from './contracts'
import { tradeResult, type TradeResult } from './tradeResult'

export type PositionSide = 'long' | 'short'

export interface Position {
  contract: Contract
  /** The strategy that holds it; "" if the user opened it. */
  strategy: string
  side: PositionSide | null
  /** The account has one position for both sides, so this one has no side. */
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
  /** The unrealized gain, in USDT. */
  pnl: number | null
  /** In percent of the margin. */
  roe: number | null
  /** In USDT. */
  margin: number | null
  marginRatio: number | null
  /** Its worth for sums, in USDT. */
  value: number
  /** Codes of the exchange, in upper case. */
  marginMode: string
  positionMode: string
  /** When the service reported it, in ms. */
  readAt: number
}

/** A past position. Part of it may still be open. */
export interface ClosedPosition extends Position, TradeResult {
  id: string
  entryPrice: number | null
  exitPrice: number | null
  /** In coins. */
  openedSize: number | null
  closedSize: number | null
  /** In USDT: the gain before fees, the fees and the funding. */
  realized: number | null
  fee: number | null
  funding: number | null
  /** The result in percent of the margin. */
  rate: number | null
  openedAt: number | null
  /** When a part of it was last closed. */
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

/** Null if one part is unknown, or if it would divide by zero. */
const share = (amount: number | null, of: number | null) => (amount !== null && of ? amount / of : null)
const size = (value: number | null) => value && Math.abs(value)

/** The exchange writes 0 for a price that it doesn't know. */
const readPrice = (field: Fields, ...names: string[]) => field.number(...names) || null

export function readOpenPosition(row: unknown): OpenPosition {
  const field = fieldsOf(row)
  const position = readPosition(field)
  const price = (...names: string[]) => readPrice(field, ...names)
  const coins = size(field.number('size'))
  const openValue = size(field.number('open_value'))
  const entryPrice = price('open_avg_price', 'open_price') ?? share(openValue, coins)
  const markPrice = price('mark_price')
  const margin =
    field.number('position_margin', 'margin', 'isolated_margin') ??
    share(openValue ?? (entryPrice && coins && entryPrice * coins), position.leverage)
  const gain = (...names: string[]) => gainAt(markPrice, field.number(...names))
  const pnl = gain('unrealized_pnl')
  return {
    ...position,
    strategyId: field.id('strategy_id'),
    size: coins,
    closeableSize: field.number('close_available_size'),
    entryPrice,
    markPrice,
    liquidationPrice: price('liquidation_price'),
    breakEvenPrice: price('break_even_price'),
    pnl,
    roe: gain('return_rate', 'profit_rate') ?? returnOn(pnl, margin) ?? gain('unrealized_pnl_percent'),
    margin,
    marginRatio: field.number('margin_ratio', 'margin_rate', 'maint_margin_rate'),
    value: field.number('open_value', 'position_value', 'margin', 'position_margin') ?? 0,
    marginMode: field.line('margin_mode').toUpperCase(),
    positionMode: field.line('separated_mode').toUpperCase(),
    readAt: steadyNow(),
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

/** Sizes that differ by less than this are the same. */
const DUST = 1e-12

export function readClosedPosition(row: unknown): ClosedPosition {
  const field = fieldsOf(row)
  const position = readPosition(field)
  const [openedValue, openedSize] = [field.number('cum_open_value'), field.number('cum_open_size')]
  const [closedValue, closedSize] = [field.number('cum_close_value'), field.number('cum_close_size')]
  const closedPart = openedSize && closedSize !== null ? closedSize / openedSize : 1
  /** The cost of the part that is closed. */
  const cost = openedValue === null ? null : openedValue * closedPart

  const gain = cost === null || closedValue === null ? null : closedValue - cost
  const realized = field.number(...REALIZED) ?? (position.side === 'short' && gain ? -gain : gain)
  const openFee = readFee(field, 'cum_open_fee')
  const closeFee = readFee(field, 'cum_close_fee')
  const funding = readFee(field, 'cum_funding_fee')
  const fee = openFee === null || closeFee === null ? null : openFee + closeFee
  const net = realized === null || fee === null || funding === null ? null : realized - fee + funding
  const result = tradeResult(net, realized)
  // The exchange's own rate is before fees, but it can tell the margin.
  const sentRate = field.number(...RATES)
  const margin = share(cost, position.leverage) ?? share(realized, sentRate && sentRate / 100)
  const openedAt = field.time('open_time', 'created_time') || null
  return {
    ...position,
    id:
      field.id('id', 'position_id') ||
      [position.contract.id, position.side, position.strategy, openedAt, openedSize].join(),
    ...result,
    entryPrice:
      readPrice(field, 'open_price', 'avg_open_price', 'open_avg_price') ?? share(openedValue, openedSize),
    exitPrice: readPrice(field, 'close_price', 'avg_close_price') ?? share(closedValue, closedSize),
    openedSize,
    closedSize,
    realized,
    fee,
    funding,
    rate: returnOn(result.pnl, margin),
    openedAt,
    closedAt: field.time(...LAST_CLOSE) || null,
    isFullyClosed:
      openedSize && closedSize !== null
        ? closedSize >= openedSize - DUST
        : Math.abs(field.number('size') ?? 0) <= DUST,
  }
}

/** The exchange leaves out fees that didn't occur. */
const readFee = (field: Fields, name: string) => (field.value(name) === undefined ? 0 : field.number(name))
