/*
 * Tests the Bitget routes from outside, through a sandbox client that signs in and sets a scenario
 * before it calls them. The scenarios bring about failures and questions that ordinary use would
 * not. Tests that depend on when trades open or close replace the clock and move it by hand, then
 * restore it at their end. Several rely on the sample accounts and instances, such as bgi-1001,
 * which has an open lot, and bgi-1003, which is paused.
 */
import { expect, test, vi } from 'vitest'
import type { Fields } from '../call.ts'
import { visitSandbox } from '../client.ts'

const B = '/api/bg/v1'
/**
 * A value of type never fits wherever another type is expected, so nested fields can be read and
 * passed on without casts.
 */
type Row = Record<string, never>

async function enter(scenario: Fields = {}) {
  const sandbox = visitSandbox()
  await sandbox.signIn()
  await sandbox.post('/sandbox/scenario', scenario)
  return sandbox
}

test('a launch ends in one of four ways, and a strategy of the plaza says whether the user runs it', async () => {
  const sandbox = await enter()
  const { data: plaza } = await sandbox.get<{ items: Row[]; total: number }>(`${B}/strategies?page_size=50`)
  expect(plaza.total).toBeGreaterThan(20)
  expect(new Set(plaza.items.map((row) => row.user_run_status))).toEqual(
    new Set([null, 'active', 'paused', 'draft', 'stopped']),
  )
  // Each launch takes another strategy that the user does not run yet, so that earlier launches do
  // not affect it. With the six sample instances, the launches stay below the limit of 12.
  const free = plaza.items.filter((row) => !row.user_run_status)
  // A leverage of null leaves the strategy's own in place.
  const launch = (at: number, more = {}) =>
    sandbox.post<Row>(`${B}/strategies/${free[at]!.bg_strategy_id}/start`, {
      credential_id: 61,
      leverage: null,
      ...more,
    })
  expect((await launch(0)).data).toMatchObject({ instance: { status: 'enabled' }, start: { ok: true } })
  expect((await launch(1, { auto_start: false })).data).toMatchObject({
    instance: { status: 'created' },
    start: { reason: 'AUTO_START_DISABLED' },
  })
  await sandbox.post('/sandbox/scenario', { launch: 'failed' })
  expect((await launch(2)).data).toMatchObject({ start: { ok: false, requested: true } })
  await sandbox.post('/sandbox/scenario', { launch: 'silent' })
  expect((await launch(3)).data).not.toHaveProperty('start')
  // Account 63 is the sample account marked as withdrawn. The refusal has to name its reason,
  // since the app chooses its text by that.
  expect(await launch(4, { credential_id: 63 })).toMatchObject({
    code: 400,
    data: { reason: 'CREDENTIAL_INACTIVE' },
  })
})

test('closing all takes some seconds, and what it brought still counts when the strategy is deleted', async () => {
  // Only Date is replaced, so real timers go on running. The moment is fixed because the lots
  // depend on the time, and the test needs exactly one open lot at the start.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-02T04:12:00Z') })
  const sandbox = await enter()
  const I = `${B}/instances/bgi-1001`
  const state = async () => (await sandbox.get<Row>(`${I}/runtime`)).data.close_positions
  const lots = async () => (await sandbox.get<{ items: Row[] }>(`${I}/lots?state=open`)).data.items.length
  expect(await lots()).toBe(1)
  await sandbox.post(`${I}/close-positions`)
  expect(await state()).toMatchObject({ flatten_state: 'requested' })
  expect(await lots()).toBe(1)
  // flattenState reports the end only once more than CLOSING_SECONDS have passed, so this step has
  // to be longer than that.
  vi.setSystemTime(Date.now() + 6000)
  expect(await state()).toMatchObject({ flatten_state: 'done' })
  expect(await lots()).toBe(0)
  const overview = () => sandbox.get(`${B}/strategies/mine/overview`)
  const { data: before } = await overview()
  await sandbox.post(`${I}/pause`)
  expect(await sandbox.call('DELETE', I)).toMatchObject({ code: 0 })
  // removeInstance moves the instance to a separate list that allTrades still reads, so its profit
  // of today must not vanish from the totals.
  expect((await overview()).data).toMatchObject({ today: before.today, positions: before.positions })
  vi.useRealTimers()
})

test('after a pause, the exits of a lot strike, and signals do not close it', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-02T04:12:00Z') })
  const sandbox = await enter()
  const I = `${B}/instances/bgi-1001`
  const latest = async () => (await sandbox.get<{ items: Row[] }>(`${I}/lots`)).data.items[0]!
  await sandbox.post(`${I}/pause`)
  // The exit prices are noted while the lot is open, to be compared with the price at which it
  // closes.
  const { lot_id, take_profit_price, stop_loss_price } = await latest()
  // Moves on an hour at a time until an exit strikes. The loop has no limit of its own, so it
  // relies on the price reaching one of the two.
  do {
    vi.setSystemTime(Date.now() + 3600_000)
    await sandbox.signIn()
  } while ((await latest()).state === 'open')
  const closed = await latest()
  // The same lot_id shows that no newer lot has taken the first place since the pause.
  expect(closed).toMatchObject({ lot_id, close_reason_source: 'protection_order' })
  expect(closed.close_price).toBe(closed.close_reason === 'stop_loss' ? stop_loss_price : take_profit_price)
  vi.useRealTimers()
})

