import { onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { useUncovered } from './useUncovered'

const queue = shallowRef<readonly Ref<boolean>[]>([])

/**
 * For a popup that comes by itself: after `greet()` it opens as soon as its page shows and nothing else is open
 * there, one greeting after the other.
 */
export function useGreeting() {
  const uncovered = useUncovered()
  const show = ref(false)

  const leave = () => {
    queue.value = queue.value.filter((other) => other !== show)
  }
  const isNext = () => queue.value[0] === show && uncovered.value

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
      if (!queue.value.includes(show)) queue.value = [...queue.value, show]
    },
    withdraw() {
      show.value = false
      leave()
    },
  }
}
