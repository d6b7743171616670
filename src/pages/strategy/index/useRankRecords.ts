import { computed, reactive } from 'vue'
import { useLoaded } from '@/ui/useLoaded'
import { isOnPodium, type RankEntry } from './rankEntry'

/**
 * Reads the records of the strategies in a ranking, which say what its rows leave out. Below the podium, each is read
 * when its row comes into sight: give its id to the returned function.
 */
export function useRankRecords(
  places: () => readonly Pick<RankEntry, 'id' | 'rank'>[],
  recordOf: (id: string) => { get: () => Promise<unknown> },
): (id: string) => void {
  const seen = reactive(new Set<string>())
  const wanted = computed(() =>
    places().flatMap((place) => (isOnPodium(place) || seen.has(place.id) ? place.id : [])),
  )
  useLoaded(() => Promise.allSettled(wanted.value.map((id) => recordOf(id).get())), {
    when: () => wanted.value.length > 0,
    about: () => wanted.value.join(),
  })
  return (id) => void seen.add(id)
}
