import { inject, provide, ref, shallowRef, watch, type InjectionKey } from 'vue'
import { ensureExchangeConnected, ensureStrategyGuide, ensureTradableBalance } from '@/account/gates'
import { useJoinStep } from '@/activity/campaignJoin'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { notePopup } from '@/platform/pageStack'
import { useAccessStep } from '@/strategy/access/useAccessStep'
import { whileBusy } from '@/strategy/card/busyCards'
import type { StrategyCard } from '@/strategy/card/card'
import { useRiskConfirm } from '@/strategy/risk/useRiskConfirm'
import type { StartSuccessSummary } from './startSummary'
import { useStrategyStartConfirm } from './useStrategyStartConfirm'

export type StartPopups = ReturnType<typeof provideStartPopups>
const popupsKey: InjectionKey<StartPopups> = Symbol('start popups')

/** What comes over a page while a strategy starts: the page places `StartPopups` once, which shows it. */
export function provideStartPopups() {
  const { id: pageId, visible } = usePage()
  const campaign = useJoinStep()
  const risk = useRiskConfirm()
  const access = useAccessStep()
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

  /**
   * What must be in order before a user sets up a start, in this order. Each gate tells him what is missing, and asks
   * nothing that he has answered before.
   */
  async function passGates(card: StrategyCard): Promise<boolean> {
    const gates = [
      ensureStrategyGuide,
      ensureExchangeConnected,
      ensureTradableBalance,
      () => campaign.ensureJoined(card),
      () => risk.confirmRisk(card),
      () => access.ensureAccess(card),
    ]
    for (const pass of gates) {
      // Who has gone elsewhere during a check is not followed by questions.
      if (!(await pass()) || !visible.value) return false
    }
    return true
  }

  /** The start that a page of its own has set up, from the first gate to its success. False when nothing runs. */
  async function startFromPage(
    card: StrategyCard,
    start: () => Promise<StartSuccessSummary | null>,
  ): Promise<boolean> {
    let started: StartSuccessSummary | null = null
    await whileStarting(card, async () => {
      started = (await passGates(card)) ? await start() : null
      if (started) showSuccess(started)
    })
    return started !== null
  }

  function showSuccess(data: StartSuccessSummary) {
    summary.value = data
    succeeded.value = true
    // Who looks at another tab finds the popup when he comes back.
    if (!visible.value) toast('strategy_start_success_title')
  }

  const confirmation = useStrategyStartConfirm()
  const starts = { passGates, whileStarting, startFromPage, showSuccess }
  const popups = { campaign, risk, access, confirmation, summary, succeeded, ...starts }
  provide(popupsKey, popups)
  return popups
}

export function useStartPopups(): StartPopups {
  const popups = inject(popupsKey)
  if (!popups) throw new Error('useStartPopups() needs provideStartPopups() above it')
  return popups
}
