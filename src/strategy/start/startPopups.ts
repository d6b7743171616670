import { inject, onMounted, provide, ref, shallowRef, watch, type InjectionKey } from 'vue'
import { useJoinStep } from '@/activity/campaignJoin'
import { usePage } from '@/platform/pages'
import { notePopup } from '@/platform/pageStack'
import { fetchAhead } from '@/platform/system'
import { useAccessStep } from '@/strategy/access/useAccessStep'
import { whileBusy } from '@/strategy/record/busyCards'
import type { StrategyCard } from '@/strategy/record/card'
import { useRiskConfirm } from '@/strategy/risk/useRiskConfirm'
import { useStartConfirmation } from './startConfirmation'
import type { StartSuccessSummary } from './startSummary'

export type StartPopups = ReturnType<typeof provideStartPopups>
const popupsKey: InjectionKey<StartPopups> = Symbol('start popups')

/** For a page on which strategies start. The page places `StartPopups` once, which shows all of this. */
export function provideStartPopups() {
  onMounted(() => fetchAhead(() => import('./leverageConflict')))
  const { id: pageId, visible } = usePage()
  const campaign = useJoinStep()
  const risk = useRiskConfirm()
  const access = useAccessStep()
  const confirmation = useStartConfirmation()
  const summary = shallowRef<StartSuccessSummary | null>(null)
  const succeeded = ref(false)
  const starting = ref(false)

  // From the first check to the end, nothing else may open by itself, not even between two questions.
  watch(
    () => starting.value || succeeded.value,
    (busy, _before, onCleanup) => {
      if (busy) onCleanup(notePopup(pageId))
    },
  )

  /** Until a start has ended, no tap on this or another card starts anything: a second start would buy twice. */
  async function oneAtATime(card: StrategyCard, start: () => Promise<boolean>): Promise<boolean> {
    if (starting.value) return false
    starting.value = true
    let runs = false
    try {
      await whileBusy(card, async () => void (runs = await start()))
    } finally {
      starting.value = false
    }
    return runs
  }

  const popups = { visible, campaign, risk, access, confirmation, summary, succeeded, oneAtATime }
  provide(popupsKey, popups)
  return popups
}

export function useStartPopups(): StartPopups {
  const popups = inject(popupsKey)
  if (!popups) throw new Error('useStartPopups() needs provideStartPopups() above it')
  return popups
}
