/*
 * Checks which rows buildMartingaleRows makes of a martingale's parameters, and how their values
 * read.
 */
import { expect, test } from 'vitest'
import { buildMartingaleRows } from './martingale'

/**
 * A row that was left out is a missing key here, so the comparison also catches rows that should
 * not be there.
 */
const rowsOf = (martingale: object) =>
  Object.fromEntries(
    buildMartingaleRows({ martingale }).map(({ label, value }) => [
      label.replace('bg_martingale_', ''),
      value,
    ]),
  )

// In the first case no basis is given, so the stop of 8% on the cost wins over the 5%; the
// unreadable 'x' vanishes from the costs, but 'abc' keeps its place as "--". In the second, 2% and
// 4% add up to 6%, and the basis, whatever its case, rules out the 8%, which leaves no stop row.
test.each<[string, object, object]>([
  [
    'money in USDT, and the stop on what was put in',
    {
      funding: { mode: 'fixed' },
      batch_values: [100, '200.50', 'x'],
      add_thresholds_pct: [1, 'abc', 2],
      take_profit_pct: '2.50',
      stop_loss_return_pct: 8,
      stop_loss_pct: 5,
      cooldown_seconds: 30,
      max_total_cost_usdt: 900,
    },
    {
      funding_mode: '固定金额',
      batch_costs: '100 / 200.5 USDT',
      thresholds: '1% / -- / 2%',
      tp_pct: '2.5%',
      sl_return_pct: '8%',
      cooldown: '30 秒',
      max_total_cost: '900 USDT',
    },
  ],
  [
    'shares of the account, whose stop is one of its money',
    {
      funding: { mode: 'ACCOUNT_PERCENTAGE' },
      batch_generation: { costs: [2, 4] },
      stop_loss_basis: 'Equity_Budget',
      stop_loss_return_pct: 8,
      cooldown_seconds: 0,
    },
    {
      strategy_martingale_all_in: '6%',
      funding_mode: '账户权益百分比',
      batch_costs: '2% / 4%',
      cooldown: '无冷却',
    },
  ],
  ['nothing for any other strategy', {}, {}],
])('the parameters of a martingale: %s', (_, given, rows) => expect(rowsOf(given)).toEqual(rows))
