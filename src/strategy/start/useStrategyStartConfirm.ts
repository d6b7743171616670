import { reactive, shallowRef } from 'vue'
import { usePopupAnswer } from '@/ui/usePopupAnswer'
import type { StartPlan } from './startPlan'
import type { StartSuccessSummary } from './startSummary'

/**
 * Shows what is about to start, until it runs or the user sets it up by hand or thinks better of it. Whoever is sent
 * to the assessment finds it again afterwards.
 */
export function useStrategyStartConfirm() {
  const plan = shallowRef<StartPlan | null>(null)
  const { open, ask: openSheet, answer } = usePopupAnswer<StartSuccessSummary | 'editor'>()

  function ask(next: StartPlan) {
    plan.value = next
    return openSheet()
  }

  return reactive({ plan, open, ask, answer })
}
