import { $tr } from '@/locale'
import { formatNumber, trimZeros, withUnit } from '@/ui/format'
import type { StrategyConfigForm } from './form'
import { baseCoinOf, formatOrderPercent, hasOrderPercent, type OrderSize } from './orderSize'
import { orderWorth } from './orderWorth'

/**
 * How much each order puts in, in USDT, with its leverage: "50 contracts ≈ 5.30 USDT · 10x". If the price or the size
 * of a contract isn't known, the USDT are "--".
 */
export function orderSum(
  form: Pick<StrategyConfigForm, 'symbol' | 'order' | 'leverage'>,
  price: number | null,
): string {
  return sumText(orderWorth(form, price).margin, form.leverage, countedAmount(form.order, form.symbol))
}

/** `counted` is the user's own amount if it isn't in USDT, such as a share. */
export function sumText(usdt: unknown, leverage: string, counted = ''): string {
  const money = formatNumber(usdt)
  const sum = counted ? `${counted} ≈ ${withUnit(money, ' USDT')}` : withUnit(trimZeros(money), ' USDT')
  return leverage.trim() ? `${sum} · ${leverage.trim()}x` : sum
}

/** The user's own amount, if it isn't in USDT. */
function countedAmount({ mode, amount, percent }: OrderSize, symbol: string): string {
  if (mode === 'percent') return hasOrderPercent(percent) ? formatOrderPercent(percent) : ''
  if (mode === 'base') return withUnit(amount || '--', ` ${baseCoinOf(symbol)}`)
  if (mode !== 'contracts') return ''
  return $tr('strategy_sum_contracts', {
    count: trimZeros(formatNumber(amount)),
  })
}
