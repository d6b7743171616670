import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { sendOrFind, wasRefused } from '@/api/lostAnswer'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import { buildInstanceConfigDiff, refusedStep } from '../config/payload'
import type { InstanceForm, ServiceRecord } from '../config/record'
import { describeBitgetError } from '../errors'
import { readRun, tellRun } from '../runs'

export interface Edit {
  /** The new settings are in force, or will be once it runs again. */
  isStored: boolean
  /** Why something has gone wrong; "" where nothing has. */
  problem: string
  /** As it stands now; null where the service doesn't say. */
  instance: ServiceRecord | null
}

export const instanceIdOf = (instance: ServiceRecord) => fieldsOf(instance).id('instance_id')

/** "Trend · BTC/USDT". */
export function instanceTitle(instance: ServiceRecord): string {
  const field = fieldsOf(instance)
  const parts = [field.line('display_name', 'name', 'strategy'), pairText(field.line('symbol'))]
  return parts.filter(Boolean).join(' · ')
}

export const isRunning = (instance: ServiceRecord) => readRun(instance.status, '').status === 'active'

/**
 * Sends what has changed. The service pauses a running instance for it and lets it run again; when that goes wrong, or
 * no answer comes, the instance itself tells how it stands.
 */
export async function applyEdit(instance: ServiceRecord, values: InstanceForm): Promise<Edit> {
  const id = instanceIdOf(instance)
  const body = buildInstanceConfigDiff(values, instance)
  let problem: string
  try {
    const reply = isRunning(instance)
      ? await bitgetApi.editApplyInstance(id, body)
      : await bitgetApi.updateInstance(id, body)
    const refused = refusedStep(unwrapData(reply))
    if (!refused) return { isStored: true, problem: '', instance: await readAnew(id) }
    problem = refused.reason || $tr('mine_index_pages_bitgetFormErrorFailed')
  } catch (error) {
    problem = wasRefused(error)
      ? describeBitgetError(error, $tr('mine_index_pages_bitgetFormErrorFailed'))
      : $tr('bg_edit_lost')
  }
  const now = await readAnew(id)
  const isStored = now !== null && Object.keys(buildInstanceConfigDiff(values, now)).length === 0
  const goesOn = isStored && isRunning(now) === isRunning(instance)
  return { isStored, problem: goesOn ? '' : problem, instance: now }
}

/** Lets a paused instance run again; where the answer gets lost, the instance itself tells whether it does. */
export async function resumeInstance(instance: ServiceRecord): Promise<ServiceRecord | null> {
  const id = instanceIdOf(instance)
  const find = async () => {
    const now = await readAnew(id)
    return now && isRunning(now) ? now : null
  }
  return sendOrFind(async () => {
    await bitgetApi.resumeInstance(id)
    return readAnew(id)
  }, find)
}

/** Tells all screens, too. */
async function readAnew(id: string): Promise<ServiceRecord | null> {
  const data = await bitgetApi.getInstanceDetail(id).then(unwrapData, () => null)
  if (!isPlainObject(data) || instanceIdOf(data) !== id) return null
  tellRun(fieldsOf(data).id('bg_strategy_id'), readRun(data.status, id))
  return data
}
