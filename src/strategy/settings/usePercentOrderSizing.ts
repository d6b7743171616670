import { computed, reactive, watch } from 'vue'
import { getWeexUsdtBalance, lastWeexBalance, missingFunds } from '@/account/weexBalance'
import { getSymbolLastPrice } from '@/market/lastPrice'
import { useLoaded } from '@/ui/useLoaded'
import type { StrategyConfigForm } from './form'
import { hasOrderPercent, isSameOrder, toOrderPercent, type OrderSize } from './orderSize'
import { estimateOrderSize } from './percentSizing'

const FIRST_PERCENT = 10

interface SizingOptions {
  isLocked?: () => boolean
  /** False if the orders don't use the account's money. */
  hasBalance?: () => boolean
  /** For an edit, the size at the service. Until the user changes it, no balance is needed. */
  stored?: () => OrderSize | undefined
}

/**
 * Sizes a form's orders by the available money. The amount of a share follows whatever it depends on, until the user
 * types one. A strategy's own record can have a share in any unit.
 */
export function usePercentOrderSizing(
  form: StrategyConfigForm,
  { isLocked = () => false, hasBalance = () => true, stored = () => undefined }: SizingOptions = {},
) {
  const balance = useLoaded(({ force }) => getWeexUsdtBalance({ forceRefresh: force }), {
    when: hasBalance,
  })
  const price = useLoaded(() => getSymbolLastPrice(form.symbol), { about: () => form.symbol })
  const available = computed(() => (balance.data && lastWeexBalance.value?.available) ?? null)
  const isAsStored = computed(() => {
    const own = stored()
    return own !== undefined && isSameOrder(own, form.order)
  })

  const amountOf = (percent: unknown) =>
    estimateOrderSize({
      mode: form.order.mode,
      availableBalance: available.value,
      percent,
      leverage: form.leverage,
      latestPrice: price.data,
      symbol: form.symbol,
    })

  function takeShare(share: unknown): void {
    const percent = String(toOrderPercent(share))
    form.order = { mode: form.order.mode, amount: amountOf(percent), percent }
  }

  watch(
    () => form.order.mode,
    (mode) => {
      const isChosen = hasOrderPercent(form.order.percent) || isAsStored.value
      if (mode === 'percent' && !isChosen && !isLocked()) takeShare(FIRST_PERCENT)
    },
    { immediate: true },
  )

  /** What the form's share comes to now; null if the amount doesn't depend on one. */
  const due = computed(() => {
    const { percent } = form.order
    return hasBalance() && hasOrderPercent(percent) && !isAsStored.value ? amountOf(percent) : null
  })
  watch(
    due,
    (amount) => {
      if (amount !== null && amount !== form.order.amount) form.order = { ...form.order, amount }
    },
    { immediate: true },
  )

  /** What an account without money needs before a start; "" while that isn't known. */
  const missing = computed(() => {
    const isEmpty = !isAsStored.value && available.value !== null && available.value <= 0
    return isEmpty ? missingFunds(lastWeexBalance.value!) : ''
  })

  /** Asks again for what is missing. */
  function retry(): void {
    for (const part of [balance, price]) if (part.failed) void part.retry()
  }

  return reactive({
    balance,
    available,
    price: computed(() => price.data),
    missing,
    /** The share of the balance that the amount stands for, if any. */
    percent: computed(() => (due.value === null ? '' : form.order.percent)),
    takeShare,
    retry,
  })
}
