import { compactBody } from '@/api/reply'
import type { Figure } from '@/ui/FigureGrid.vue'
import { differingSettings } from './differingSettings'
import { exitsLeftOut } from './exits'
import { normalizeStrategyForm, readStrategy, type StrategyForm } from './form'
import { isOrderSized, NO_AMOUNT, orderSizeBody, toOrderPercent } from './orderSize'
import {
  buildMartingaleSummary,
  buildRangeGridSummary,
  buildStartSettingRows,
  orderAmountRow,
} from './shownSettings'

/**
 * The settings of a strategy, as users see them before a start, that differ from those of `other`: a record that the
 * user has seen, or what he has sent. What that one leaves out doesn't count, because the rows of lists don't have it
 * all.
 */
export function differingFigures(row: object, other: object): Figure[] {
  const others = settingFigures(row, other)
  return settingFigures(row).filter(
    ({ label, value }) => !others.some((figure) => figure.label === label && figure.value === value),
  )
}

/** The names of these settings. */
export const differingLabels = (row: object, other: object): string[] => [
  ...new Set(differingFigures(row, other).map(({ label }) => (SIZE_LABELS.has(label) ? SIZE : label))),
]

/** The amount has a name for each way to enter it, which says little without the amount beside it. */
const SIZE = 'strategy_order_quantity_label'
const SIZE_LABELS = new Set([
  'strategy_trade_cost_label',
  'strategy_trade_quantity_label',
  'strategy_order_input_mode_label',
])

/** With the settings of `other`, as far as it has any. */
function settingFigures(row: object, other: object = {}): Figure[] {
  const mixed = { ...row, ...compactBody(other) }
  const cycle = [...buildMartingaleSummary(mixed), ...buildRangeGridSummary(mixed)]
  if (cycle.length) return cycle
  const strategy = readStrategy(row)
  const own = strategy.form
  const form = { ...own, ...settingsIn(other, strategy) }
  // A share of the balance comes to another amount each time.
  const { order } = differingSettings(own, form).includes('order') ? form : own
  return [
    ...(order ? [orderAmountRow({ symbol: form.symbol ?? '', order })] : []),
    ...buildStartSettingRows({ ...form, order }, readStrategy(mixed).tpSlMode),
  ]
}

/** A number alone says neither its unit nor whether it applies: in that case, both are as in the strategy. */
function settingsIn(other: object, { form: own, tpSlMode }: StrategyForm): StrategyForm['form'] {
  const order = own.order ?? NO_AMOUNT
  const { order_input_mode, order_quantity_unit } = orderSizeBody(order, undefined)
  const order_quantity_percent = toOrderPercent(order.percent)
  const units = { order_input_mode, order_quantity_unit, order_quantity_percent, tp_sl_mode: tpSlMode }
  const given = normalizeStrategyForm({ ...units, ...compactBody(other) })
  const { order: givenOrder = NO_AMOUNT, ...form } = given.form
  return {
    // An exit without a percentage is none.
    ...('take_profit_pct' in other && { takeProfit: '0' }),
    ...('stop_loss_pct' in other && { stopLoss: '0' }),
    ...form,
    ...exitsLeftOut(given.tpSlMode),
    ...(isOrderSized(givenOrder) && { order: givenOrder }),
  }
}