test('a start asks for what the service needs to know', async () => {
  const sandbox = await enter({ account: 'asked' })
  const start = (body = {}) => sandbox.post<Row>(`${B}/instances/bgi-1003/resume`, body)
  expect(await start()).toMatchObject({ data: { reason: 'ACCOUNT_SELECTION_REQUIRED' } })
  // Account 62 still has 48 minutes of its authorisation left (a thirtieth of a day), so it may
  // trade here.
  expect(await start({ credential_id: 62 })).toMatchObject({
    code: 0,
    data: { credential_id: 62, status: 'enabled' },
  })
  await sandbox.post('/sandbox/scenario', { account: 'moved' })
  expect(await start()).toMatchObject({ data: { reason: 'ACCOUNT_SWITCH_NEEDS_CONFIRMATION' } })
  await sandbox.post('/sandbox/scenario', { account: 'free', edit: 'stuck' })
  // The reply itself succeeds, but its data says that the edit did not go through and that the
  // instance stays paused.
  const edit = await sandbox.post<Row>(`${B}/instances/bgi-1003/edit-apply`, { leverage: 5 })
  expect(edit.data).toMatchObject({ ok: false, instance: { status: 'paused' } })
})

test('an edit offers the coins and the leverage that the start offered', async () => {
  const sandbox = await enter()
  const { data: plaza } = await sandbox.get<{ items: Row[] }>(`${B}/strategies?page_size=50`)
  const { bg_strategy_id: id } = plaza.items.find((row) => row.symbol === 'BCHUSDT')!
  const start = await sandbox.get<Row>(`${B}/strategies/${id}/runtime-options`)
  const made = await sandbox.post<{ instance: Row }>(`${B}/strategies/${id}/start`, {
    credential_id: 61,
    leverage: null,
  })
  const I = `${B}/instances/${made.data.instance.instance_id}`
  const edit = await sandbox.get<Row>(`${I}/runtime-options`)
  const offered = ({ data }: typeof edit) => [data.symbols, data.default_config!['leverage_limits']]
  expect(offered(edit)).toEqual(offered(start))
  // For coins other than BTC the highest leverage is 50, so 51 is the first whole number to be
  // refused.
  expect(await sandbox.post(`${I}/edit-apply`, { leverage: 51 })).toMatchObject({ code: 422 })
})

test('a share of the funds is one of the account that trades', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const sandbox = await enter()
  // Despite its name, sizing_percent is a fraction: marginOf multiplies it by the account's funds,
  // so 0.1 of 1500 gives 150.00.
  const size = { sizing_mode: 'equity_percent', sizing_percent: '0.1', fixed_margin_usdt: null }
  await sandbox.post(`${B}/instances/bgi-1001/edit-apply`, { credential_id: 62, ...size })
  // A day passes so that a new lot can open on the other account. Lots opened before keep the
  // account and margin they had.
  vi.setSystemTime(Date.now() + 86_400_000)
  await sandbox.signIn()
  const { data } = await sandbox.get<{ items: Row[] }>(`${B}/instances/bgi-1001/lots`)
  // That account has 1,500 USDT.
  expect(data.items[0]).toMatchObject({ margin_usdt: '150.00' })
  vi.useRealTimers()
})

test('the activity log has what the runner did with signals', async () => {
  const sandbox = await enter()
  const { data } = await sandbox.get<Row[]>(`${B}/audit-logs?instance_id=bgi-1001&limit=200`)
  // The record function leaves the reason empty, so an entry with OPENED has to come from another
  // source than the user's own actions.
  expect(data).toContainEqual(expect.objectContaining({ action: 'strategy.signal', reason: 'OPENED' }))
})

test('a ranking has the figures of its period, not those of the whole backtest', async () => {
  const sandbox = await enter()
  const { data } = await sandbox.get<{ items: { bg_strategy_id: string; secondary: object }[] }>(
    `${B}/strategies/rankings?tab=return_3d&limit=1`,
  )
  const [{ bg_strategy_id: id, secondary }] = data.items as [(typeof data.items)[0]]
  const { data: tested } = await sandbox.get<{ items: { exit_bar_ms: number; net_pnl_usdt: string }[] }>(
    `${B}/strategies/${id}/backtest/positions?page_size=250`,
  )
  // Selects by exit time, as figuresOfLast does, but in milliseconds.
  const recent = tested.items.filter((it) => it.exit_bar_ms > Date.now() - 3 * 86_400_000)
  const won = recent.filter((it) => Number(it.net_pnl_usdt) > 0)
  // If all trades were recent, the figures of the period and of the whole test would be the same,
  // and the next check would prove nothing.
  expect(recent.length).toBeLessThan(tested.items.length)
  expect(secondary).toMatchObject({
    trades: recent.length,
    win_rate: Number(((won.length / recent.length) * 100).toFixed(2)),
  })
})
