import { CallError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import type { RangeGridProfile } from './layout'

export interface RangeGridRecord {
  profile: RangeGridProfile
  /** Identifies this version of the profile. The service refuses a save that is based on another one. */
  hash: string
}

export const fetchRangeGrid = async (id: string) => readRecord(await strategyApi.getRangeGrid(id))

/** The initial settings of a new range grid, and the available coins. */
export async function fetchRangeGridDefaults() {
  const field = fieldsOf(unwrapData(await strategyApi.getRangeGridDefaults()))
  const profile = field.value('profile')
  if (!isProfile(profile)) return undefined
  const symbols = [...field.list('supported_symbols').map(String), ...Object.keys(profile.symbols)]
  return { profile, symbols: [...new Set(symbols)] }
}

export async function saveRangeGrid(
  id: string,
  { profile, hash }: RangeGridRecord,
): Promise<RangeGridRecord> {
  const saved = readRecord(await strategyApi.saveRangeGrid(id, { profile, expected_config_hash: hash }))
  if (!saved) throw new CallError($tr('strategy_range_grid_save_unknown'))
  return saved
}

/** If a grid with the same name and settings already exists, the service returns that one. */
export async function createRangeGrid(
  name: string,
  profile: RangeGridProfile,
): Promise<{ id: string; isNew: boolean }> {
  const field = fieldsOf(unwrapData(await strategyApi.createRangeGrid({ name, profile })))
  const id = field.id('strategy_id')
  if (!id) throw new CallError($tr('strategy_range_grid_create_unknown'))
  return { id, isNew: field.value('created') !== false }
}

function readRecord(reply: unknown): RangeGridRecord | undefined {
  const field = fieldsOf(unwrapData(reply))
  const profile = field.value('profile')
  const hash = field.line('config_hash')
  return isProfile(profile) && hash ? { profile, hash } : undefined
}

const isProfile = (value: unknown): value is RangeGridProfile =>
  isPlainObject(value) &&
  isPlainObject(value.account) &&
  isPlainObject(value.symbols) &&
  Object.values(value.symbols).every(isPlainObject)
