import { computed, readonly, ref, type Ref } from 'vue'
import { usePage } from '@/platform/pages'
import { toServiceTime } from '@/platform/serviceTime'
import { steadyNow } from '@/platform/steadyClock'

/** One timer for everything, so that all countdowns change in the same frame. */
const clocks = new Set<Ref<number>>()
let timer: ReturnType<typeof setInterval> | undefined

function tick() {
  const now = steadyNow()
  for (const clock of clocks) clock.value = now
}

/** The time in ms. It changes every second while this page shows, and stands still while it doesn't. */
export function useTicker(): Readonly<Ref<number>> {
  const clock = ref(steadyNow())
  const page = usePage()

  page.onShow(() => {
    clock.value = steadyNow()
    clocks.add(clock)
    timer ??= setInterval(tick, 1000)
  })

  page.onHide(() => {
    clocks.delete(clock)
    if (clocks.size > 0) return
    clearInterval(timer)
    timer = undefined
  })

  return readonly(clock)
}

/** The same by the service's clock, for its days and deadlines. */
export function useServiceTicker(): Readonly<Ref<number>> {
  const clock = useTicker()
  return computed(() => toServiceTime(clock.value))
}
