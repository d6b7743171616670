import { computed, readonly, ref, watchEffect, type ComputedRef } from 'vue'
import { $tr } from '@/locale'
import { usePage } from '@/platform/pages'
import { steadyNow } from '@/platform/steadyClock'
import { useTicker } from '@/ui/useTicker'
import { marketQuotes } from './quotes'

const UNITS = [
  ['hours', 3_600_000],
  ['minutes', 60_000],
  ['seconds', 1000],
] as const

/** "2 min": how long ago the last news came. */
export function ageText(age: number): string {
  const [name, size] = UNITS.find(([, size]) => age >= size) ?? UNITS[2]
  return $tr(`market_age_${name}`, { n: Math.floor(age / size) })
}

/** In ms. After a page comes back, it has this long to ask again before it calls a price old. */
const RENEWAL_MS = 5000

/**
 * How old a price is, in ms, once nothing has confirmed it for `limit` ms; 0 until then. In a quiet market, prices
 * that stay the same are confirmed too.
 */
export function usePriceAge(heardAt: () => number, limit: number): ComputedRef<number> {
  const clock = useTicker()
  let shownAt = 0
  usePage().onShow(() => (shownAt = steadyNow()))
  return computed(() => {
    const now = clock.value
    const age = now - heardAt()
    return heardAt() && age >= limit && now - shownAt >= RENEWAL_MS ? age : 0
  })
}

const LIST_LIMIT_MS = 60_000

const areOld = ref(false)
/** Whether the prices in lists are old: then they lose their colours. */
export const listPricesAreOld = readonly(areOld)

/** How old the prices of a list are, once that is worth mentioning. */
export function useListAge(): ComputedRef<number> {
  const age = usePriceAge(() => marketQuotes().heardAt, LIST_LIMIT_MS)
  watchEffect(() => (areOld.value = age.value > 0))
  return age
}
