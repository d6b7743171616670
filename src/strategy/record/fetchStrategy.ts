import { isMissing, ReplyError, SignInError } from '@/api/failure'
import { currentSession } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { sharedAnswers } from '@/session/sharedAnswer'
import { strategyDeeds } from '@/session/strategyDeeds'
import { isAbsent } from '@/session/userInfo'
import { forgetAccess, lacksAccess } from './accessCode'
import { normalizeStrategyCard, type StrategyCard } from './card'
import { tellStrategyChange } from './strategyChanges'

/**
 * A strategy's record. If the service no longer has it, all screens hear of that. No other call says so: one of its
 * backtests may be missing while the strategy is there.
 */
export async function fetchStrategy(id: string): Promise<unknown> {
  // Without his login, all that is the user's own seems to be missing.
  if (isAbsent()) throw new SignInError()
  const session = currentSession()
  try {
    return await strategyApi.getDetail(id)
  } catch (error) {
    if (lacksAccess(error) && session === currentSession()) forgetAccess(id)
    if (!isMissing(error)) throw error
    if (session === currentSession()) tellStrategyChange({ id, status: 'deleted', elsewhere: true })
    throw new ReplyError(error as ReplyError, $tr('strategy_gone'))
  }
}

/** From its record: most lists leave out who has made a strategy, its risk or the leverage of its test. */
export const strategyCardOf = sharedAnswers(async (id) => normalizeStrategyCard(await fetchStrategy(id)), {
  fresh: 60_000,
  outdatedBy: strategyDeeds,
})

/** For a screen that can do without the strategy. */
export const findStrategyCard = async (id: string): Promise<StrategyCard | undefined> =>
  id
    ? strategyCardOf(id)
        .get()
        .catch(() => undefined)
    : undefined
