import { inject, provide, ref, shallowRef, watch, type InjectionKey } from 'vue'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { notePopup } from '@/platform/pageStack'
import { whileBusy } from '@/strategy/card/busyCards'
import type { StrategyCard } from '@/strategy/card/card'
import { useRiskConfirm } from '@/strategy/risk/useRiskConfirm'
import { usePopupAnswer } from '@/ui/usePopupAnswer'
import type { StartPlan } from './startPlan'
import type { StartSuccessSummary } from './startSave'

export type StartPopups = ReturnType<typeof provideStartPopups>
const popupsKey: InjectionKey<StartPopups> = Symbol('start popups')

/** What comes over a page while a strategy starts: the page places `StartPopups` once, which shows it. */
export function provideStartPopups() {
  const { id: pageId, visible } = usePage()
  const starting = ref(false)
  const plan = shallowRef<StartPlan | null>(null)
  const { open: confirming, ask, answer } = usePopupAnswer<'start' | 'editor'>()
  const summary = shallowRef<StartSuccessSummary | null>(null)
  const succeeded = ref(false)

  // From the first check to the last word nothing else may open by itself, also between two questions.
  watch(
    () => starting.value || succeeded.value,
    (busy, _before, onCleanup) => {
      if (busy) onCleanup(notePopup(pageId))
    },
  )

  /** One start at a time: until it has ended, a tap on this card or another does nothing. */
  async function whileStarting(card: StrategyCard, start: () => Promise<unknown>): Promise<void> {
    if (starting.value) return
    starting.value = true
    try {
      await whileBusy(card, start)
    } finally {
      starting.value = false
    }
  }

  /** Shows what is about to start. Nothing when the user has thought better of it. */
  function confirmPlan(next: StartPlan) {
    plan.value = next
    return ask()
  }

  function showSuccess(data: StartSuccessSummary) {
    summary.value = data
    succeeded.value = true
    // Who looks at another tab finds the popup when he comes back.
    if (!visible.value) toast('strategy_start_success_title')
  }

  const popups = {
    ...useRiskConfirm(),
    whileStarting,
    plan,
    confirming,
    confirmPlan,
    answer,
    summary,
    succeeded,
    showSuccess,
  }
  provide(popupsKey, popups)
  return popups
}

export function useStartPopups(): StartPopups {
  const popups = inject(popupsKey)
  if (!popups) throw new Error('useStartPopups() needs provideStartPopups() above it')
  return popups
}
