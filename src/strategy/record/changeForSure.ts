import { isRefusal } from '@/api/lostAnswer'
import { sendForSure } from '@/api/sendForSure'
import { fetchRunStatus } from './fetchRunStatus'
import { tellStrategyChange, type StrategyChange } from './strategyChanges'

type Status = NonNullable<StrategyChange['status']>

/** What users call the change that leads to a status. */
const DEEDS: Partial<Record<Status, string>> = {
  active: 'strategy_detail_pages_text25',
  paused: 'strategy_index_pages_text15',
  deleted: 'common.delete',
}

/** For a lost answer: whether one of the user's own strategies has this status; null if it has another. */
export async function findStatus<Wanted extends Status>(id: string, wanted: Wanted): Promise<Wanted | null> {
  const status = await fetchRunStatus(id)
  // Each of them has one.
  if (!status) throw new Error('no status')
  return status === wanted ? wanted : null
}

/** Resolves once one of the user's own strategies has the status. */
export async function reachStatus(
  id: string,
  status: Status,
  send: () => Promise<unknown>,
  what = DEEDS[status] ?? '',
): Promise<void> {
  const find = () => findStatus(id, status)
  try {
    await sendForSure<unknown>({ what }, send, find)
  } catch (error) {
    // It is also refused if an earlier tap or another phone has done it.
    if (!isRefusal(error) || !(await find().catch(() => null))) throw error
  }
}

/**
 * Changes the status of one of the user's own strategies, and reports only what has really happened: if the answer is
 * lost, the service is asked for the status.
 */
export async function changeForSure(id: string, status: Status, send: () => Promise<unknown>): Promise<void> {
  try {
    await sendForSure<unknown>({ what: DEEDS[status] ?? '' }, send, () => findStatus(id, status))
    tellStrategyChange({ id, status })
  } catch (error) {
    // It may have worked anyway, and show later.
    tellStrategyChange({ id })
    throw error
  }
}
