import { useWeexConnection } from '@/account/weexConnection'
import { exchangeApi } from '@/api/exchange'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'

interface OpenPositions {
  /** Null without a connected account: then nobody knows. */
  count: number | null
  /** What each strategy holds, in USDT. */
  values: ReadonlyMap<string, number> | null
}

export async function fetchOpenPositions(): Promise<OpenPositions | null> {
  const weex = useWeexConnection()
  await weex.load()
  if (weex.status !== 'connected') return { count: null, values: null }

  const positions = fieldsOf(unwrapData(await exchangeApi.getWeexSnapshot())).value('positions')
  if (!Array.isArray(positions)) return null
  const values = new Map<string, number>()
  for (const row of positions) {
    const field = fieldsOf(row)
    const id = field.id('strategy_id')
    const value = field.number('open_value', 'position_value', 'margin', 'position_margin') ?? 0
    if (id) values.set(id, (values.get(id) ?? 0) + value)
  }
  return { count: positions.length, values }
}
