import { onScopeDispose, ref, shallowReactive, shallowRef, watch, type Ref } from 'vue'
import { isAtRest } from '@/platform/rest'
import { useInSight } from './useInSight'
import { useUncovered } from './useUncovered'

/** A greeting whose page is hidden or covered doesn't hold up the others. */
const queue = shallowRef<readonly { uncovered: Readonly<Ref<boolean>> }[]>([])
const dangers = shallowReactive(new Set<Readonly<Ref<boolean>>>())

/** For a notice of danger: as long as it is in sight, no greeting opens. */
export function holdGreetings(notice: Readonly<Ref<Element | null>>): void {
  const isInSight = useInSight(notice)
  dangers.add(isInSight)
  onScopeDispose(() => dangers.delete(isInSight))
}

const mayOpen = () => isAtRest.value && ![...dangers].some((isInSight) => isInSight.value)

/**
 * For a popup that opens by itself: after `greet()` it waits until its page shows, nothing else is open there, and the
 * user has touched the app and left it alone for a moment. Greetings come one after the other.
 */
export function useGreeting() {
  const uncovered = useUncovered()
  const show = ref(false)
  const greeting = { uncovered }

  const leave = () => {
    queue.value = queue.value.filter((other) => other !== greeting)
  }
  const isNext = () => mayOpen() && queue.value.find((other) => other.uncovered.value) === greeting

  watch(isNext, (next) => {
    if (next) show.value = true
  })
  watch(show, (open) => {
    if (!open) leave()
  })
  onScopeDispose(leave)

  return {
    show,
    greet() {
      if (!queue.value.includes(greeting)) queue.value = [...queue.value, greeting]
    },
    withdraw() {
      show.value = false
      leave()
    },
  }
}
