import { $tr } from '@/locale'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatSignedMoneyText, formatSignedPercent, signTone } from '@/ui/format'
import { formatDecimalText, formatSignedAmount } from '../format'

/** A gain or a loss. An unknown one has no colour. */
export const gainFigure = (label: string, value: unknown): Figure => ({
  label,
  value: formatSignedAmount(value),
  tone: signTone(value),
})

/** A position may bring less than a cent, so there are two decimals, or up to four if needed. */
const formatSmallAmount = (value: unknown) =>
  Number(value) === 0
    ? formatSignedAmount(value)
    : formatSignedMoneyText(value, 4).replace(/(\.\d\d\d*?)0+$/, '$1')

/** The result of one position. */
export const smallGainFigure = (label: string, value: unknown): Figure => ({
  label,
  value: formatSmallAmount(value),
  tone: signTone(value),
})

/** Fees have a sign but no colour: they are the price of a trade, not its result. */
export const costFigure = (label: string, value: unknown): Figure => ({
  label,
  value: formatSmallAmount(value),
})

export const rateFigure = (label: string, percent: unknown): Figure => ({
  label,
  value: formatSignedPercent(percent),
  tone: signTone(percent),
})

/** A price, a size, an amount. */
export const plainFigure = (label: string, value: unknown): Figure => ({
  label,
  value: formatDecimalText(value),
})

/** 59.6 is "60 sec", 90 is "1.5 min", 120 is "2 min". */
export function formatHoldSeconds(seconds: number | null): string {
  if (seconds === null || seconds < 0) return '--'
  if (seconds < 60) return `${Math.round(seconds)} ${$tr('mine_index_pages_bitgetDurSeconds')}`
  const minutes = (seconds / 60).toFixed(seconds % 60 === 0 ? 0 : 1)
  return `${minutes} ${$tr('mine_index_pages_bitgetDurMinutes')}`
}
