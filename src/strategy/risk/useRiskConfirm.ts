import { usePopupAnswer } from '@/ui/usePopupAnswer'
import { markRiskConfirmed, needsRiskConfirm, type RiskyStrategy } from './riskConfirm'

/**
 * Asks to accept the risk before a strategy trades with real money, once for each user and strategy:
 *
 *     const { asking, accept, confirmRisk } = useRiskConfirm()
 *     if (!(await confirmRisk(strategy))) return
 *
 *     <RiskAgreementSheet v-model="asking" @confirm="accept" />
 */
export function useRiskConfirm() {
  const { open: asking, ask, answer } = usePopupAnswer<true>()

  /** Whether the strategy may start. */
  async function confirmRisk(strategy: RiskyStrategy): Promise<boolean> {
    if (!needsRiskConfirm(strategy)) return true
    if (!(await ask())) return false
    markRiskConfirmed(strategy)
    return true
  }

  return { asking, accept: () => answer(true), confirmRisk }
}
