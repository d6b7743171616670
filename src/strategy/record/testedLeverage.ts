import { normalizeStrategyCard } from './card'
import { findStrategyCard } from './fetchStrategy'

/**
 * The leverage behind the results that have led a user to one of his strategies, such as 3x; "" if nobody knows. A copy
 * was tested as the strategy that it was copied from.
 */
export async function fetchTestedLeverage(row: object): Promise<string> {
  const { templateId, forkedFrom, testedLeverage } = normalizeStrategyCard(row)
  const original = await findStrategyCard(forkedFrom?.strategy_id || templateId || '')
  return original?.testedLeverage || testedLeverage
}
