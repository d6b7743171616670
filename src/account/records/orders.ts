import { fieldsOf, type Fields } from '@/api/fields'
import { readContract, type Contract } from './contracts'
import { readPositionSide, type PositionSide } from './positions'

/** An open or a past order. Codes are in upper case, and "" if there is none. */
export interface Order {
  id: string
  contract: Contract
  strategy: string
  /** "" if the exchange only has its name. */
  strategyId: string
  type: string
  side: 'BUY' | 'SELL' | null
  positionSide: PositionSide | null
  /** Its effect on a position: OPEN_LONG, CLOSE_LONG, OPEN_SHORT or CLOSE_SHORT. */
  direction: string
  /** The same in the exchange's own words, if it has any. */
  directionText: string
  leverage: number | null
  /** 0 for the best price available. */
  price: number | null
  triggerPrice: number | null
  /** In coins. */
  size: number | null
  filledSize: number | null
  fillPrice: number | null
  /** In USDT. */
  realized: number | null
  fee: number | null
  status: string
  timeInForce: string
  cancelReason: string
  /** Placed by a program, such as a strategy. */
  isByApi: boolean
  createdAt: number | null
  updatedAt: number | null
  /** The original record, which is passed on to the order's own page. */
  row: unknown
}

export function readOrder(row: unknown): Order {
  const field = fieldsOf(row)
  const code = (...names: string[]) => field.line(...names).toUpperCase()
  return {
    id: field.id('id', 'order_id'),
    contract: readContract(field),
    strategy: field.line('strategy_name'),
    strategyId: field.id('strategy_id'),
    type: code('type'),
    side: readOrderSide(field),
    positionSide: readPositionSide(field.line('position_side')),
    direction: resolveOrderDirection(field),
    directionText: field.line('legacy_order_direction_desc').replaceAll('仓', '').trim(),
    leverage: field.number('leverage'),
    price: field.number('price', 'order_price'),
    triggerPrice: field.number('trigger_price'),
    size: field.number('size', 'order_size'),
    filledSize: field.number('cum_fill_size', 'filled_size'),
    fillPrice: field.number('latest_fill_price', 'avg_fill_price') || null,
    realized: field.number('cum_realize_pnl'),
    fee: field.number('cum_fill_fee'),
    status: code('status'),
    timeInForce: code('time_in_force'),
    cancelReason: code('cancel_reason'),
    isByApi: code('order_source') === 'API',
    createdAt: field.time('created_time') || null,
    updatedAt: field.time('updated_time') || null,
    row,
  }
}

function readOrderSide(field: Fields): Order['side'] {
  const side = field.line('order_side', 'side').toUpperCase()
  return side === 'BUY' || side === 'SELL' ? side : null
}

/** These orders wait for a price. If they name no side, they close a position. */
const TRIGGER_ORDER_TYPES = ['STOP', 'STOP_LIMIT', 'STOP_MARKET', 'TAKE_PROFIT', 'TAKE_PROFIT_MARKET']

function resolveOrderDirection(field: Fields): string {
  const named = field.line('legacy_order_direction').toUpperCase()
  if (named) return named
  const side = readOrderSide(field)
  const position = readPositionSide(field.line('position_side'))
  if (!position) return side ? (side === 'BUY' ? 'OPEN_LONG' : 'OPEN_SHORT') : ''
  const opens = side
    ? (side === 'BUY') === (position === 'long')
    : !TRIGGER_ORDER_TYPES.includes(field.line('type').toUpperCase())
  return `${opens ? 'OPEN' : 'CLOSE'}_${position.toUpperCase()}`
}

export const isFilled = ({ filledSize }: Order) => filledSize !== null && filledSize > 0
export const isCanceled = ({ status }: Order) => ['CANCELED', 'PARTIALLY_CANCELED'].includes(status)

/** In USDT; null for an order that opens a position, which realizes nothing. */
export const realizedBy = (order: Order) =>
  isFilled(order) && (order.realized || !order.direction.startsWith('OPEN')) ? order.realized : null

/** In USDT; null if nothing was filled or the exchange doesn't say. */
export const feeOf = (order: Order) => (isFilled(order) && order.fee ? order.fee : null)

/** One of the trades that filled an order. */
export interface Fill {
  id: string
  orderId: string
  time: number | null
  price: number | null
  /** In coins. */
  size: number | null
  /** In USDT. */
  realized: number | null
  fee: number | null
  role: string
}

export function readFill(row: unknown): Fill {
  const field = fieldsOf(row)
  const [value, size] = [field.number('fill_value'), field.number('fill_size')]
  return {
    id: field.id('id', 'fill_id'),
    orderId: field.id('order_id'),
    time: field.time('match_time') || null,
    price: value && size ? value / size : null,
    size,
    realized: field.number('realize_pnl'),
    fee: field.number('fill_fee'),
    role: field.line('direction'),
  }
}
