/*
 * Holds every library strategy of the square tab to its own backtest. For each one, the card, the
 * detail, the stats, the equity curve and the orders have to tell the same story, and each closed
 * trade has to fit the exits it was tested with. The clock is frozen, because the figures change
 * whenever a trade closes. The name stands on both sides of the comparisons, so that a failure in
 * the long loop tells which strategy it was.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { visitSandbox } from '../client.ts'

const S = '/api/v1/strategies'

afterEach(() => void vi.useRealTimers())

interface Terms {
  init_cash: number
  leverage: number
  initial_margin: number
  take_profit_pct: number
  stop_loss_pct: number
  tp_sl_mode: string
}

interface Row {
  id: string
  name: string
  exit_execution_mode: string
  martingale_config?: object
  metrics: Record<string, number>
  backtest_config: Terms
}

interface Order {
  status: string
  exit_reason: string
  direction: string
  entry_price: number
  exit_price: number
  gross_pnl: number
}

/** The least and the most that a trade gains, in percent of its margin, by what ended it. */
function gainsOf({ take_profit_pct, stop_loss_pct, tp_sl_mode: mode }: Terms): Record<string, number[]> {
  // Without a take profit a gain has no upper limit, and without a stop the loss ends at the whole
  // margin, -100 percent. With both at 30, a take profit must gain 30, a stop must lose 30, and a
  // signal may end anywhere between.
  const most = mode === 'both' ? take_profit_pct : Infinity
  const least = /both|stop_loss/.test(mode) ? -stop_loss_pct : -100
  const between = [least, most]
  return { take_profit: [most, most], stop_loss: [least, least], signal: between, manual: between }
}

function isAsTested({ direction, entry_price, exit_price, exit_reason, gross_pnl }: Order, terms: Terms) {
  const { leverage, initial_margin } = terms
  // In percent of the margin: from 100 to 101 with a leverage of 10, a long gains 10 and a short
  // loses 10.
  const gain = (exit_price / entry_price - 1) * leverage * (direction === 'long' ? 100 : -100)
  const [least, most] = gainsOf(terms)[exit_reason]!
  // Prices have eight decimals at most, which counts for cheap coins.
  const rounding = leverage * (0.1 + 1e-6 / entry_price)
  // With a leverage of 10, the tolerance is about 1 point at a price of 1, but 2 points at a price
  // of 0.00001.
  const isWithin = gain > least! - rounding && gain < most! + rounding
  return isWithin && Math.abs(gross_pnl - (gain * initial_margin) / 100) < 0.1
}

test('what a strategy says about its backtest is what its trades did', async () => {
  // No trade closes between two calls.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-02-07T12:02:00Z') })
  const app = visitSandbox()
  await app.signIn()
  const { data: square } = await app.get<{ items: Row[] }>(`${S}/library?tab=square&size=200`)
  expect(square.items.length).toBeGreaterThan(70)

  for (const card of square.items) {
    const url = `${S}/${card.id}`
    const { data: detail } = await app.get<Row>(url)
    const { name, metrics, backtest_config: tested } = detail
    expect([name, card.metrics]).toEqual([name, metrics])
    const { data: stats } = await app.get(`${url}/stats`)
    expect([name, metrics]).toMatchObject([name, stats.latest_backtest])

    const { data: curve } = await app.get<{ init_cash: number; points: { equity: number }[] }>(
      `${url}/equity-curve`,
    )
    // Rounded to cents, as subtracting two floating-point sums leaves tiny remainders that would
    // break the exact comparison.
    const earned = Number((curve.points.at(-1)!.equity - curve.init_cash).toFixed(2))
    expect([name, curve.init_cash, earned]).toEqual([name, tested.init_cash, metrics.total_pnl])

    const { data: orders } = await app.get<{ items: Order[]; total: number }>(
      `${url}/orders?days=90&size=250`,
    )
    const closed = orders.items.filter((order) => order.status !== 'open')
    // A page holds 250 orders at most, so those beyond it are counted as closed. Of 300 orders
    // with 249 closed among the 250 shown, 299 are closed.
    const count = orders.total - orders.items.length + closed.length
    expect([name, count]).toEqual([name, metrics.total_trades])
    // Martingales and grids close their positions by rules of their own.
    const different = detail.martingale_config ? [] : closed.filter((order) => !isAsTested(order, tested))
    expect([name, different]).toEqual([name, []])
    const follows = detail.martingale_config || detail.exit_execution_mode === 'signal_close'
    // Strategies that follow signals or a martingale must have no trade ended by hand, and the
    // others none ended by a signal.
    const against = closed.filter(({ exit_reason: reason }) => reason === (follows ? 'manual' : 'signal'))
    expect([name, against]).toEqual([name, []])
  }
})
