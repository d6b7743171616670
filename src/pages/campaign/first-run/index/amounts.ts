import type { Campaign } from '@/activity/campaign'
import { fieldsOf } from '@/api/fields'
import { percentOf } from '@/ui/ProgressBar.vue'

/** How much of the trading fees that the first stage asks for the user has paid. */
export function readFees({ me, terms }: Campaign) {
  const fee = fieldsOf(me.record('fee'))
  const [paid, target] = [fee.number('judged') ?? 0, Number(terms.fee)]
  return {
    paid: fee.line('judged') || '0',
    target: terms.fee,
    isReached: paid >= target,
    percent: percentOf(paid, target),
    isPending: fee.flag('pending'),
  }
}

/** A gain or a loss in the service's own digits. */
export function signedAmount(amount: string): { value: string; tone?: 'up' | 'down' } {
  const number = Number(amount)
  if (!number) return { value: amount || '0' }
  return number > 0 ? { value: `+${amount.replace(/^\+/, '')}`, tone: 'up' } : { value: amount, tone: 'down' }
}
