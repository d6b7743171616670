import { onScopeDispose, ref, watch } from 'vue'

/**
 * Opens a popup and waits for the user's answer. There is none if the popup is closed in another way, or goes with its
 * page.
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

  // This runs after `answer`, which has settled it by then.
  watch(open, (isOpen) => isOpen || settle?.())
  onScopeDispose(() => settle?.(), true)

  return { open, ask, answer }
}
