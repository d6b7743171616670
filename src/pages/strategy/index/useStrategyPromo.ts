import { shallowRef, watch } from 'vue'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { currentToken } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { formatDate } from '@/platform/time'
import { resultsNote } from '@/strategy/card/cardFigures'
import { openStrategyDetail } from '@/strategy/card/detailPage'
import { findStrategyCard } from '@/strategy/record/fetchStrategy'
import { useGreeting } from '@/ui/useGreeting'

/** A strategy that the service recommends to the user. */
interface StrategyPromo {
  title: string
  subtitle: string
  callToAction: string
  strategyId: string
  /** Where its figures come from. */
  note: string
  /** Identifies the promotion for the service. */
  dismissKey: string
}

export const STRATEGY_PROMO_DATE_KEY = 'strategy.promo.shownDate'

/**
 * Loads a promotion when the page first shows to a signed-in user, and shows at most one a day. It waits until no
 * popup covers the page, because its time would run out unseen.
 */
export function useStrategyPromo() {
  const promo = shallowRef<StrategyPromo | null>(null)
  const { show: isOpen, greet } = useGreeting()
  let isChecked = false

  usePage().onShow(async () => {
    if (isChecked || !currentToken.value) return
    isChecked = true
    if (storage.get(STRATEGY_PROMO_DATE_KEY) === today()) return
    promo.value = await fetchPromo()
    if (promo.value) greet()
  })
  watch(isOpen, (open) => open && storage.set(STRATEGY_PROMO_DATE_KEY, today()))

  function dismiss() {
    isOpen.value = false
    const key = promo.value?.dismissKey
    if (key) strategyApi.dismissPopup(key).catch(() => {})
  }

  function follow() {
    dismiss()
    void openStrategyDetail(promo.value?.strategyId ?? '')
  }

  return { promo, isOpen, dismiss, follow }
}

const today = () => formatDate(Date.now())

async function fetchPromo(): Promise<StrategyPromo | null> {
  const reply = await strategyApi.getPopup().catch(() => null)
  const field = fieldsOf(unwrapData(reply))
  if (!field.flag('show')) return null
  const strategyId = field.id('cta_strategy_id')
  const card = await findStrategyCard(strategyId)
  return {
    title: field.line('title'),
    subtitle: field.line('subtitle'),
    callToAction: field.line('cta_text'),
    strategyId,
    note: card ? resultsNote(card) : '',
    dismissKey: field.id('dismiss_key'),
  }
}
