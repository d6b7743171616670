import { $tr } from '@/locale'
import { formatQuantity } from '@/ui/format'
import { formatDetailPrice } from './orderTexts'
import type { StrategyTradeOrder } from './tradeOrders'

const ACTIONS: Record<string, string> = {
  OPEN: 'strategy_index_pages_text95',
  CLOSE: 'strategy_index_pages_text132',
}

/** Whether it opens a position or closes one; any other word stays as the service says it. */
export const tradeOrderAction = ({ action }: StrategyTradeOrder) => $tr(ACTIONS[action] ?? (action || '--'))

const STATUSES: Record<string, string> = {
  pending: 'strategy_index_pages_text96',
  success: 'strategy_detail_pages_text72',
  failed: 'strategy_detail_pages_text73',
  reconciled: 'strategy_index_pages_text_reconciled',
}

/** What the app has no word for is shown as the service says it. */
export const formatOrderStatusText = (status: string) => $tr(STATUSES[status] ?? status)

/** What an order was about; one that has closed a position also says from what price to which. */
export function tradeOrderFigures(order: StrategyTradeOrder) {
  const { size, leverage, type, realizedPnl, openPrice, closePrice } = order
  const figures = [
    { label: 'strategy_index_pages_text126', value: formatQuantity(size) },
    { label: 'strategy_index_pages_text125', value: leverage ? `${leverage}x` : '--' },
    {
      label: 'strategy_index_pages_text127',
      value: type === 'MARKET' ? $tr('strategy_index_pages_text128') : type || '--',
    },
  ]
  if (realizedPnl !== null && openPrice !== null && closePrice !== null) {
    const prices = [openPrice, closePrice].map(formatDetailPrice)
    figures.push({ label: 'strategy_index_pages_text131', value: prices.join(' → ') })
  }
  return figures
}
