import { shallowRef, watch } from 'vue'
import { usePage } from '@/platform/pages'
import { daysOf, type DayRange } from './dayRange'

/**
 * A page's range and its days. After midnight, "today" becomes the new day as soon as the page shows again or is
 * renewed.
 */
export function useDayRange(initial: DayRange) {
  const page = usePage()
  const range = shallowRef(initial)
  const days = shallowRef(daysOf(initial))
  const renew = () => void (days.value = daysOf(range.value))
  watch(range, renew, { flush: 'sync' })
  page.onShow(renew)
  page.onRefresh(renew)
  return { range, days }
}
