import { inject, provide, ref, shallowRef, watch, type InjectionKey } from 'vue'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { notePopup } from '@/platform/pageStack'
import { whileBusy } from '@/strategy/card/busyCards'
import type { StrategyCard } from '@/strategy/card/card'
import { useRiskConfirm } from '@/strategy/risk/useRiskConfirm'
import type { StartSuccessSummary } from './startSave'
import type { StartConfirmation } from './useStrategyStartConfirm'

export type StartPopups = ReturnType<typeof provideStartPopups>
const popupsKey: InjectionKey<StartPopups> = Symbol('start popups')

/**
 * What comes over a page while a strategy starts: the page places `StartPopups` once, which shows it. `confirmation`
 * is for a page where the user sees the settings first.
 */
export function provideStartPopups(confirmation?: StartConfirmation) {
  const { id: pageId, visible } = usePage()
  const starting = ref(false)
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

  function showSuccess(data: StartSuccessSummary) {
    summary.value = data
    succeeded.value = true
    // Who looks at another tab finds the popup when he comes back.
    if (!visible.value) toast('strategy_start_success_title')
  }

  const popups = { ...useRiskConfirm(), confirmation, whileStarting, summary, succeeded, showSuccess }
  provide(popupsKey, popups)
  return popups
}

export function useStartPopups(): StartPopups {
  const popups = inject(popupsKey)
  if (!popups) throw new Error('useStartPopups() needs provideStartPopups() above it')
  return popups
}
