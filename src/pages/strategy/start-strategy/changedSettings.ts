import { $tr } from '@/locale'
import { differingSettings } from '@/strategy/settings/differingSettings'
import type { StrategyConfigForm } from '@/strategy/settings/form'
import { orderText } from '@/strategy/settings/orderSum'
import { buildStartSettingRows } from '@/strategy/settings/shownSettings'
import { onlyKnown } from '@/ui/format'

/** The amount has its unit. */
const ORDER_UNIT = 'strategy_order_input_mode_label'

/** What a start has in place of the strategy's own settings, each as a text: "Leverage 50x", "300 USDT per order". */
export function changedSettings(own: StrategyConfigForm, form: StrategyConfigForm): string[] {
  const before = new Map(buildStartSettingRows(own).map(({ label, value }) => [label, value]))
  const changed = onlyKnown(buildStartSettingRows(form)).filter(
    ({ label, value }) => label !== ORDER_UNIT && value !== before.get(label),
  )
  const amount = differingSettings(own, form).includes('order') ? orderText(form) : '--'
  return [
    ...changed.map(({ label, value }) => `${$tr(label)} ${value}`),
    ...(amount === '--' ? [] : [$tr('strategy_amount_per_order', { amount })]),
  ]
}
