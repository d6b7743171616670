import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import type { StartPlan } from './startPlan'

type Choice = 'start' | 'editor'

/**
 * Shows what is about to start, and waits for what the user chooses: once each time it asks, so that a second tap does
 * nothing. Closed in any other way, or gone with its page, it gives no choice.
 */
export function useStartConfirmation() {
  const plan = shallowRef<StartPlan | null>(null)
  const open = ref(false)
  const settle = shallowRef<(choice?: Choice) => void>()

  function choose(choice?: Choice) {
    settle.value?.(choice)
    settle.value = undefined
  }

  function ask(next: StartPlan) {
    plan.value = next
    open.value = true
    return askAgain()
  }

  const askAgain = () =>
    new Promise<Choice | undefined>((resolve) => {
      if (open.value) settle.value = resolve
      else resolve(undefined)
    })

  function close() {
    open.value = false
    choose()
  }
  watch(open, (isOpen) => isOpen || close())
  onScopeDispose(close, true)

  /** What the user has chosen is being done. */
  const isActing = computed(() => open.value && !settle.value)
  return reactive({ plan, open, isActing, ask, askAgain, choose })
}
