import { useWeexConnection } from '@/account/weexConnection'
import type { OpenPosition } from '@/account/records/positions'
import { fetchWeexSnapshot } from '@/account/records/snapshot'
import { isWeexAuthExpired } from '@/api/failure'
import { sumPnl } from '@/strategy/record/openPnl'

/** What a strategy holds, in USDT. */
export interface Holding {
  value: number
  /** What it stands at; null if that is unknown for one of its positions. */
  pnl: number | null
}

interface OpenPositions {
  /** Null without a connected account, because then it isn't known. */
  count: number | null
  /** By the strategy's id, for those that hold something. */
  holdings: ReadonlyMap<string, Holding> | null
  /** Changes with what is open, not with its price: one may close while another opens. */
  mark?: string
}

const UNKNOWN: OpenPositions = { count: null, holdings: null }
const NOTHING: Holding = { value: 0, pnl: 0 }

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
  const holdings = new Map<string, Holding>()
  for (const position of snapshot.positions) {
    const { strategyId, value } = position
    const before = holdings.get(strategyId) ?? NOTHING
    if (strategyId) holdings.set(strategyId, { value: before.value + value, pnl: sumPnl([before, position]) })
  }
  return { count: snapshot.positions.length, holdings, mark: snapshot.positions.map(markOf).sort().join() }
}

const markOf = ({ contract, side, strategyId, size, entryPrice }: OpenPosition) =>
  [contract.id || contract.pair, side, strategyId, size, entryPrice].join(' ')

/** Null if nobody knows. */
export const holdingOf = ({ holdings }: OpenPositions, id: string): Holding | null =>
  holdings && (holdings.get(id) ?? NOTHING)
