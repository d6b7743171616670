import { CallError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { isRefusal, wasRefused } from '@/api/lostAnswer'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { sendOnce } from '@/session/sendOnce'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { readOwnRunStatus } from '@/strategy/record/runStatus'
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

/** The reply may only say that it is done. Then the record tells how the grid is now or, if it can't, what was sent. */
export async function saveRangeGrid(
  id: string,
  { profile, hash }: RangeGridRecord,
): Promise<RangeGridRecord> {
  const reply = await strategyApi.saveRangeGrid(id, { profile, expected_config_hash: hash })
  const saved = readRecord(reply) ?? (await fetchRangeGrid(id).catch(() => undefined))
  return saved ?? { profile, hash: fieldsOf(unwrapData(reply)).line('config_hash') || hash }
}

interface CreatedGrid {
  id: string
  isNew: boolean
}

/**
 * If the answer is lost, the grid that was created gets the settings of the next try. If it can't have them, it stays a
 * draft beside the new one.
 */
export const createRangeGrid = (name: string, profile: RangeGridProfile): Promise<CreatedGrid> =>
  sendOnce<CreatedGrid, { sent: RangeGridProfile }>({
    what: ['range-grid', name],
    wish: { what: 'strategy_range_grid_create' },
    look: async () => ({ sent: profile }),
    send: () => create(name, profile),
    async find(known, hangs) {
      // Only another call to create it would tell.
      if (hangs) return null
      const made = await create(name, known.sent).catch((error: unknown) => {
        // The first try was refused too, so there is nothing to find.
        if (!isRefusal(error)) throw error
      })
      const isSame = JSON.stringify(known.sent) === JSON.stringify(profile)
      if (!made || !(isSame || (await takes(made.id, profile)))) {
        known.sent = profile
        return null
      }
      return { id: made.id, isNew: true }
    },
  })

/** Gives a draft other settings. False if it isn't one any more, or can't have them: no grid changes its coin. */
async function takes(id: string, profile: RangeGridProfile): Promise<boolean> {
  if (readOwnRunStatus(unwrapData(await fetchStrategy(id))) !== 'draft') return false
  const record = await fetchRangeGrid(id)
  if (!record || coinsOf(record.profile) !== coinsOf(profile)) return false
  try {
    await saveRangeGrid(id, { ...record, profile })
    return true
  } catch (error) {
    if (wasRefused(error)) return false
    throw error
  }
}

const coinsOf = ({ symbols }: RangeGridProfile) => Object.keys(symbols).join()

/** If a grid with the same name and settings already exists, the service returns that one. */
async function create(name: string, profile: RangeGridProfile): Promise<CreatedGrid> {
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

export const findProfile = (value: unknown) => (isProfile(value) ? value : undefined)

const isProfile = (value: unknown): value is RangeGridProfile =>
  isPlainObject(value) &&
  isPlainObject(value.account) &&
  isPlainObject(value.symbols) &&
  Object.values(value.symbols).every(isPlainObject)
