import type { Call } from '../call.ts'
import type { LibraryStrategy } from '../strategies/library.ts'
import { refuseFor } from './accounts.ts'
import { findPlazaStrategy } from './instances.ts'

/** The strategy of the plaza that a call names. */
export function listedStrategy(call: Call): LibraryStrategy {
  const found = findPlazaStrategy(call.params.id)
  if (!found) throw refuseFor('STRATEGY_NOT_LISTED', ['策略不存在或已下架', 'This strategy is not listed'])
  return found
}
