import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { isRangeGrid } from '@/strategy/settings/rangeGrid'
import { isMartingale } from '@/strategy/start/startConfigUrl'

/** Each kind of strategy has an editor of its own, and a range grid also starts in its own way. */
export type StrategyKind = 'range-grid' | 'martingale' | 'other'

/** From a whole record; the rows of lists may lack what tells it. */
export function readStrategyKind(row: unknown): StrategyKind {
  const field = fieldsOf(row)
  if (!isMartingale(field.line('engine'))) return 'other'
  return isRangeGrid(field.value('martingale_config')) ? 'range-grid' : 'martingale'
}

export const fetchStrategyKind = async (id: string) =>
  readStrategyKind(unwrapData(await strategyApi.getDetail(id)))
