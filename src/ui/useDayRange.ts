import { computed, shallowRef, watch } from 'vue'
import { startOfDayUtc8 } from '@/platform/days'
import { usePage } from '@/platform/pages'
import { daysOf, type DayRange } from './dayRange'

/**
 * A page's range and its days. After midnight, "today" becomes the new day as soon as the page shows again, is renewed
 * or gets another range, and at once when the service's clock turns out to show another day than the phone's. A page
 * that renews itself calls `renew`.
 */
export function useDayRange(initial: DayRange) {
  const page = usePage()
  const range = shallowRef(initial)
  const today = shallowRef(startOfDayUtc8())
  const renew = () => void (today.value = startOfDayUtc8())
  watch([range, () => startOfDayUtc8()], renew, { flush: 'sync' })
  page.onShow(renew)
  page.onRefresh(renew)
  return { range, today, days: computed(() => daysOf(range.value, today.value)), renew }
}
