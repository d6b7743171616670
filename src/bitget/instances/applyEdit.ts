import { bitgetApi } from '@/api/bitget'
import { CallError } from '@/api/failure'
import { inTime } from '@/api/inTime'
import { unwrapData } from '@/api/reply'
import { sendForSure, UnansweredError, undoneText } from '@/api/sendForSure'
import { $tr } from '@/locale'
import type { InstanceForm } from '../config/record'
import { describeBitgetError } from '../errors'
import { buildInstanceConfigDiff, refusedStep } from './editPayload'
import { fetchInstance, readInstance, type BitgetInstance } from './instance'
import { tellInstanceChange } from './instanceChanges'
import { isPausedInEdit } from './pauseInEdit'

interface Edit {
  /** The new settings apply, at once or when it runs again. */
  isStored: boolean
  /** What has gone wrong; "" if nothing has. */
  problem: string
  /** Its state after that. Nobody knows it if the answer was lost, and the service didn't say more. */
  now?: BitgetInstance
}

export const SAVE = { what: 'mine_index_pages_bitgetFormEditSubmit' }
const FAILED = 'mine_index_pages_bitgetFormErrorFailed'

/** Whether an instance has all of these settings. */
export const isStoredIn = ({ record }: BitgetInstance, values: InstanceForm): boolean =>
  Object.keys(buildInstanceConfigDiff(values, record)).length === 0

/** Rejects if the service doesn't say. */
export async function lookUp(id: string): Promise<BitgetInstance> {
  const now = await fetchInstance(id)
  if (!now) throw new Error('no instance')
  return now
}

/**
 * Sends only what has changed. The service pauses a running instance for that and resumes it. If that goes wrong, or
 * there is no answer, the instance is loaded to see its state.
 */
export async function applyEdit(instance: BitgetInstance, values: InstanceForm): Promise<Edit> {
  const { id, status, record } = instance
  const changes = buildInstanceConfigDiff(values, record)
  const call = status === 'enabled' ? bitgetApi.editApplyInstance : bitgetApi.updateInstance
  let now: BitgetInstance | undefined

  async function send(): Promise<string> {
    const refused = refusedStep(unwrapData(await call(id, changes)))
    return refused ? refused.reason || $tr(FAILED) : ''
  }
  async function find(): Promise<'' | null> {
    now = undefined
    now = await lookUp(id)
    if (now.status !== status && !isPausedInEdit(id))
      throw new Error('paused for the edit, which may take a while')
    return isStoredIn(now, values) ? '' : null
  }

  let problem: string
  let isLost = false
  try {
    problem = await sendForSure(SAVE, send, find)
    if (!problem) return { isStored: true, problem, now: now ?? readInstance({ ...record, ...changes }) }
  } catch (error) {
    problem = describeBitgetError(error, $tr(FAILED))
    const isUnanswered = error instanceof UnansweredError
    if (isUnanswered && !now) {
      tellInstanceChange(instance)
      return { isStored: false, problem }
    }
    // It has stayed paused, and shows by now what has come of the edit.
    if (isUnanswered) problem = undoneText(SAVE)
    isLost = isUnanswered || (error instanceof CallError && error.isUndone)
  }
  now ??= await inTime(lookUp(id), 5000).catch(() => undefined)
  tellInstanceChange(now ?? instance, now?.status)
  const isStored = now !== undefined && isStoredIn(now, values)
  // A lost answer says nothing about why it is still paused.
  return { isStored, problem: isStored && (isLost || now?.status === status) ? '' : problem, now }
}
