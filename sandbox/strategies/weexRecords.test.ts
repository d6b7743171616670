/*
 * Compares what the exchange account reports with what the strategies report, as both should
 * describe the same trades. Profits, fees, fills, open positions and triggered exits are read from
 * both sides and matched by strategy id, order id or time. The later tests read the account first,
 * then pause or delete a strategy, and read it again to see what has changed. The last one also
 * moves the clock until an exit strikes.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { visitSandbox } from '../client.ts'
import { round } from '../trading/figures.ts'

type Row = Record<string, string>

afterEach(() => void vi.useRealTimers())

/**
 * Adds up several columns over all rows. The values arrive as text: rows with 1.5 and 2, and with
 * 3 and 0.5, give 7.
 */
const sum = (rows: Row[], ...names: string[]) =>
  round(rows.reduce((total, row) => names.reduce((part, name) => part + Number(row[name]), total), 0))

test('the account tells the same trades as the strategies, down to the fills of each order', async () => {
  const { get, post, signIn } = visitSandbox()
  await signIn()
  const { data: profits } = await get<{ total_pnl: number }>('/api/v1/strategies/my/position-profits?days=3')
  const { data: today } = await get('/api/v1/strategies/my/pnl-analysis?days=3')
  const [first] = today.daily_pnls as Row[]
  // Days of the service begin at midnight in Shanghai, so the offset is needed. Read as UTC, the
  // limit would be eight hours late and miss trades.
  const from = Date.parse(`${first!.date}T00:00:00+08:00`)

  const { data: history } = await post<{ positions: Row[] }>('/api/v1/exchange/weex/positions', {
    page_no: 0,
    page_size: 200,
  })
  const closed = history.positions.filter(({ closeTime }) => Number(closeTime) >= from)
  const fees = sum(closed, 'cumOpenFee', 'cumCloseFee')
  // The realized profit of a position is before fees, while the strategies report it after them,
  // so both fees are taken off first.
  expect(round(sum(closed, 'realizePnl') - fees)).toBeCloseTo(profits.total_pnl, 1)

  const { data: orders } = await post<{ data_list: Row[] }>('/api/v1/exchange/weex/orders/history', {
    page_no: 1,
    page_size: 50,
  })
  const order = orders.data_list.find(({ type, status }) => type === 'LIMIT' && status === 'FILLED')!
  const { data: fills } = await post<{ data_list: Row[] }>('/api/v1/exchange/weex/orders/fills', {
    contract_ids: [Number(order.contractId)],
    limit: 100,
  })
  // Fills are asked for by contract, so those of other orders can be among them.
  const parts = fills.data_list.filter((fill) => fill.order_id === order.id)
  expect(parts).toHaveLength(2)
  expect(sum(parts, 'fill_size')).toBe(round(Number(order.cumFillSize)))
  expect(sum(parts, 'fill_fee')).toBe(round(Number(order.cumFillFee)))
})

test('what a strategy holds stays open on the account when it is paused, and when it is deleted', async () => {
  const { call, get, post, signIn } = visitSandbox()
  await signIn()
  const held = async () => {
    const { data } = await get<{ positions: Row[] }>('/api/v1/exchange/weex/snapshot')
    // Those opened in the same second have no order of their own.
    return data.positions.map(({ symbol, side, strategyId }) => [symbol, side, strategyId].join(' ')).sort()
  }
  // A martingale that always holds a position.
  const before = await held()
  // The space before the id keeps out a longer one that merely ends in the same digits, such as
  // 17007.
  const own = before.find((position) => position.endsWith(' 7007'))!
  await post('/api/v1/strategies/7007/pause')
  expect(await held()).toEqual(before)
  await call('DELETE', '/api/v1/strategies/7007')
  const after = await held()
  expect(after).toHaveLength(before.length)
  // The position outlives its strategy but no longer names it: the same symbol and side, with
  // nothing after the last space.
  expect(after).toContain(own.replace('7007', ''))
})

test('an exit that strikes after a pause is told alike by the account, the strategy and its log', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-02T04:12:00Z') })
  const { get, post, signIn } = visitSandbox()
  await signIn()
  await post('/api/v1/strategies/7001/pause')
  const snapshot = async () => {
    const { data } = await get<{ positions: Row[]; orders: Row[] }>('/api/v1/exchange/weex/snapshot')
    const own = (rows: Row[]) => rows.filter(({ strategyId }) => strategyId === '7001')
    return { positions: own(data.positions), orders: own(data.orders) }
  }
  // Read while the position is open, because its exits are gone from the snapshot once it closes.
  // Their trigger prices are needed further down.
  const { orders: exits } = await snapshot()
  expect(exits.map(({ legacyOrderDirection }) => legacyOrderDirection!.slice(0, 5))).toEqual([
    'CLOSE',
    'CLOSE',
  ])
  do {
    // Goes on hour by hour until one of the two exits has closed the position.
    vi.setSystemTime(Date.now() + 3600_000)
    await signIn()
  } while ((await snapshot()).positions.length > 0)
  expect((await snapshot()).orders).toEqual([])

  const { data: history } = await post<{ data_list: Row[] }>('/api/v1/exchange/weex/orders/history', {})
  // Takes the first match, so it relies on the newest order coming first. The log and the trades
  // below are read from their first entry in the same way.
  const closing = history.data_list.find(({ strategyId }) => strategyId === '7001')!
  // The order type tells which of the two exits struck, and the log must name the same one: a
  // STOP_LIMIT goes with the stop loss, anything else with the take profit.
  const exit = exits.find(({ type }) => type === closing.type)!
  expect(closing).toMatchObject({ status: 'FILLED', triggerPrice: exit.triggerPrice })
  const { data: log } = await get<{ items: Row[] }>('/api/v1/strategies/7001/logs')
  expect(log.items[0]!.event).toBe(closing.type === 'STOP_LIMIT' ? 'sl_triggered' : 'tp_triggered')
  const { data: report } = await get<{ trades: Row[] }>('/api/v1/strategies/7001/performance')
  expect(Number(report.trades[0]!.gross_pnl)).toBe(Number(closing.cumRealizePnl))
})
