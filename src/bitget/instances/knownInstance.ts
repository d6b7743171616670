import { forgetSeen, noteFirstSeen, noteSeen, seenSettings } from '@/strategy/record/seenSettings'
import type { BitgetInstance } from './instance'

/** Among those of all strategies, whose ids may be the same. */
const keyOf = (id: string) => `bitget ${id}`

/** The record of an instance as the user knows it: see `seenSettings`. */
export const knownRecord = (id: string) => seenSettings(keyOf(id)) as BitgetInstance['record'] | undefined

/** For lists and pages that load it again by themselves. */
export const noteFirstMet = (instances: readonly BitgetInstance[]) =>
  noteFirstSeen(instances.map(({ id, record }) => ({ id: keyOf(id), row: record })))

export const forgetInstance = ({ id }: BitgetInstance) => forgetSeen(keyOf(id))

/** The user sees all of its settings. */
export const noteShown = ({ id, record }: BitgetInstance) => noteSeen(keyOf(id), record)
