import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { fetchStrategy } from './fetchStrategy'
import { isRangeGrid } from './rangeGrid'

/** Each kind of strategy has its own editor, and a range grid also starts differently. */
export type StrategyKind = 'range-grid' | 'martingale' | 'other'

export const isMartingale = (engine: string | undefined) => engine?.trim().toLowerCase() === 'martingale'

/** Needs a full record: the rows of lists may not say. */
export function readStrategyKind(row: unknown): StrategyKind {
  const field = fieldsOf(row)
  if (!isMartingale(field.line('engine'))) return 'other'
  return isRangeGrid(field.value('martingale_config')) ? 'range-grid' : 'martingale'
}

export const fetchStrategyKind = async (id: string) => readStrategyKind(unwrapData(await fetchStrategy(id)))
