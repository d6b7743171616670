import { expect, test } from 'vitest'
import { visitSandbox } from '../client.ts'

const S = '/api/v1/strategies'

interface Terms {
  leverage: number
  initial_margin: number
  take_profit_pct: number
  stop_loss_pct: number
  tp_sl_mode: string
}

interface Row extends Terms {
  id: string
  name: string
  exit_execution_mode: string
  martingale_config?: object
  metrics: Record<string, number>
  backtest_config: Terms & { init_cash: number }
}

interface Order {
  status: string
  exit_reason: string
  direction: string
  entry_price: number
  exit_price: number
  gross_pnl: number
}

const TEST_TERMS = ['leverage', 'initial_margin', 'take_profit_pct', 'stop_loss_pct'] as const

/** The least and the most that a trade gains, in percent of its margin, by what ended it. */
function gainsOf({ take_profit_pct, stop_loss_pct, tp_sl_mode: mode }: Terms): Record<string, number[]> {
  const most = mode === 'both' ? take_profit_pct : Infinity
  const least = /both|stop_loss/.test(mode) ? -stop_loss_pct : -100
  return { take_profit: [most, most], stop_loss: [least, least], signal: [least, most] }
}

test('what a strategy says about its backtest is what its trades did', async () => {
  const app = visitSandbox()
  await app.signIn()
  const { data: square } = await app.get<{ items: Row[] }>(`${S}/library?tab=square&size=200`)
  expect(square.items.length).toBeGreaterThan(70)

  for (const { id, name, metrics, backtest_config: tested } of square.items) {
    const detail = (await app.get<Row>(`${S}/${id}`)).data
    expect(detail, name).toMatchObject({ metrics, backtest_config: { init_cash: tested.init_cash } })
    for (const term of TEST_TERMS) expect(detail.backtest_config[term], name).toBe(tested[term])
    const { latest_backtest } = (await app.get(`${S}/${id}/stats`)).data
    expect(metrics, name).toMatchObject(latest_backtest as object)
    const curve = (
      await app.get<{ init_cash: number; points: { equity: number }[] }>(`${S}/${id}/equity-curve`)
    ).data
    expect(curve.init_cash, name).toBe(tested.init_cash)
    expect(curve.points.at(-1)!.equity - curve.init_cash, name).toBeCloseTo(metrics.total_pnl!, 1)

    const { items, total } = (
      await app.get<{ items: Order[]; total: number }>(`${S}/${id}/orders?days=90&size=250`)
    ).data
    expect(total - items.filter((it) => it.status === 'open').length, name).toBe(metrics.total_trades)
    // A martingale and a grid have rules of their own.
    if (detail.martingale_config) continue
    expect(detail.exit_execution_mode, name).toBe('signal_close')
    for (const order of items.filter((it) => it.status !== 'open')) {
      const move = (order.exit_price / order.entry_price - 1) * (order.direction === 'long' ? 100 : -100)
      const gain = move * tested.leverage
      expect(order.gross_pnl, name).toBeCloseTo((gain * tested.initial_margin) / 100, 1)
      const [least, most] = gainsOf(tested)[order.exit_reason]!
      // Prices are rounded, which counts with leverage.
      expect(gain, name).toBeGreaterThan(least! - tested.leverage * 0.1)
      expect(gain, name).toBeLessThan(most! + tested.leverage * 0.1)
    }
  }
})
