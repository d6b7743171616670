/*
 * Starts strategies through the sandbox client and checks what is refused, what a start creates
 * and what remains of it. Nearly all tests sign in a fresh visitor, send the start as a PUT with
 * the accepted risk, and read the result back through other endpoints. Refusals come as a code in
 * the reply and not as an exception, so they are compared like any other answer. One test moves
 * the clock, hence the reset after each.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { visitSandbox } from '../client.ts'

afterEach(() => vi.useRealTimers())

const LIBRARY = '/api/v1/strategies/2001'
const accepted = { accept_user_share_risk: true }

async function signedIn() {
  const app = visitSandbox()
  await app.signIn()
  return app
}

test.each([
  ['without an exchange account', { exchange: 'missing' }, { code: 10010 }],
  ['with an expired one', { exchange: 'expired' }, { detail: { weex_code: '20005' } }],
  ['before the assessment', { survey: 'open' }, { code: 400 }],
  ['without money', { balance: 'none' }, { code: 400 }],
  ['with its money elsewhere', { balance: 'spot' }, { code: 400 }],
])('nothing starts %s', async (_, scenario, refusal) => {
  const app = await signedIn()
  // The count of running strategies is compared as well, since a start could answer with a refusal
  // and still leave a copy running.
  const running = async () => (await app.get('/api/v1/strategies/my/overview')).data.running_strategy_count
  const before = await running()
  await app.post('/sandbox/scenario', scenario)
  expect(await app.put(LIBRARY, accepted)).toMatchObject({ ...refusal, data: null })
  expect(await running()).toBe(before)
})

// Each row fails for a reason of its own. An amount of 0 isn't above 0, and neither is an entry
// cost of 0. In the unit base, a null amount doesn't fall back on the initial margin, so
// readSettings would accept it as a draft and the start itself has to refuse it. 10.5 contracts
// are above 0 but not whole, and a leverage of 2.5 isn't a whole number.
test.each([
  { order_quantity_value: 0 },
  { order_quantity_unit: 'base', order_quantity_value: null },
  { order_input_mode: 'cost', entry_cost: 0 },
  { order_quantity_unit: 'contracts', order_quantity_value: 10.5 },
  { leverage: 2.5 },
])('nothing starts with %j', async (order) => {
  const app = await signedIn()
  expect(await app.put(LIBRARY, { ...accepted, ...order })).toMatchObject({ code: 422 })
})

test("another user's strategy starts only with its risk accepted, its code redeemed, and as its author wants it", async () => {
  const app = await signedIn()
  const S = '/api/v1/strategies'
  const refusal = { code: 400, data: null }
  // Three refusals precede the code: a start without the accepted risk, one with it, and a new
  // strategy that names this one as its template. The last closes the way around the code.
  expect(await app.put(`${S}/3003`, {})).toMatchObject(refusal)
  expect(await app.put(`${S}/3003`, accepted)).toMatchObject(refusal)
  expect(await app.post(`${S}/`, { name: 'Copy', template_id: '3003' })).toMatchObject(refusal)
  await app.post('/api/v1/strategy-marketplace/3003/redeem', { code: 'Harbour7' })
  expect(await app.put(`${S}/3003`, accepted)).toMatchObject({ data: { forked_from_id: '3003' } })

  expect((await app.get(`${S}/3004`)).data.locked_fields).toContain('leverage')
  // A locked field is compared as text with the author's value, and a different one is refused.
  // The take profit of the next call isn't locked, so that start goes through.
  expect(await app.put(`${S}/3004`, { ...accepted, leverage: 50 })).toMatchObject({ code: 422 })
  expect(await app.put(`${S}/3004`, { ...accepted, take_profit_pct: 5 })).toMatchObject({ code: 0 })
  // Without the flag of a start, it would be an edit of something that isn't the user's.
  expect(await app.put(LIBRARY, {})).toMatchObject({ code: 20004 })
})

test('starting a library strategy runs a copy, whose profit follows the market and stays after it is gone', async () => {
  // Only Date is faked. Real timers and promises go on working, so the awaited calls still finish.
  vi.useFakeTimers({ toFake: ['Date'] })
  const app = await signedIn()
  const { data } = await app.put(LIBRARY, { ...accepted, leverage: 3 })
  expect(data).toMatchObject({ forked_from_id: '2001', status: 'active', leverage: 3 })
  expect(data.follow_summary).toMatchObject({
    return_7d: expect.any(Number),
    win_rate_7d: expect.any(Number),
  })

  const copy = `/api/v1/strategies/${String(data.id)}`
  // Three days in milliseconds, enough for the copy to open and close trades of its own.
  vi.advanceTimersByTime(3 * 86_400_000)
  await app.signIn()
  const traded = (await app.get(copy)).data
  expect(traded.total_trade_count).toBeGreaterThan(5)

  const total = async () => Number((await app.get('/api/v1/exchange/weex/usdt-balance')).data.total_usdt)
  await app.post(`${copy}/stop`)
  // Taken after the stop, so that the deletion is all that happens between the two totals. They
  // may differ by less than 0.05, since the profit of a deleted strategy still counts towards the
  // account.
  const stopped = await total()
  expect((await app.call('DELETE', copy, {})).code).toBe(0)
  expect((await app.get(copy)).code).toBe(404)
  expect(await total()).toBeCloseTo(stopped, 1)
})

test('a range grid of the library starts as a copy of its own, with the limits that the user has saved', async () => {
  const app = await signedIn()
  const { items } = (await app.get('/api/v1/strategies/library?tab=square&category=grid_range')).data
  const grid = `/api/v1/strategies/${(items as { id: string }[])[0].id}`
  const { profile, config_hash } = (await app.get(`${grid}/range-grid`)).data as {
    profile: { account: object }
    config_hash: string
  }
  const account = { ...profile.account, margin_limit: '250' }
  const changed = { profile: { ...profile, account }, expected_config_hash: config_hash }
  expect((await app.put(`${grid}/range-grid`, changed)).code).toBe(0)
  // The first save changes the configuration, so the hash sent with it is outdated. Sending the
  // same body again has to end in a conflict instead of overwriting what was saved in between.
  expect((await app.put(`${grid}/range-grid`, changed)).code).toBe(409)
  const { id } = (await app.post(`${grid}/range-grid/start`)).data

  expect((await app.get(grid)).data.user_run_status).toBe('active')
  const copy = (await app.get(`/api/v1/strategies/${String(id)}/range-grid`)).data
  expect(copy.profile).toMatchObject({ account: { margin_limit: '250' } })
})

test('a range grid is tried on the candles that come with the call', async () => {
  const app = await signedIn()
  const run = (bars: object[]) => app.post('/api/v1/strategies/7008/range-grid/backtest', { bars })
  // Up and down between 100 and 110.
  const prices = Array.from({ length: 60 }, (_, at) => 105 + 4 * Math.sin(at))
  // The closes swing between 101 and 109, so with 1 added and taken away, highs and lows stay
  // within 100 and 110. A close is sent as text, a high and a low as numbers.
  const bars = prices.map((close) => ({ high: close + 1, low: close - 1, close: String(close) }))
  const { data } = await run(bars)
  const [net, fees, cycles] = [data.realized_net, data.total_fees, data.closed_cycles].map(Number)
  expect(cycles).toBeGreaterThan(3)
  expect(net).toBeGreaterThan(fees!)
  // The same candles must give the same result, so nothing in the trial may depend on chance or on
  // earlier calls. Five candles are too few and are refused.
  expect((await run(bars)).data).toEqual(data)
  expect((await run(bars.slice(0, 5))).code).toBe(422)
})

test("nobody reaches another user's strategy", async () => {
  const app = await signedIn()
  await app.post('/api/v1/auth/send-sms-code', { phone: '13700137000', action: 'login' })
  const { data } = await app.post('/api/v1/auth/sms-login', { phone: '13700137000', code: '123456' })
  // From here on, the client sends the token of the second user, who owns no strategies.
  app.use(String(data.access_token))
  expect((await app.get('/api/v1/strategies/')).data.items).toEqual([])
  for (const answer of [
    await app.get('/api/v1/strategies/7001'),
    await app.post('/api/v1/strategies/7001/stop'),
  ]) {
    expect(answer).toMatchObject({ code: 20004, data: null })
  }
})

const saying = (text: string) => ({ code: 1, msg: expect.stringContaining(text) })

test('a running strategy keeps its leverage, and all that run on one pair have the same', async () => {
  const app = await signedIn()
  const S = '/api/v1/strategies'
  expect(await app.put(`${S}/7001`, { leverage: 7 })).toMatchObject(saying('策略运行中不允许修改'))
  expect(await app.put(`${S}/7001`, { stop_loss_pct: 2 })).toMatchObject({ code: 0 })
  const { data } = await app.post(`${S}/`, { name: 'Twin', symbol: 'BTC/USDT', leverage: 5 })
  // The very change that is refused here passes once 7001 is paused, which shows that only running
  // strategies count for the conflict.
  expect(await app.put(`${S}/${data.id}`, { leverage: 7 })).toMatchObject(saying('策略配置冲突：'))
  await app.post(`${S}/7001/pause`)
  expect(await app.put(`${S}/${data.id}`, { leverage: 7 })).toMatchObject({ code: 0 })
})
