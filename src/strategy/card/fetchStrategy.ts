import { isMissing, ReplyError } from '@/api/failure'
import { currentSession } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { tellStrategyChange } from './strategyChanges'

/** A strategy's record. If the service no longer has it, all screens hear of that. */
export const fetchStrategy = (id: string) => tellIfGone(id, strategyApi.getDetail(id))

/** For a call about the strategy itself: if one of its backtests is missing, it may still be there. */
export async function tellIfGone<Reply>(id: string, call: Promise<Reply>): Promise<Reply> {
  const session = currentSession()
  try {
    return await call
  } catch (error) {
    if (!isMissing(error)) throw error
    if (session === currentSession()) tellStrategyChange({ id, status: 'deleted', elsewhere: true })
    throw new ReplyError(error as ReplyError, $tr('strategy_gone'))
  }
}
