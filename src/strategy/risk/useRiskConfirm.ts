import { ref, watch } from 'vue'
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
  const asking = ref(false)
  let answer: ((accepted: boolean) => void) | undefined

  /** Whether the strategy may start. */
  async function confirmRisk(strategy: RiskyStrategy): Promise<boolean> {
    if (!needsRiskConfirm(strategy)) return true
    asking.value = true
    const accepted = await new Promise<boolean>((resolve) => (answer = resolve))
    if (accepted) markRiskConfirmed(strategy)
    return accepted
  }

  // Runs after `accept`, which then has answered already.
  watch(asking, (open) => open || answer?.(false))

  return { asking, accept: () => answer?.(true), confirmRisk }
}
