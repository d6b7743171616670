import { useWeexConnection } from '@/account/weexConnection'
import { fetchWeexSnapshot } from '@/account/weexRecords/snapshot'

interface OpenPositions {
  /** Null without a connected account: then nobody knows. */
  count: number | null
  /** What each strategy holds, in USDT. */
  values: ReadonlyMap<string, number> | null
}

export async function fetchOpenPositions(how?: { force: boolean }): Promise<OpenPositions> {
  const weex = useWeexConnection()
  await weex.load()
  if (weex.status !== 'connected') return { count: null, values: null }

  const { positions } = await fetchWeexSnapshot(how)
  const values = new Map<string, number>()
  for (const { strategyId, value } of positions) {
    if (strategyId) values.set(strategyId, (values.get(strategyId) ?? 0) + value)
  }
  return { count: positions.length, values }
}
