import { compactBody } from '@/api/reply'
import { forgetSeen, noteFirstSeen, noteSeen, seenSettings } from '@/strategy/record/seenSettings'
import { readInstance, type BitgetInstance } from './instance'
import type { StartBody } from './startAccount'

/** Among those of all strategies, whose ids may be the same. */
const keyOf = (id: string) => `bitget ${id}`

/** An instance as the user knows it, which is more than its card has: see `seenSettings`. */
export function asKnown(card: BitgetInstance): BitgetInstance {
  const record = seenSettings(keyOf(card.id)) as BitgetInstance['record'] | undefined
  if (!record) return card
  const { credentialId, symbol, timeframe, leverage } = readInstance(record)
  return {
    ...card,
    ...compactBody({ credentialId, symbol, timeframe, leverage }),
    record: { ...card.record, ...record },
  }
}

/** For lists and pages that load it again by themselves. */
export const noteFirstMet = (instances: readonly BitgetInstance[]) =>
  noteFirstSeen(instances.map(({ id, record }) => ({ id: keyOf(id), row: record })))

export const forgetInstance = ({ id }: BitgetInstance) => forgetSeen(keyOf(id))

/** The user has started it, or saved it, with these settings. */
export const noteAgreed = ({ id, record }: BitgetInstance) => noteSeen(keyOf(id), record)

/** He has started it on another account. */
export const noteMove = ({ id }: BitgetInstance, { credential_id }: StartBody) =>
  noteSeen(keyOf(id), compactBody({ credential_id }))
