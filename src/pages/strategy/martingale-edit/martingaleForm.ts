import { fieldsOf, readNumber } from '@/api/fields'
import { holds } from '@/session/holds'
import { decimalText, sumDecimals } from '@/ui/decimal'
import { cycleCost, readCycle, type Cycle } from '@/strategy/settings/cycleSum'
import { isAfterLiquidation } from '@/strategy/settings/exits'
import { normalizeStrategyForm } from '@/strategy/settings/form'
import { leverageRule } from '@/strategy/settings/formRules'

/** Whether the entries of a cycle are shares of the account or amounts in USDT. */
export type Funding = 'account_percentage' | 'fixed_usdt'

/** One entry of a cycle: how far the price has moved against the position, and how much goes in. */
export interface Step {
  /** In percent; "" for the first entry, which a signal opens. */
  threshold: string
  cost: string
}

export interface MartingaleForm {
  name: string
  leverage: string
  funding: Funding
  /** Each kind of funding has its own steps: 15 USDT aren't 15 % of an account. The exits belong to the steps. */
  steps: Record<Funding, Step[]>
  takeProfit: Record<Funding, string>
  stopLoss: Record<Funding, string>
  maxTotalCost: string
}

export const FIELD_LABELS: Record<keyof MartingaleForm, string> = {
  name: 'strategy_martingale_edit_name',
  leverage: 'strategy_martingale_edit_leverage',
  funding: 'strategy_martingale_funding_mode',
  steps: 'strategy_martingale_batch_costs',
  takeProfit: 'strategy_martingale_tp_pct',
  stopLoss: 'strategy_martingale_sl_pct',
  maxTotalCost: 'strategy_martingale_max_total_cost',
}

export const FEWEST_STEPS = 2
export const MOST_STEPS = 7

const stepsOf = (costs: string[], thresholds: string[]): Step[] =>
  costs.map((cost, at) => ({ cost, threshold: at ? (thresholds[at - 1] ?? '') : '' }))

/** For entries that are shares of the account. */
const recommended = () => ({
  steps: stepsOf(['1', '0.6', '0.9', '1.2'], ['2', '5', '9']),
  takeProfit: '100',
  stopLoss: '5',
})

export function applyRecommendedMartingaleDefaults(form: MartingaleForm): void {
  const { steps, takeProfit, stopLoss } = recommended()
  form.funding = 'account_percentage'
  form.steps.account_percentage = steps
  form.takeProfit.account_percentage = takeProfit
  form.stopLoss.account_percentage = stopLoss
}

/** Whether the entries are shares of the account with all of the recommended settings. */
export const isRecommended = ({ funding, steps, takeProfit, stopLoss }: MartingaleForm) =>
  funding === 'account_percentage' &&
  holds(
    { steps: steps[funding], takeProfit: takeProfit[funding], stopLoss: stopLoss[funding] },
    recommended(),
  )

const texts = (values: readonly unknown[]) => values.map((value) => decimalText(value) ?? '')

/** Reads a martingale strategy of the service. Shares that it doesn't use are the recommended ones. */
export function readMartingaleForm(row: unknown): MartingaleForm {
  const { name, form } = normalizeStrategyForm(row)
  const given = fieldsOf(row).record('martingale_config')
  const config = fieldsOf(given)
  const { costs, isShare } = readCycle(given)
  const thresholds = texts(config.list('add_thresholds_pct'))
  const steps = stepsOf(costs.length ? texts(costs) : ['', ''], thresholds)
  const blank = steps.map(({ threshold }) => ({ threshold, cost: '' }))
  const text = (key: string) => decimalText(config.value(key)) ?? ''
  const [takeProfit, stopLoss] = [text('take_profit_pct'), text('stop_loss_pct')]
  const shares = isShare ? { steps, takeProfit, stopLoss } : recommended()
  return {
    name,
    leverage: form.leverage ?? '',
    funding: isShare ? 'account_percentage' : 'fixed_usdt',
    steps: { account_percentage: shares.steps, fixed_usdt: isShare ? blank : steps },
    takeProfit: { account_percentage: shares.takeProfit, fixed_usdt: takeProfit },
    stopLoss: { account_percentage: shares.stopLoss, fixed_usdt: stopLoss },
    maxTotalCost: text('max_total_cost_usdt'),
  }
}

