import { bitgetApi } from '@/api/bitget'
import { wasRefused } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import type { InstanceForm } from '../config/record'
import { describeBitgetError } from '../errors'
import { buildInstanceConfigDiff, refusedStep } from './editPayload'
import { fetchInstance, readInstance, type BitgetInstance } from './instance'
import { tellInstanceChange } from './instanceChanges'

interface Edit {
  /** The new settings apply, at once or when it runs again. */
  isStored: boolean
  /** What has gone wrong; "" if nothing has. */
  problem: string
  /** Its state after that, if the service says. */
  now?: BitgetInstance
}

/**
 * Sends only what has changed. The service pauses a running instance for that and resumes it. If that goes wrong, or
 * there is no answer, the instance is loaded to see its state.
 */
export async function applyEdit(instance: BitgetInstance, values: InstanceForm): Promise<Edit> {
  const changes = buildInstanceConfigDiff(values, instance.record)
  const problem = await send(instance, changes)
  if (!problem) return { isStored: true, problem, now: readInstance({ ...instance.record, ...changes }) }
  const now = await fetchInstance(instance.id).catch(() => undefined)
  tellInstanceChange(now ?? instance, now?.status)
  const isStored = now !== undefined && Object.keys(buildInstanceConfigDiff(values, now.record)).length === 0
  return { isStored, problem: isStored && now.status === instance.status ? '' : problem, now }
}

/** Returns what has gone wrong. */
async function send({ id, status }: BitgetInstance, body: object): Promise<string> {
  try {
    const reply = await (status === 'enabled'
      ? bitgetApi.editApplyInstance(id, body)
      : bitgetApi.updateInstance(id, body))
    const refused = refusedStep(unwrapData(reply))
    return refused ? refused.reason || $tr('mine_index_pages_bitgetFormErrorFailed') : ''
  } catch (error) {
    return wasRefused(error)
      ? describeBitgetError(error, $tr('mine_index_pages_bitgetFormErrorFailed'))
      : $tr('bg_edit_lost')
  }
}
