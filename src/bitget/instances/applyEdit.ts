import { bitgetApi } from '@/api/bitget'
import { wasRefused } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { buildInstanceConfigDiff, refusedStep } from '../config/payload'
import type { InstanceForm } from '../config/record'
import { describeBitgetError } from '../errors'
import { fetchInstance, type BitgetInstance } from './instance'
import { tellInstanceChange } from './instanceChanges'

interface Edit {
  /** The new settings count, at once or when it runs again. */
  isStored: boolean
  /** Why something has gone wrong; "" where nothing has. */
  problem: string
  /** How it stands after that, as far as the service says. */
  now?: BitgetInstance
}

/**
 * Sends what has changed. The service pauses a running instance for it and lets it run again; when that goes wrong, or
 * no answer comes, the instance itself tells how it stands.
 */
export async function applyEdit(instance: BitgetInstance, values: InstanceForm): Promise<Edit> {
  const problem = await send(instance, buildInstanceConfigDiff(values, instance.record))
  if (!problem) return { isStored: true, problem }
  const now = await fetchInstance(instance.id).catch(() => undefined)
  tellInstanceChange(now ?? instance, now?.status)
  const isStored = now !== undefined && Object.keys(buildInstanceConfigDiff(values, now.record)).length === 0
  return { isStored, problem: isStored && now.status === instance.status ? '' : problem, now }
}

/** Gives what has gone wrong. */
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
