import { onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { dialogs } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { hasPopup } from '@/platform/pageStack'

const queue = shallowRef<readonly Ref<boolean>[]>([])

/**
 * For a popup that comes by itself: after `greet()` it opens as soon as its page shows and nothing else is open
 * there, one greeting after the other.
 */
export function useGreeting() {
  const { id, visible } = usePage()
  const show = ref(false)

  const leave = () => {
    queue.value = queue.value.filter((other) => other !== show)
  }
  const isFree = () => visible.value && !hasPopup(id) && !dialogs.loading && dialogs.questions.length === 0
  const isNext = () => queue.value[0] === show && isFree()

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
