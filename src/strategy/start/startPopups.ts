import { inject, onMounted, provide, ref, shallowRef, watch, type InjectionKey } from 'vue'
import { useJoinStep } from '@/activity/campaignJoin'
import { usePage } from '@/platform/pages'
import { notePopup } from '@/platform/pageStack'
import { fetchAhead } from '@/platform/system'
import { useAccessStep } from '@/strategy/access/useAccessStep'
import { useRiskConfirm } from '@/strategy/risk/useRiskConfirm'
import { useStartConfirmation } from './startConfirmation'
import type { StartSuccessSummary } from './startSummary'
import { useStartTurns } from './useStartTurns'

export type StartPopups = ReturnType<typeof provideStartPopups>
const popupsKey: InjectionKey<StartPopups> = Symbol('start popups')

/** For a page on which strategies start. The page places `StartPopups` once, which shows all of this. */
export function provideStartPopups() {
  onMounted(() => fetchAhead(() => import('./lastSteps')))
  const { id: pageId, visible } = usePage()
  const campaign = useJoinStep()
  const risk = useRiskConfirm()
  const access = useAccessStep()
  const confirmation = useStartConfirmation()
  const summary = shallowRef<StartSuccessSummary | null>(null)
  const succeeded = ref(false)
  const turns = useStartTurns()
  watch(
    () => confirmation.open,
    (isOpen) => isOpen || turns.leave(),
  )

  // From the first check to the end, nothing else may open by itself, not even between two questions.
  watch(
    () => turns.isStarting.value || succeeded.value,
    (busy, _before, onCleanup) => {
      if (busy) onCleanup(notePopup(pageId))
    },
  )

  const popups = { visible, campaign, risk, access, confirmation, summary, succeeded, turns }
  provide(popupsKey, popups)
  return popups
}

export function useStartPopups(): StartPopups {
  const popups = inject(popupsKey)
  if (!popups) throw new Error('useStartPopups() needs provideStartPopups() above it')
  return popups
}
