import { CallError } from '@/api/failure'
import { storage } from '@/platform/storage'
import { isAbsent } from '@/session/userInfo'
import { storeForUser } from '@/session/userState'
import type { Venue } from '@/session/venue'
import type { UrgentDeed } from '@/strategy/record/busyCards'

/**
 * Something that protects the user's money and wasn't done, because his login had run out. "edit": the strategy was
 * paused for one, and nobody could offer to resume it.
 */
export interface MissedDeed {
  venue: Venue
  deed: UrgentDeed | 'edit'
  /** The strategy's. */
  id: string
  title: string
}

const KEY = 'missed-deeds'

function missedDeeds(): MissedDeed[] {
  const kept = storage.get(KEY)
  return Array.isArray(kept) ? kept : []
}

export const hasMissedDeeds = () => missedDeeds().length > 0

/** It waits for its user, even through a restart of the app. */
export function keepMissedDeed(missed: MissedDeed): void {
  const isOther = ({ deed, id }: MissedDeed) => deed !== missed.deed || id !== missed.id
  if (isAbsent()) storeForUser(KEY, [...missedDeeds().filter(isOther), missed])
}

/** Call it with whatever has kept a deed from being done. */
export function noteMissedDeed(
  failure: unknown,
  venue: Venue,
  deed: UrgentDeed,
  { id, title }: Pick<MissedDeed, 'id' | 'title'>,
): void {
  if (failure instanceof CallError && failure.leadsToLogin) keepMissedDeed({ venue, deed, id, title })
}

export function takeMissedDeeds(): MissedDeed[] {
  const missed = missedDeeds()
  storage.remove(KEY)
  return missed
}
