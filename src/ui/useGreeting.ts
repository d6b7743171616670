import { onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { useUncovered } from './useUncovered'

/** A greeting whose page is hidden or covered doesn't hold up the others. */
const queue = shallowRef<readonly { uncovered: Readonly<Ref<boolean>> }[]>([])

/**
 * For a popup that opens by itself: after `greet()` it waits until its page shows and nothing else is open there.
 * Greetings come one after the other.
 */
export function useGreeting() {
  const uncovered = useUncovered()
  const show = ref(false)
  const greeting = { uncovered }

  const leave = () => {
    queue.value = queue.value.filter((other) => other !== greeting)
  }
  const isNext = () => queue.value.find((other) => other.uncovered.value) === greeting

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
