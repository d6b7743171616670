import { getUserId } from '@/session/userInfo'
import { belongsToUser } from '@/session/userState'
import { BusinessError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { sendOrFind } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { readOwnRunStatus } from '@/strategy/card/runStatus'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import type { StartSettings } from './loadStartSettings'
import { summarizeStart, type StartSuccessSummary } from './startSummary'

/** Strategies whose last start got no answer: they may run all the same. */
const unanswered = new Set<string>()
belongsToUser(() => unanswered.clear())

/**
 * Starts nothing twice: where the answer is lost, the service is asked whether the strategy runs, now or before the
 * next try.
 */
export async function startForSure(
  id: string,
  settings: StartSettings,
  send: () => Promise<StartSuccessSummary>,
): Promise<StartSuccessSummary> {
  const started =
    (unanswered.has(id) && (await findRun(id, settings))) || (await sendStart(id, settings, send))
  unanswered.delete(id)
  tellStrategyChange({ id, status: 'active' })
  return started
}

async function sendStart(
  id: string,
  settings: StartSettings,
  send: () => Promise<StartSuccessSummary>,
): Promise<StartSuccessSummary> {
  unanswered.add(id)
  try {
    return await sendOrFind(send, () => findRun(id, settings))
  } catch (error) {
    if (error instanceof BusinessError) unanswered.delete(id)
    // Its lists may know more.
    tellStrategyChange({ id })
    throw error
  }
}

async function findRun(id: string, settings: StartSettings): Promise<StartSuccessSummary | null> {
  const row = unwrapData(await strategyApi.getDetail(id))
  if (readOwnRunStatus(row, getUserId()) !== 'active') return null
  return summarizeStart(id, settings, fieldsOf(row).record('metrics'))
}
