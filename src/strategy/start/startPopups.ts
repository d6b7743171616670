import { inject, provide, ref, shallowRef, type InjectionKey } from 'vue'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { useRiskConfirm } from '@/strategy/risk/useRiskConfirm'
import type { StartSuccessSummary } from './startSave'

const popupsKey: InjectionKey<ReturnType<typeof provideStartPopups>> = Symbol('start popups')

/** What comes over a page while a strategy starts. The page places `StartPopups` once, which shows it. */
export function provideStartPopups() {
  const { visible } = usePage()
  const summary = shallowRef<StartSuccessSummary | null>(null)
  const succeeded = ref(false)

  function showSuccess(data: StartSuccessSummary) {
    summary.value = data
    succeeded.value = true
    // Who looks at another tab finds the popup when he comes back.
    if (!visible.value) toast('strategy_start_success_title')
  }

  const popups = { ...useRiskConfirm(), summary, succeeded, showSuccess }
  provide(popupsKey, popups)
  return popups
}

export function useStartPopups() {
  const popups = inject(popupsKey)
  if (!popups) throw new Error('useStartPopups() needs provideStartPopups() above it')
  return popups
}
