import { readList } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { normalizeStrategyCard } from '@/strategy/record/card'

/** The names of what the user runs at WEEX. */
export async function fetchRunningNames(): Promise<string[]> {
  const rows = readList(await strategyApi.getMine({ status: 'active', page: 1, size: 50 }))
  return rows.map((row) => normalizeStrategyCard(row, 'mine').title)
}
