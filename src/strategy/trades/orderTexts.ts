import { $tr } from '@/locale'
import { formatTime } from '@/platform/time'
import { formatNumber } from '@/ui/format'
import type { OrderBatch, StrategyOrder } from './orders'
import { MONTH_DAY_TIME, writtenTime } from './writtenTime'

const isOpen = (order: StrategyOrder) => order.status === 'open'

const HOLDING = 'strategy_detail_pages_text110'

interface Outcome {
  text: string
  tone?: 'up' | 'down'
}

const STATUSES: Record<string, Outcome> = {
  win: { text: 'strategy_detail_pages_text90', tone: 'up' },
  lose: { text: 'strategy_detail_pages_text91', tone: 'down' },
  flat: { text: 'strategy_detail_pages_text92' },
  open: { text: HOLDING },
}

const EXIT_REASONS: Record<string, Outcome> = {
  take_profit: { text: 'strategy.detail.takeProfit', tone: 'up' },
  stop_loss: { text: 'strategy.detail.stopLoss', tone: 'down' },
  signal: { text: 'strategy.detail.signalClose' },
  holding: { text: HOLDING },
}

/** How an order has ended: by its status, else by what closed it, else in the service's word. */
export function orderOutcome({ status, exitReason }: StrategyOrder): Outcome {
  const { text, tone } = STATUSES[status] ??
    EXIT_REASONS[exitReason] ?? { text: exitReason || status || '--' }
  return { text: $tr(text), tone }
}

/** Smaller prices show more decimals: 65,432.10, 12.3457, 0.000123. */
export function formatDetailPrice(price: number | null): string {
  const size = Math.abs(price ?? 0)
  return formatNumber(price, size >= 100 ? 2 : size >= 1 ? 4 : size >= 0.0001 ? 6 : 8)
}

/** "67,120.00 → 67,810.50"; while it is open, only where it began. */
export const orderPrices = (order: StrategyOrder) =>
  [order.entryPrice, ...(isOpen(order) ? [] : [order.exitPrice])].map(formatDetailPrice).join(' → ')

/** "05/01 08:05 → 09:30"; the second day is named where it is another one. */
export function orderTimes(order: StrategyOrder): string {
  const entry = shownTime(order.entryTime)
  if (isOpen(order)) return entry
  const exit = shownTime(order.exitTime)
  const [day, clock] = exit.split(' ')
  return `${entry} → ${clock && entry.startsWith(`${day} `) ? clock : exit}`
}

const shownTime = (text: string) => writtenTime(text, MONTH_DAY_TIME) || text || '--'

/** "Add #2" */
export const batchName = ({ index }: OrderBatch) =>
  index === 0 ? $tr('strategy_martingale_batch_first') : `${$tr('strategy_martingale_batch_add')} #${index}`

export const batchTime = ({ filledAt }: OrderBatch) =>
  filledAt ? formatTime(filledAt, '{m}-{d} {h}:{i}:{s}') : '--'
