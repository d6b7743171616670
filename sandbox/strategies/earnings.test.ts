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
  expect(overview).toMatchObject({ today_pnl: lastDays(1), total_pnl: lastDays(92) })
  expect(days.some(({ value }) => value < 0)).toBe(true)
  expect(days.some(({ value }) => value === 0)).toBe(true)

  const [from, to] = [days.at(-20)!.date, days.at(-1)!.date]
  const { data: assets } = await get<Assets>(
    `/api/v1/exchange/weex/assets?include_contract_pnl=true&pnl_start_date=${from}&pnl_end_date=${to}`,
  )
  const worth = assets.contract_pnl.daily_asset_stats
  expect(worth.map(({ date }) => date)).toEqual(days.slice(-20).map(({ date }) => date))
  expect(worth.at(-1)!.value).toBe(assets.total_usdt)
  expect(round(Number(worth[9]!.value) - Number(worth[8]!.value))).toBe(days.at(-11)!.value)
})
