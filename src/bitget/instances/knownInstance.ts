import { fieldsOf } from '@/api/fields'
import { compactBody } from '@/api/reply'
import { forgetSeen, noteFirstSeen, noteSeen, seenSettings } from '@/strategy/record/seenSettings'
import { readInstance, type BitgetInstance } from './instance'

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
    ...(isOwnMove(card) && { credentialId: card.credentialId }),
    record: { ...card.record, ...record },
  }
}

/** For lists and pages that load it again by themselves. */
export const noteFirstMet = (instances: readonly BitgetInstance[]) =>
  noteFirstSeen(instances.map(({ id, record }) => ({ id: keyOf(id), row: record })))

export const forgetInstance = ({ id }: BitgetInstance) => forgetSeen(keyOf(id))

/** The user has started it, or saved it, with these settings. */
export const noteAgreed = ({ id, record }: BitgetInstance) =>
  noteSeen(keyOf(id), { ...record, moved_to: undefined })

/** The user starts it on another account. It may get there even if nobody hears of it, or if the start then fails. */
export const noteMove = (id: string, credentialId: unknown) =>
  noteSeen(keyOf(id), { moved_to: String(credentialId) })

/** Whether the user himself has moved it to the account where it is now. */
export const isOwnMove = ({ id, credentialId }: Pick<BitgetInstance, 'id' | 'credentialId'>): boolean =>
  credentialId !== '' && fieldsOf(seenSettings(keyOf(id))).id('moved_to') === credentialId
