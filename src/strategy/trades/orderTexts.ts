import { $tr } from '@/locale'
import { formatTime } from '@/platform/time'
import { formatNumber } from '@/ui/format'
import type { OrderBatch, StrategyOrder } from './orders'
import { MONTH_DAY_SECOND, MONTH_DAY_TIME, writtenTime } from './writtenTime'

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
  manual: { text: 'strategy_martingale_exit_manual' },
  exchange_position_synced: { text: 'strategy_martingale_exit_synced' },
}

/** Why a position was closed; a reason without a text shows as it is. */
export const exitText = (reason: string) => $tr(EXIT_REASONS[reason]?.text ?? reason)

/** How an order ended: by its status, or else by what closed it, or else in the service's own word. */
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

/** "67,120.00 → 67,810.50"; for an open order, only the entry price. */
export const orderPrices = (order: StrategyOrder) =>
  [order.entryPrice, ...(isOpen(order) ? [] : [order.exitPrice])].map(formatDetailPrice).join(' → ')

/** "05/01 08:05 → 09:30". If it ended on another day, that day is included. */
export function orderTimes(order: StrategyOrder, pattern = MONTH_DAY_TIME): string {
  const entry = shownTime(order.entryTime, pattern)
  if (isOpen(order)) return entry
  const exit = shownTime(order.exitTime, pattern)
  const [day, clock] = exit.split(' ')
  return `${entry} → ${clock && entry.startsWith(`${day} `) ? clock : exit}`
}

const shownTime = (text: string, pattern: string) => writtenTime(text, pattern) || text || '--'

/** "Add #2" */
export function batchName({ index }: OrderBatch): string {
  if (index === null) return $tr('strategy_martingale_batch_close')
  return index === 0
    ? $tr('strategy_martingale_batch_first')
    : `${$tr('strategy_martingale_batch_add')} #${index}`
}

/** By the same clock as the position that the order belongs to. */
export const batchTime = ({ filledAt }: OrderBatch) =>
  filledAt ? formatTime(filledAt, MONTH_DAY_SECOND, 'shanghai') : '--'

const BATCH_STATUSES: Record<string, string> = {
  PENDING: 'strategy_martingale_grid_pending',
  SUBMITTED: 'strategy_martingale_grid_pending',
  INTENT_CREATED: 'strategy_martingale_grid_pending',
  FILLED: 'strategy_martingale_grid_filled',
  CANCELLED: 'strategy_martingale_grid_cancelled',
}

/** "" if the service doesn't say. */
export function batchStatus({ index, status = '' }: OrderBatch): string {
  if (index === null) return $tr('strategy_martingale_exit_label')
  return $tr(BATCH_STATUSES[status.toUpperCase()] ?? status)
}

/** "3 batches · Take profit" */
export function cycleSummary({ batches, batchCount, exitReason }: StrategyOrder): string {
  const count = batchCount ?? batches.filter(({ index }) => index !== null).length
  const batchesText = $tr('strategy_martingale_cycle_batches', { count })
  return [batchesText, exitText(exitReason)].filter(Boolean).join(' · ')
}
