/*
 * Follows a martingale strategy from the service's row into the form, through edits and
 * validation, and back into what is sent. Most tests start from one row funded in USDT, or from
 * the same row turned into shares of the account. The sums behind the budget and the liquidation
 * check are tested with tables of numbers.
 */
import { expect, test } from 'vitest'
import {
  applyRecommendedMartingaleDefaults,
  buildMartingaleChanges,
  budgetOf,
  isLiquidatedFirst,
  isRecommended,
  readMartingaleForm,
  validateMartingaleForm,
  type MartingaleForm,
} from './martingaleForm'

/**
 * Three costs need only two thresholds, as the first entry has none. The form doesn't know
 * owner_note, which must survive the way back.
 */
const row = {
  name: 'Ladder',
  leverage: '5x',
  martingale_config: {
    funding: { mode: 'fixed_usdt' },
    batch_generation: { costs: [15, 22.5, '40'] },
    add_thresholds_pct: [2, 0.015],
    cooldown_seconds: 30,
    take_profit_pct: 12.5,
    stop_loss_pct: 6,
    max_total_cost_usdt: null,
    owner_note: 'kept',
  },
}

const both = (text: string) => ({ account_percentage: text, fixed_usdt: text })

/**
 * Each entry after the first gets twice its index as threshold: "", 2, 4, 6. The take profit stays
 * at the recommended 100 that reading a USDT strategy fills in for shares.
 */
const percent = (costs: string[], stopLoss: string): MartingaleForm => ({
  ...readMartingaleForm(row),
  funding: 'account_percentage',
  steps: {
    fixed_usdt: [],
    account_percentage: costs.map((cost, at) => ({ cost, threshold: at ? String(at * 2) : '' })),
  },
  stopLoss: both(stopLoss),
})

/**
 * Runs every rule and names those that return a text, in the order of the rules: an entry's
 * threshold comes before its cost.
 */
const problems = (form: MartingaleForm, isLocked = false) =>
  Object.entries(validateMartingaleForm(form, { isLocked: () => isLocked, isRenamed: () => true }))
    .filter(([, rule]) => rule())
    .map(([name]) => name)

test('each funding keeps its own entries and exits', () => {
  const form = readMartingaleForm(row)
  const fixed = form.steps.fixed_usdt
  expect(fixed.map(({ cost, threshold }) => [cost, threshold])).toEqual([
    ['15', ''],
    ['22.5', '2'],
    ['40', '0.015'],
  ])
  form.funding = 'account_percentage'
  // The strategy has no shares of its own, so the recommended ones stand ready and are valid at
  // once.
  expect(problems(form)).toEqual([])
  expect(buildMartingaleChanges(form, { funding: form.funding }, row)).toMatchObject({
    martingale_config: {
      funding: { mode: 'account_percentage' },
      batch_generation: { costs: [1, 0.6, 0.9, 1.2] },
      add_thresholds_pct: [2, 5, 9],
      take_profit_pct: 100,
      stop_loss_pct: 5,
    },
  })
  expect(isRecommended(form)).toBe(true)
  form.stopLoss.account_percentage = '8'
  expect(isRecommended(form)).toBe(false)
  applyRecommendedMartingaleDefaults(form)
  expect(isRecommended(form)).toBe(true)
  form.funding = 'fixed_usdt'
  // Switching back finds the USDT entries and exits as they were, because the edits above touched
  // only the shares.
  expect(buildMartingaleChanges(form, { funding: form.funding }, row)).toMatchObject({
    martingale_config: {
      batch_generation: { costs: [15, 22.5, 40] },
      take_profit_pct: 12.5,
      stop_loss_pct: 6,
    },
  })

  // In the other direction, nobody knows how many USDT a share was meant to be.
  const share = readMartingaleForm({
    martingale_config: {
      funding: { mode: 'account_percentage' },
      batch_values: [3, 4],
      add_thresholds_pct: [6],
    },
  })
  // Thresholds are moves of the price and carry over to either funding; only the costs are blank.
  expect(share.steps).toEqual({
    account_percentage: [
      { cost: '3', threshold: '' },
      { cost: '4', threshold: '6' },
    ],
    fixed_usdt: [
      { cost: '', threshold: '' },
      { cost: '', threshold: '6' },
    ],
  })
})

