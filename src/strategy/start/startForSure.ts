import { getUserId } from '@/session/userInfo'
import { isTryOpen, sendOnce } from '@/session/sendOnce'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { fetchStrategy } from '@/strategy/card/fetchStrategy'
import { readOwnRunStatus } from '@/strategy/card/runStatus'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import type { StartSettings } from './loadStartSettings'
import { summarizeStart, type StartSuccessSummary } from './startSummary'

const startOf = (id: string) => ['start', id]

/** Whether the answer to an earlier tap was lost: then the next one asks first what has come of it. */
export const isStartOpen = (id: string) => isTryOpen(startOf(id))

/**
 * Never starts anything twice: if the answer is lost, the service is asked whether the strategy is running, now or
 * before the next try.
 */
export async function startForSure(
  id: string,
  settings: StartSettings,
  send: () => Promise<StartSuccessSummary>,
): Promise<StartSuccessSummary> {
  try {
    const started = await sendOnce({ what: startOf(id), send, find: () => findRun(id, settings) })
    tellStrategyChange({ id, status: 'active' })
    return started
  } catch (error) {
    // The lists may find out more when they reload.
    tellStrategyChange({ id })
    throw error
  }
}

async function findRun(id: string, settings: StartSettings): Promise<StartSuccessSummary | null> {
  const row = unwrapData(await fetchStrategy(id))
  if (readOwnRunStatus(row, getUserId()) !== 'active') return null
  return summarizeStart(id, settings, fieldsOf(row).record('metrics'))
}
