import { $tr } from '@/locale'
import { formatQuantity, formatSignedMoneyText } from '@/ui/format'
import { formatDetailPrice } from './orderTexts'
import { sideText } from './side'
import { formatStrategySymbol } from './strategySymbol'
import type { StrategyTradeOrder } from './tradeOrders'

const ACTIONS: Record<string, string> = {
  OPEN: 'strategy_index_pages_text95',
  CLOSE: 'strategy_index_pages_text132',
}

/** "Open · Long" */
export const tradeOrderAction = ({ action, side }: StrategyTradeOrder) =>
  [$tr(ACTIONS[action] ?? (action || '--')), ...(side ? [sideText(side)] : [])].join(' · ')

const STATUSES: Record<string, string> = {
  pending: 'strategy_index_pages_text96',
  success: 'strategy_detail_pages_text72',
  failed: 'strategy_detail_pages_text73',
  reconciled: 'strategy_index_pages_text_reconciled',
}

/** What the app has no word for is shown as the service says it. */
export const formatOrderStatusText = (status: string) => $tr(STATUSES[status] ?? status)

interface OrderFigure {
  label: string
  value: string
  tone?: 'up' | 'down'
}

/** What an order was about; an order that closes a position also says what that has brought. */
export function tradeOrderFigures(order: StrategyTradeOrder, symbol: string): OrderFigure[] {
  const { productCode, size, leverage, type, realizedPnl, openPrice, closePrice } = order
  const figures: OrderFigure[] = [
    { label: 'strategy_index_pages_text30', value: formatStrategySymbol(productCode, symbol) },
    { label: 'strategy_index_pages_text126', value: formatQuantity(size) },
    { label: 'strategy_index_pages_text125', value: leverage ? `${leverage}x` : '--' },
    {
      label: 'strategy_index_pages_text127',
      value: type === 'MARKET' ? $tr('strategy_index_pages_text128') : type || '--',
    },
  ]
  if (realizedPnl === null) return figures
  figures.push({
    label: 'strategy_index_pages_text31',
    value: `${formatSignedMoneyText(realizedPnl, 4)} USDT`,
    tone: realizedPnl > 0 ? 'up' : realizedPnl < 0 ? 'down' : undefined,
  })
  if (openPrice !== null && closePrice !== null) {
    const prices = [openPrice, closePrice].map(formatDetailPrice)
    figures.push({ label: 'strategy_index_pages_text131', value: prices.join(' → ') })
  }
  return figures
}
