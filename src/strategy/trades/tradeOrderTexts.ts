import { directionTag } from '@/account/records/codeTexts'
import { $tr } from '@/locale'
import { formatQuantity } from '@/ui/format'
import { formatDetailPrice } from './orderTexts'
import { sideText } from './side'
import type { StrategyTradeOrder } from './tradeOrders'

const ACTIONS: Record<string, string> = {
  OPEN: 'strategy_index_pages_text95',
  CLOSE: 'strategy_index_pages_text132',
}

/** "Close long", or what is known of it. */
export function tradeOrderAction({ action, side }: StrategyTradeOrder): ReturnType<typeof directionTag> {
  const word = ACTIONS[action]
  if (side && word) return directionTag(side, action === 'CLOSE')
  return {
    text: [side && sideText(side), $tr(word ?? action)].filter(Boolean).join(' · ') || '--',
    tone: undefined,
  }
}

const STATUSES: Record<string, string> = {
  pending: 'strategy_index_pages_text96',
  holding: 'yesterday_orders_pages_text5',
  success: 'strategy_detail_pages_text72',
  failed: 'strategy_detail_pages_text73',
  reconciled: 'strategy_index_pages_text_reconciled',
}

/** A status for which the app has no word shows as it is. */
export const formatOrderStatusText = (status: string) => $tr(STATUSES[status] ?? status)

/** The figures of an order. If it closed a position, they include the prices at both ends. */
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
