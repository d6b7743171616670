/*
 * Checks that the figures of different endpoints agree: per day, per strategy, per account and
 * over all trades. Each test freezes Date but leaves the timers real, so requests complete while
 * prices stand still, and the clock is moved by hand where time has to pass. The second test
 * compares the same past days across worlds made at different times; the third adds up paged
 * orders and lots itself and holds the reported totals against them.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { visitSandbox } from '../client.ts'
import { round } from '../trading/figures.ts'

interface Analysis {
  summary: { pnl_today: number; pnl_in_last_7_days: number; pnl_in_last_30_days: number }
  daily_pnls: { date: string; value: number }[]
}
interface Assets {
  total_usdt: string
  contract_pnl: { daily_asset_stats: { date: string; value: string }[] }
}

afterEach(() => vi.useRealTimers())

test('what a user has earned adds up, by day, by strategy and in his account', async () => {
  // Prices move with every second.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { get, signIn } = visitSandbox()
  await signIn()
  const { data: overview } = await get('/api/v1/strategies/my/overview')
  const { data: analysis } = await get<Analysis>('/api/v1/strategies/my/pnl-analysis?days=92')
  const { summary, daily_pnls: days } = analysis
  const lastDays = (count: number) => round(days.slice(-count).reduce((sum, { value }) => sum + value, 0))
  expect(summary).toMatchObject({
    pnl_today: lastDays(1),
    pnl_in_last_7_days: lastDays(7),
    pnl_in_last_30_days: lastDays(30),
  })
  expect(overview.today_pnl).toBe(lastDays(1))
  expect(days.some(({ value }) => value < 0)).toBe(true)

  // Both ends count, so this asks for 20 days.
  const [from, to] = [days.at(-20)!.date, days.at(-1)!.date]
  const { data: assets } = await get<Assets>(
    `/api/v1/exchange/weex/assets?include_contract_pnl=true&pnl_start_date=${from}&pnl_end_date=${to}`,
  )
  const worth = assets.contract_pnl.daily_asset_stats
  expect(worth.map(({ date }) => date)).toEqual(days.slice(-20).map(({ date }) => date))
  expect(worth.at(-1)!.value).toBe(assets.total_usdt)
  // The balance of a day minus that of the day before is what the day brought. Index 9 of the last
  // 20 days is the eleventh from the end, since 9 - 20 = -11.
  expect(round(Number(worth[9]!.value) - Number(worth[8]!.value))).toBe(days.at(-11)!.value)
})

const HOUR = 3600_000

/** What the days of December brought at both exchanges, in a new world. */
async function daysSeen(days: number, deleted?: string) {
  const { call, get, signIn } = visitSandbox()
  await signIn()
  if (deleted) await call('DELETE', `/api/v1/strategies/${deleted}`)
  const { data: weex } = await get<Analysis>(`/api/v1/strategies/my/pnl-analysis?days=${days}`)
  const { data: bitget } = await get<{ daily: { day: string; net_pnl: string }[] }>(
    `/api/bg/v1/instances/bgi-1001/stats/daily?days=${days}`,
  )
  const past = [...weex.daily_pnls, ...bitget.daily.map(({ day: date, net_pnl: value }) => ({ date, value }))]
  // Dates in this form sort as text. What is left runs from 5 December to 1 January, 28 days, so
  // the current day, which can still change, and the edge of the range stay out.
  return past.filter(({ date }) => date < '2027-01-02' && date > '2026-12-04')
}

test('a past day stays as it was, whenever a world is made, and when a strategy is deleted', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-02T09:00+08:00') })
  const seen = await daysSeen(30)
  // With one row a day, neither exchange alone could bring more than 28, so this takes rows from
  // both.
  expect(seen.length).toBeGreaterThan(40)
  vi.setSystemTime(Date.now() + 2 * HOUR)
  expect(await daysSeen(30)).toEqual(seen)
  // It is now 17:00 on 3 January at +08:00, a day later than before, so one day more is asked for
  // to reach back as far.
  vi.setSystemTime(Date.now() + 30 * HOUR)
  expect(await daysSeen(31, '7003')).toEqual(seen)
})

/**
 * A value of type never fits wherever a number or a string is expected, so the rows need no casts.
 */
type Row = Record<string, never>

const sum = (values: (number | string)[]) =>
  round(values.reduce<number>((total, it) => total + Number(it), 0))

test('all trades since the first start add up to the figures that count since then', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { get, post, signIn } = visitSandbox()
  await signIn()
  // Its second run counts with the first one.
  await post('/api/v1/strategies/7004/start')
  vi.setSystemTime(Date.now() + 90 * HOUR)
  await signIn()
  await post('/api/v1/strategies/7004/pause')

  // The path has to contain its question mark already, as the page is appended with &.
  const everyPage = async (path: string) => {
    const rows: Row[] = []
    for (let page = 1, more = true; more; page += 1) {
      const { data } = await get<{ items: Row[]; has_more: boolean }>(`${path}&page_size=100&page=${page}`)
      rows.push(...data.items)
      more = data.has_more
    }
    return rows
  }

  const mine = await everyPage('/api/v1/strategies/?')
  for (const { id, total_realized_pnl, total_trade_count } of mine) {
    const orders = await everyPage(`/api/v1/strategies/${id}/orders?days=365`)
    const trades = orders.filter(({ status }) => status !== 'open')
    const total = { id, realized_pnl: sum(trades.map(({ pnl }) => pnl)), total_trade_count: trades.length }
    expect({ id, realized_pnl: total_realized_pnl, total_trade_count }).toEqual(total)
    const { data: report } = await get<{ summary: object }>(`/api/v1/strategies/${id}/performance?window=7d`)
    // The window of 7 days doesn't narrow these figures: they have to match the trades of the
    // whole time.
    expect({ id, ...report.summary }).toMatchObject(total)
  }
  const { data: overview } = await get('/api/v1/strategies/my/overview')
  expect(overview.total_pnl).toBe(sum(mine.map((row) => row.total_realized_pnl)))

  const B = '/api/bg/v1'
  const closed: string[] = []
  for (const { instance_id: id } of await everyPage(`${B}/strategies/mine?`)) {
    const gains = (await everyPage(`${B}/instances/${id}/lots?state=closed`)).map(({ net_pnl }) => net_pnl)
    const { data: stats } = await get(`${B}/instances/${id}/stats?days=366`)
    expect({ ...stats, id, net_pnl: Number(stats.net_pnl) }).toMatchObject({
      id,
      trades: gains.length,
      net_pnl: sum(gains),
    })
    closed.push(...gains)
  }
  const { data: account } = await get(`${B}/portfolio/61/overview`)
  expect(Number(account.total_pnl)).toBe(sum(closed))
})