test('an edit sends what was edited, a start its whole cycle and leverage', () => {
  const form = { ...readMartingaleForm(row), name: ' Night ', leverage: '3', stopLoss: both('7.5') }
  // Neither name nor leverage belongs to the cycle, so no martingale_config is sent.
  expect(buildMartingaleChanges(form, { name: form.name, leverage: '3' }, row)).toEqual({
    name: 'Night',
    leverage: 3,
  })
  const cycle = {
    engine: 'martingale',
    martingale_config: {
      entry_signal_source: 'pine',
      direction_mode: 'signal',
      funding: { mode: 'fixed_usdt', percentage_basis: 'cycle_snapshot' },
      batch_generation: { mode: 'explicit', costs: [15, 22.5, 40] },
      add_thresholds_pct: [2, 0.015],
      cooldown_seconds: 30,
      take_profit_pct: 12.5,
      stop_loss_pct: 7.5,
      max_total_cost_usdt: null,
      owner_note: 'kept',
    },
  }
  // One changed exit sends the whole cycle. The new name and leverage stay out, since they are in
  // the form but not among the changes.
  expect(buildMartingaleChanges(form, { stopLoss: form.stopLoss }, row)).toEqual(cycle)
  expect(buildMartingaleChanges(form, {}, row, true)).toEqual({ ...cycle, leverage: 3 })
})

// The first case adds up to 3.7 + 5 = 8.7. Exactly 100 is still allowed, so the sum must be exact
// in decimals: 81.3 + 18.7 passes, and 0.01 more doesn't.
test.each([
  [['1', '0.6', '0.9', '1.2'], '5', 8.7, []],
  [['14', '0.1', '21', '46.2'], '18.7', 100, []],
  [['14', '0.1', '21', '46.2'], '18.71', 100.01, ['budget']],
])('entries of %j %% and a stop of %s %% take %d %% of the account', (costs, stop, budget, wrong) => {
  const form = percent(costs, stop)
  expect([budgetOf(form), problems(form)]).toEqual([budget, wrong])
})

// The stop is compared with what was put in. The row's entries cost 77.5 USDT, or 7.75 % of an
// account of 1000, so a stop of 5 % is about 65 % of them. At 10,000 they are 0.775 %, and the
// stop would lose over six times as much. For shares of 3.7 %, a stop of 3.6 % is about 97 %,
// which still holds at 5x but not at 10x. Amounts in USDT can't be compared without the account's
// worth, which gives false.
test.each<[Partial<MartingaleForm>, string, number | null, boolean]>([
  [{ stopLoss: both('5') }, 'isolated_separated', 1000, false],
  [{ stopLoss: both('5') }, 'isolated_separated', 10_000, true],
  [{ stopLoss: both('5'), maxTotalCost: '40' }, 'isolated_combined', 1000, true],
  [{ stopLoss: both('5') }, 'cross_separated', 10_000, false],
  // Shares can be compared without knowing what they come to.
  [percent(['1', '2.7'], '5'), 'isolated_separated', null, true],
  [percent(['1', '2.7'], '3.6'), 'isolated_separated', 1000, false],
  [{ ...percent(['1', '2.7'], '3.6'), leverage: '10' }, 'isolated_separated', 1000, true],
  [{ stopLoss: both('5') }, 'isolated_separated', null, false],
])('liquidation comes before the stop with %j, %s and an account of %s: %s', (form, mode, equity, isFirst) =>
  expect(isLiquidatedFirst({ ...readMartingaleForm(row), ...form }, mode, equity)).toBe(isFirst),
)

test('what is wrong is said at its field', () => {
  const form = percent(['1', '0', '1'], '101')
  // Equal to the threshold before it, while each must be greater.
  form.steps.account_percentage[2]!.threshold = '2'
  Object.assign(form, { name: ' ', leverage: '2.5', takeProfit: both(''), maxTotalCost: '0' })
  const wrong = ['cost1', 'threshold2', 'budget', 'takeProfit', 'stopLoss', 'name', 'maxTotalCost']
  // The budget fails too, with 1 + 0 + 1 + 101 = 103. A locked leverage isn't checked, so 2.5 is
  // reported only by the next call.
  expect(problems(form, true)).toEqual(wrong)
  expect(problems(form)).toContain('leverage')
  // A strategy without entries opens with two to fill in.
  expect(problems({ ...readMartingaleForm({}), leverage: '200', name: 'New' })).toEqual([
    'cost0',
    'threshold1',
    'cost1',
    'takeProfit',
    'stopLoss',
  ])
})
