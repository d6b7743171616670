import type { Call } from '../call.ts'
import type { LibraryStrategy } from '../strategies/library.ts'
import { refuseFor } from './accounts.ts'
import { isListed } from '../strategies/listed.ts'
import { findPlazaStrategy, plazaId, plazaStrategies, type Instance } from './instances.ts'

export const listedInPlaza = (call: Call) =>
  plazaStrategies.filter((strategy) => isListed(call.world, plazaId(strategy)))

/** Whether the plaza still has the strategy behind an instance. */
export const linkOf = (call: Call, { strategy }: Instance) =>
  isListed(call.world, plazaId(strategy)) ? 'linked' : 'missing'

/** The strategy of the plaza that a call names. */
export function listedStrategy(call: Call): LibraryStrategy {
  const id = call.params.id.trim()
  const found = isListed(call.world, id) && findPlazaStrategy(id)
  if (!found) throw refuseFor('STRATEGY_NOT_LISTED', ['策略不存在或已下架', 'This strategy is not listed'])
  return found
}