/** The settings of a cycle. Any further settings of the service go back as they came. */
export function buildMartingalePayload(form: MartingaleForm, row: unknown) {
  const config = fieldsOf(row).record('martingale_config')
  const steps = form.steps[form.funding]
  return {
    engine: 'martingale',
    martingale_config: {
      ...config,
      // Older strategies keep their costs here.
      batch_values: undefined,
      entry_signal_source: 'pine',
      direction_mode: 'signal',
      funding: { mode: form.funding, percentage_basis: 'cycle_snapshot' },
      batch_generation: { mode: 'explicit', costs: steps.map(({ cost }) => Number(cost)) },
      add_thresholds_pct: steps.slice(1).map(({ threshold }) => Number(threshold)),
      cooldown_seconds: fieldsOf(config).number('cooldown_seconds') ?? 0,
      take_profit_pct: Number(form.takeProfit[form.funding]),
      stop_loss_pct: Number(form.stopLoss[form.funding]),
      max_total_cost_usdt: form.maxTotalCost ? Number(form.maxTotalCost) : null,
    },
  }
}

/** Fields of the form that don't belong to the cycle. */
const ABOUT = ['name', 'leverage']

/** For an edit, only the changes, under the service's names. A start always sends the whole cycle and its leverage. */
export function buildMartingaleChanges(
  form: MartingaleForm,
  changes: Partial<MartingaleForm>,
  row: unknown,
  isStart = false,
) {
  const hasNewCycle = Object.keys(changes).some((name) => !ABOUT.includes(name))
  return {
    ...((isStart || hasNewCycle) && buildMartingalePayload(form, row)),
    ...((isStart || changes.leverage !== undefined) && { leverage: Number(form.leverage) }),
    ...(changes.name !== undefined && { name: form.name.trim() }),
  }
}

const numberOf = (text: string) => readNumber(text) ?? 0

/** Exact to the last digit: 14 + 0.1 + 21 + 46.2 + 18.7 is 100. */
export const sumOf = (amounts: string[]): number => Number(sumDecimals(amounts.map(numberOf)))

export const cycleOf = ({ steps, funding, maxTotalCost }: MartingaleForm): Cycle => ({
  costs: steps[funding].map(({ cost }) => numberOf(cost)),
  isShare: funding === 'account_percentage',
  cap: maxTotalCost,
})

/**
 * Whether a position is liquidated before it reaches the stop: with isolated margin, no more can be lost than was put
 * in.
 */
export function isLiquidatedFirst(form: MartingaleForm, tradeMode: string, equity: number | null): boolean {
  if (!tradeMode.startsWith('isolated')) return false
  const cycle = cycleOf(form)
  const { total, usdt } = cycleCost(cycle, equity)
  // In percent of the account, like the stop. For shares, its worth needn't be known.
  const putIn = equity && usdt !== null ? (100 * usdt) / equity : cycle.isShare ? total : null
  return putIn
    ? isAfterLiquidation((100 * numberOf(form.stopLoss[form.funding])) / putIn, form.leverage)
    : false
}

/** The share of the account that the entries and the stop need together, in percent. */
export const budgetOf = ({ steps, stopLoss }: MartingaleForm) =>
  sumOf([...steps.account_percentage.map(({ cost }) => cost), stopLoss.account_percentage])

/** What is wrong with each field, as text keys; "" if a field is fine. */
export function validateMartingaleForm(
  form: MartingaleForm,
  { isLocked, isRenamed }: { isLocked: () => boolean; isRenamed: () => boolean },
): Record<string, () => string> {
  const most = Math.max(MOST_STEPS, ...Object.values(form.steps).map((steps) => steps.length))
  const steps = () => form.steps[form.funding]
  const rules: Record<string, () => string> = {}
  for (let at = 0; at < most; at++) {
    if (at) rules[`threshold${at}`] = () => thresholdRule(steps(), at)
    rules[`cost${at}`] = () => {
      const step = steps()[at]
      return !step || numberOf(step.cost) > 0 ? '' : 'strategy_martingale_edit_err_cost'
    }
  }
  return {
    ...rules,
    budget: () =>
      form.funding === 'account_percentage' && budgetOf(form) > 100
        ? 'strategy_martingale_edit_err_budget'
        : '',
    takeProfit: () => (numberOf(form.takeProfit[form.funding]) > 0 ? '' : 'strategy_martingale_edit_err_tp'),
    stopLoss: () => {
      const share = numberOf(form.stopLoss[form.funding])
      return share > 0 && share <= 100 ? '' : 'strategy_martingale_edit_err_sl'
    },
    name: () => (isRenamed() && !form.name.trim() ? 'strategy_create_name_required' : ''),
    // The user couldn't correct a locked one.
    leverage: () => (isLocked() ? '' : leverageRule(form.leverage)),
    maxTotalCost: () =>
      !form.maxTotalCost || numberOf(form.maxTotalCost) > 0 ? '' : 'strategy_martingale_edit_err_max_cost',
  }
}

function thresholdRule(steps: Step[], at: number): string {
  const step = steps[at]
  if (!step) return ''
  const threshold = numberOf(step.threshold)
  const before = numberOf(steps[at - 1]?.threshold ?? '')
  return threshold > before && threshold < 100 ? '' : 'strategy_martingale_edit_err_threshold'
}
