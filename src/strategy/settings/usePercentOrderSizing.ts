import { computed, reactive, watch } from 'vue'
import { getWeexUsdtBalance } from '@/account/weexBalance'
import { getSymbolLastPrice } from '@/market/lastPrice'
import { useLoaded } from '@/ui/useLoaded'
import type { StrategyConfigForm } from './form'
import {
  hasOrderPercent,
  isSameOrder,
  toOrderPercent,
  typeOrderAmount,
  type OrderInputMode,
  type OrderSize,
} from './orderSize'
import { estimateOrderSize } from './percentSizing'

const FIRST_PERCENT = 10
const DECIMALS: Record<OrderInputMode, number> = { base: 6, quote: 2, cost: 2, percent: 6, contracts: 0 }

interface SizingOptions {
  isLocked?: () => boolean
  /** False if the orders don't use the account's money. */
  hasBalance?: () => boolean
  /** For an edit, the size at the service. Until the user changes it, no balance is needed. */
  stored?: () => OrderSize | undefined
}

/**
 * Sizes a form's orders by the available money. In percent mode, the amount follows the share and the balance. In any
 * other mode, `takeShare` fills in the amount once.
 */
export function usePercentOrderSizing(
  form: StrategyConfigForm,
  { isLocked = () => false, hasBalance = () => true, stored = () => undefined }: SizingOptions = {},
) {
  const balance = useLoaded(({ force }) => getWeexUsdtBalance({ forceRefresh: force }), {
    when: hasBalance,
  })
  const price = useLoaded(() => getSymbolLastPrice(form.symbol), { about: () => form.symbol })
  const available = computed(() => balance.data?.available ?? null)
  const isAsStored = computed(() => {
    const own = stored()
    return own !== undefined && isSameOrder(own, form.order)
  })

  function amountOf(percent: unknown): string {
    const { order, leverage, symbol } = form
    const { mode } = order
    const sizing = {
      mode,
      availableBalance: available.value,
      percent,
      leverage,
      latestPrice: price.data,
      symbol,
    }
    const size = estimateOrderSize(sizing, DECIMALS[mode])
    // For a coin that costs next to nothing, whole coins are enough.
    return mode === 'base' && Number(size) >= 1000 ? estimateOrderSize(sizing, 0) : size
  }

  function takeShare(share: unknown): void {
    const percent = toOrderPercent(share)
    const amount = amountOf(percent)
    form.order =
      form.order.mode === 'percent'
        ? { mode: 'percent', amount, percent: String(percent) }
        : typeOrderAmount(form.order, amount)
  }

  watch(
    [() => form.order.mode, available],
    () => {
      if (isAsStored.value) return
      const { mode, percent, amount } = form.order
      if (mode === 'percent') {
        if (hasOrderPercent(percent)) takeShare(percent)
        else if (!isLocked()) takeShare(FIRST_PERCENT)
      } else if (percent && !isLocked()) {
        // The amount on screen is the one that counts.
        form.order = typeOrderAmount(form.order, amount)
      }
    },
    { immediate: true },
  )

  /** What an account without money needs before a start; "" while that isn't known. */
  const balanceGuide = computed(() => {
    if (isAsStored.value || available.value === null || available.value > 0) return ''
    const total = balance.data?.total ?? null
    return total !== null && total <= 0
      ? 'strategy_trade_balance_deposit_guide'
      : 'strategy_trade_balance_transfer_guide'
  })

  return reactive({
    balance,
    available,
    price: computed(() => price.data),
    balanceGuide,
    amountOf,
    takeShare,
  })
}
