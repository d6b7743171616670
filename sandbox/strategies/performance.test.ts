/*
 * Checks over the API that the views of one seeded strategy agree. The first test takes the paused
 * strategy 7004, which has a history, and compares its card, reports, orders and signals. The
 * second takes the draft 7006, which has no runs.
 */
import { expect, test } from 'vitest'
import { visitSandbox } from '../client.ts'

const S = '/api/v1/strategies'

interface Report {
  summary: { realized_pnl: number; total_trade_count: number; win_rate_pct: number | null }
  performance: { initial_equity: number; series: { equity_usdt: number }[] }
  trades: { pnl: number }[]
}

interface Signal {
  expected_execution_time: string
  my_execution: { actual_order_at: string | null }
}

test('cards, reports of any window and lists of trades tell one story', async () => {
  const app = visitSandbox()
  await app.signIn()
  const { data: page } = await app.get<{ items: { id: string; total_realized_pnl: number }[] }>(`${S}/`)
  // One that is paused doesn't trade between two calls.
  const card = page.items.find(({ id }) => String(id) === '7004')!
  const reportOf = async (window: string) =>
    (await app.get<Report>(`${S}/7004/performance?window=${window}`)).data
  const [week, all] = [await reportOf('7d'), await reportOf('all')]
  // The window narrows the list of trades, while the summary covers the whole history in both
  // reports.
  expect(week.summary).toEqual(all.summary)
  expect(all.summary.realized_pnl).toBe(card.total_realized_pnl)
  expect(all.trades).toHaveLength(all.summary.total_trade_count)
  expect(all.trades.reduce((sum, { pnl }) => sum + pnl, 0)).toBeCloseTo(card.total_realized_pnl, 1)
  for (const { performance } of [week, all]) {
    // Even the week's curve must end at the full profit, so its initial equity is that of the
    // whole history.
    const earned = performance.series.at(-1)!.equity_usdt - performance.initial_equity
    expect(earned).toBeCloseTo(card.total_realized_pnl, 0)
  }
  expect(week.trades.length).toBeLessThan(all.trades.length)

  const orders = await app.get<{ items: { pnl: number; status: string }[] }>(
    `${S}/7004/orders?days=365&size=100`,
  )
  // A pause leaves a position open.
  const closed = orders.data.items.filter(({ status }) => status !== 'open')
  // Compares order as well as values, so both lists must sort alike.
  expect(closed.map(({ pnl }) => pnl)).toEqual(all.trades.map(({ pnl }) => pnl))

  const signals = await app.get<{ items: Signal[]; summary: { live_opened: number } }>(
    `${S}/7004/signal-comparisons?size=1000`,
  )
  expect(signals.data.summary.live_opened).toBe(orders.data.items.length)
  // ISO times in one format compare correctly as text. A signal without an order falls back to its
  // due time and passes.
  for (const { expected_execution_time: due, my_execution: live } of signals.data.items)
    expect((live.actual_order_at ?? due) >= due).toBe(true)
})

test('a strategy that has never traded has no curve and no win rate', async () => {
  const app = visitSandbox()
  await app.signIn()
  const { data } = await app.get<Report>(`${S}/7006/performance?window=all`)
  expect(data.performance.series).toEqual([])
  expect(data.summary).toMatchObject({ win_rate_pct: null, realized_pnl: 0 })
})
