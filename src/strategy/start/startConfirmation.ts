import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { usePage } from '@/platform/pages'
import type { StartPlan } from './startPlan'

type Choice = 'start' | 'editor'

/**
 * Shows what is about to start, and waits for the user's choice. It accepts one choice each time it asks, so a second
 * tap does nothing. If it is closed in another way, or goes with its page, there is no choice.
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

  const isAsking = () => settle.value !== undefined
  // The user may have been away to put money into his account.
  usePage().onShow(async () => {
    const shown = plan.value
    const renewed = isAsking() && (await shown?.renew?.().catch(() => null))
    if (renewed && plan.value === shown && isAsking()) plan.value = renewed
  })
  onScopeDispose(close, true)

  /** The user has chosen, and the app is working on it. */
  const isActing = computed(() => open.value && !settle.value)
  return reactive({ plan, open, isActing, ask, askAgain, choose })
}
