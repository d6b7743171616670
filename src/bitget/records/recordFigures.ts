import { formatHoldingTime } from '@/strategy/card/cardFigures'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatExactGain, formatFee, formatSignedPercent, signTone } from '@/ui/format'
import { formatDecimalText, formatSignedAmount } from '../format'

/** A gain or a loss. An unknown one has no colour. */
export const gainFigure = (label: string, value: unknown): Figure => ({
  label,
  value: formatSignedAmount(value),
  tone: signTone(value),
})

/** The result of one position, which may be less than a cent. */
export const smallGainFigure = (label: string, value: unknown): Figure => ({
  label,
  value: formatExactGain(value),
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
