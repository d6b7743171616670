import { inTime } from '@/api/inTime'
import { normalizeStrategyCard } from './card'
import { findStrategyCard } from './fetchStrategy'

/** In ms. The settings before a start wait for this. */
const PATIENCE = 3000

/**
 * The leverage behind the results that have led a user to one of his strategies, such as 3x; "" if nobody knows. A copy
 * was tested as the strategy that it was copied from.
 */
export async function fetchTestedLeverage(row: object): Promise<string> {
  const { templateId, forkedFrom, testedLeverage } = normalizeStrategyCard(row)
  const asked = findStrategyCard(forkedFrom?.strategy_id || templateId || '')
  const original = await inTime(asked, PATIENCE).catch(() => undefined)
  return original?.testedLeverage || testedLeverage
}
