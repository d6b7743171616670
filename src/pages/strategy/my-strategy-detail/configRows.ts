import { $tr } from '@/locale'
import type { StrategyConfigForm } from '@/strategy/settings/form'
import { NO_YES } from '@/strategy/settings/options'
import { formatOrderPercent, hasOrderPercent } from '@/strategy/settings/orderSize'
import { moneyInPlay, playLimit, sumLabel } from '@/strategy/settings/orderSum'
import { buildStartSettingRows } from '@/strategy/settings/shownSettings'
import type { Figure } from '@/ui/FigureGrid.vue'

/** The strategy's overview has them. */
const ELSEWHERE = [
  'strategy_index_pages_text123',
  'strategy_index_pages_text124',
  'strategy_index_pages_text125',
]

/**
 * The strategy's current settings, as far as its record has them: all those that its start has shown, and more. `price`
 * is that of its coin.
 */
export function buildConfigRows(
  form: Partial<StrategyConfigForm>,
  tpSlMode?: string,
  price: number | null = null,
): Figure[] {
  const { symbol = '', leverage = '', order, reverseOpen } = form
  const share =
    order?.mode === 'percent' && hasOrderPercent(order.percent) && formatOrderPercent(order.percent)
  // It trades the amount that a share came to when it was set.
  const amount = order && { ...form, symbol, leverage, order: { ...order, percent: '' } }
  const sizes = [
    { label: sumLabel(playLimit(form)), value: amount && moneyInPlay(amount, price) },
    { label: 'strategy_order_percent_label', value: share },
  ]
  const reverse = {
    label: 'strategy_backtest_pages_text28',
    value: $tr(NO_YES.find(({ value }) => value === reverseOpen)?.label ?? ''),
  }
  const known = [...ELSEWHERE, reverse.label]
  const started = buildStartSettingRows(form, tpSlMode).filter(({ label }) => !known.includes(label))
  return [...sizes, ...started, reverse].flatMap(({ value, ...row }) =>
    value && value !== '--' ? { ...row, value } : [],
  )
}
