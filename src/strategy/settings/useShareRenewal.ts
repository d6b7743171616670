import { ref, watch } from 'vue'
import { usePage } from '@/platform/pages'
import type { StrategyConfigForm } from './form'
import { resolvePercentOrderAmount } from './percentSizing'

interface RenewalOptions {
  /** The form is at the step from which it is sent. */
  isLast: () => boolean
  /** What is shown is being sent, or nobody has changed the amount that the service has. */
  isFixed: () => boolean
}

/** At the last step, says what a share of the balance comes to now: users may get there a day after they chose it. */
export function useShareRenewal(form: StrategyConfigForm, { isLast, isFixed }: RenewalOptions) {
  /** Why it comes to nothing. */
  const problem = ref('')

  async function renew(): Promise<void> {
    const { order } = form
    const renewed = { ...form }
    const reason = await resolvePercentOrderAmount(renewed)
    problem.value = reason ?? ''
    if (reason === null && form.order === order && !isFixed()) form.order = renewed.order
  }

  const renewLast = () => isLast() && !isFixed() && renew()
  usePage().onShow(renewLast)
  watch(isLast, renewLast, { immediate: true })
  return { problem, renew }
}
