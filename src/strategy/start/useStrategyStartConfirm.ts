import { reactive, shallowRef } from 'vue'
import { usePopupAnswer } from '@/ui/usePopupAnswer'
import type { StartPlan } from './startPlan'

/** Shows what is about to start, for the user to agree, to set it up by hand, or to think better of it. */
export function useStrategyStartConfirm() {
  const plan = shallowRef<StartPlan | null>(null)
  const { open, ask: openSheet, answer } = usePopupAnswer<'start' | 'editor'>()

  function ask(next: StartPlan) {
    plan.value = next
    return openSheet()
  }

  return reactive({ plan, open, ask, answer })
}

export type StartConfirmation = ReturnType<typeof useStrategyStartConfirm>
