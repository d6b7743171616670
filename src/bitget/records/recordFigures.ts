import { formatHoldingTime } from '@/strategy/card/cardFigures'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatFee, formatSignedMoneyText, formatSignedPercent, signTone, trimToCents } from '@/ui/format'
import { formatDecimalText, formatSignedAmount } from '../format'

/** A gain or a loss. An unknown one has no colour. */
export const gainFigure = (label: string, value: unknown): Figure => ({
  label,
  value: formatSignedAmount(value),
  tone: signTone(value),
})

/** A position may bring less than a cent, so there are two decimals, or up to four if needed. */
const formatSmallAmount = (value: unknown) =>
  Number(value) === 0 ? formatSignedAmount(value) : trimToCents(formatSignedMoneyText(value, 4))

/** The result of one position. */
export const smallGainFigure = (label: string, value: unknown): Figure => ({
  label,
  value: formatSmallAmount(value),
  tone: signTone(value),
})

export const feeFigure = (label: string, value: unknown): Figure => ({ label, value: formatFee(value) })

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

export const averageHoldFigure = (seconds: number | null): Figure => ({
  label: 'mine_index_pages_bitgetDetailAvgHold',
  value: formatHoldingTime(seconds && seconds / 60),
})
