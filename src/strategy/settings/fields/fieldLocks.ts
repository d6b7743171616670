import { countsCoins } from '@/strategy/settings/coinAmount'
import type { OrderSize } from '@/strategy/settings/orderSize'

/** The service's names for a locked row of the form. */
const NAMES = {
  symbol: ['symbol', 'coin'],
  period: ['timeframe', 'period', 'interval'],
  openMode: ['position_mode', 'open_mode'],
  tradeMode: ['trade_mode'],
  orderMode: ['order_input_mode', 'order_quantity_unit'],
  order: ['order_quantity', 'order_quantity_value', 'position_size', 'initial_margin', 'entry_cost'],
  leverage: ['leverage'],
  takeProfit: ['take_profit_pct', 'take_profit'],
  stopLoss: ['stop_loss_pct', 'stop_loss'],
  maxOrders: ['max_positions', 'max_orders', 'max_orders_limit'],
  maxLossStreak: ['max_consecutive_losses', 'max_loss_streak'],
}

export type FieldLocks = Readonly<Record<keyof typeof NAMES, boolean>>

/** The rows that the strategy's author has locked. `order` is the author's order size. */
export function fieldLocks(lockedFields: readonly string[] = [], order?: OrderSize): FieldLocks {
  const locked = new Set(lockedFields.map(plainName))
  const locks = Object.fromEntries(
    Object.entries(NAMES).map(([row, names]) => [row, names.some((name) => locked.has(name))]),
  ) as Record<keyof typeof NAMES, boolean>
  // An amount only makes sense with its unit: 50 contracts aren't 50 coins.
  if (locks.order) locks.orderMode = true
  // It also needs its coin.
  if (locks.order && order && countsCoins(order)) locks.symbol = true
  return locks
}

/** The changed fields that are locked. For an order, only its unit may be locked. */
export function lockedOf<Form extends { order: OrderSize }>(
  locks: FieldLocks,
  changes: Partial<Form>,
  record: Form,
): (keyof Form)[] {
  const isLocked = (name: string) =>
    name === 'order'
      ? locks.order || (locks.orderMode && changes.order?.mode !== record.order.mode)
      : locks[name as keyof FieldLocks]
  return (Object.keys(changes) as (keyof Form & string)[]).filter(isLocked)
}

/** "takeProfit", "take-profit" and "Take Profit" are the same name. */
const plainName = (name: string) =>
  name
    .trim()
    .replace(/([a-z\d])([A-Z])/g, '$1_$2')
    .replace(/[-\s]+/g, '_')
    .toLowerCase()
