import { useWeexConnection } from '@/account/weexConnection'
import { fetchWeexSnapshot } from '@/account/records/snapshot'
import { isWeexAuthExpired } from '@/api/failure'

interface OpenPositions {
  /** Null without a connected account, because then it isn't known. */
  count: number | null
  /** What each strategy holds, in USDT. */
  values: ReadonlyMap<string, number> | null
}

const UNKNOWN: OpenPositions = { count: null, values: null }

export async function fetchOpenPositions(how?: { force: boolean }): Promise<OpenPositions> {
  const weex = useWeexConnection()
  await weex.load()
  if (weex.status !== 'connected') return UNKNOWN

  const snapshot = await fetchWeexSnapshot(how).catch((error: unknown) => {
    // If the authorisation has ended, trying again doesn't help.
    if (isWeexAuthExpired(error)) return null
    throw error
  })
  if (!snapshot) return UNKNOWN
  const values = new Map<string, number>()
  for (const { strategyId, value } of snapshot.positions) {
    if (strategyId) values.set(strategyId, (values.get(strategyId) ?? 0) + value)
  }
  return { count: snapshot.positions.length, values }
}
