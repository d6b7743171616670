import { CallError } from '@/api/failure'
import { $tr } from '@/locale'
import type { StrategyConfigForm } from '@/strategy/settings/form'
import { hasOrderPercent } from '@/strategy/settings/orderSize'
import { resolvePercentOrderAmount } from '@/strategy/settings/percentSizing'
import { validateStartForm } from '@/strategy/settings/startForm'
import type { StartPlan } from './startPlan'
import type { ReadyStart } from './startStrategy'

/**
 * Writes into a form what a share of the balance comes to. Returns why the form can't start, as a text for the user, or
 * null. An empty account is no reason: then there is no amount yet.
 */
export async function sizeOrders(form: StrategyConfigForm): Promise<string | null> {
  const wrongShare = await resolvePercentOrderAmount(form, { mayBeEmpty: true })
  if (wrongShare) return wrongShare
  const { order } = form
  const isUnsized = hasOrderPercent(order.percent) && !order.amount
  return validateStartForm(isUnsized ? { ...form, order: { ...order, amount: '1' } } : form)
}

/**
 * For a plan whose orders may be a share of the balance. If the user comes back from elsewhere, `renew` says what that
 * comes to by now. What nobody could say of an empty account shows before anything starts.
 */
export function followShare(
  plan: StartPlan,
  form: StrategyConfigForm,
  startWith: (form: StrategyConfigForm) => ReadyStart,
): StartPlan {
  const { amount, percent } = form.order
  const start = startWith(form)
  if (!hasOrderPercent(percent)) return { ...plan, form, start }

  async function renew(): Promise<StartPlan | null> {
    const now = { ...form }
    const problem = await resolvePercentOrderAmount(now)
    if (problem) throw new CallError(problem)
    return now.order.amount === amount ? null : followShare(plan, now, startWith)
  }
  const showFirst = async (isWanted: () => boolean) =>
    (await start.lookAgain?.(isWanted)) ?? { plan: withNews(await renew()) }
  return { ...plan, form, renew, start: amount ? start : { ...start, lookAgain: showFirst } }
}

const withNews = (plan: StartPlan | null) =>
  plan ? { ...plan, news: $tr('strategy_start_share_known') } : undefined
