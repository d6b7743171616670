import { storeForUser } from '@/account/userState'
import { readJson } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { switchTab } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { StartSuccessSummary } from './startSave'

/** A success that another page than the one of its start tells of. */
const KEY = 'strategy.startSuccessPending'

export async function showSuccessOnPlaza(summary: StartSuccessSummary): Promise<void> {
  storeForUser(KEY, summary)
  await switchTab('/pages/strategy/index')
}

/** Gives it once. */
export function takePendingSuccess(): StartSuccessSummary | null {
  const summary = readJson(storage.get(KEY))
  storage.remove(KEY)
  return isPlainObject(summary) ? (summary as StartSuccessSummary) : null
}
