import { storage } from '@/platform/storage'
import { storeForUser } from '@/session/userState'

/**
 * How the user knows his own strategies, by their ids: as he first met them in this app, or has last agreed to them here,
 * by a start or a save. What a list, a page or a question has merely shown changes nothing.
 */
const KEY = 'seen-settings'
const known = () => (storage.get(KEY) ?? {}) as Record<string, object>

export const seenSettings = (id: string): object | undefined => known()[id]

export function noteSeen(id: string, settings: object): void {
  const all = known()
  storeForUser(KEY, { ...all, [id]: { ...all[id], ...withoutTexts(settings) } })
}

/** Under this name, a strategy's entry filters are among its settings. */
export const filtersOf = (id: string) => `${id} filters`

/** For what a list or a page has loaded: what the user knows already stays as he knows it. */
export function noteFirstSeen(cards: readonly { id: string; row?: object }[]): void {
  const all = known()
  const added = cards.flatMap(({ id, row }) => (row && !all[id] ? [[id, withoutTexts(row)]] : []))
  if (added.length) storeForUser(KEY, { ...all, ...Object.fromEntries(added) })
}

/** For a start with settings that the user has just chosen: the next list has them. */
export function forgetSeen(id: string): void {
  const { [id]: before, ...others } = known()
  if (before) storeForUser(KEY, others)
}

export function forgetStrategy(id: string): void {
  forgetSeen(id)
  forgetSeen(filtersOf(id))
}

/** Its code, labels and figures would fill the storage, and nobody compares them. They replace what was shorter before. */
const withoutTexts = (row: object) =>
  Object.fromEntries(
    Object.entries(row).map(([name, value]) => [name, isSetting(name, value) ? value : undefined]),
  )
const isSetting = (name: string, value: unknown) =>
  /(config|actions)$/.test(name) || (JSON.stringify(value) ?? '').length < 200
