import { onScopeDispose, ref, watch } from 'vue'

/**
 * Opens a popup and waits for what the user answers there. Closed in any other way, or gone with its page, it gives
 * no answer.
 */
export function usePopupAnswer<Answer>() {
  const open = ref(false)
  let settle: ((given?: Answer) => void) | undefined

  function ask(): Promise<Answer | undefined> {
    settle?.()
    open.value = true
    return new Promise((resolve) => (settle = resolve))
  }

  function answer(given: Answer) {
    settle?.(given)
    open.value = false
  }

  // Runs after `answer`, which then has settled it already.
  watch(open, (isOpen) => isOpen || settle?.())
  onScopeDispose(() => settle?.(), true)

  return { open, ask, answer }
}
