import { computed, reactive } from 'vue'
import { useLoaded } from '@/ui/useLoaded'
import { hasMedal, type RankEntry } from './rankEntry'

/**
 * Reads the records of the strategies in a ranking, which say what its rows leave out. Those without a medal are
 * read when their row comes into sight: give its id to the returned function.
 */
export function useRankRecords(
  places: () => readonly Pick<RankEntry, 'id' | 'rank'>[],
  recordOf: (id: string) => { get: () => Promise<unknown> },
): (id: string) => void {
  const seen = reactive(new Set<string>())
  const wanted = computed(() =>
    places().flatMap((place) => (hasMedal(place) || seen.has(place.id) ? place.id : [])),
  )
  useLoaded(() => Promise.allSettled(wanted.value.map((id) => recordOf(id).get())), {
    when: () => wanted.value.length > 0,
    about: () => wanted.value.join(),
  })
  return (id) => void seen.add(id)
}
