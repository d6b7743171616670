import { readNumber } from '@/api/fields'
import { $tr } from '@/locale'

/** Figures come as numbers or as finished texts. Texts are shown as they are, with the sign they may lack. */
export function toPercentText(value: unknown, fallback = '0%'): string {
  if (typeof value === 'string') {
    const text = value.trim()
    if (!text || text === '-' || text === '--') return fallback
    return text.includes('%') ? text : `${text}%`
  }
  const number = readNumber(value)
  return number === undefined ? fallback : `${number.toFixed(2)}%`
}

export const formatWinRate = ({ winRate, fallback }: { winRate: unknown; fallback?: string }) =>
  toPercentText(winRate, fallback)

/** How much a win brings for each unit a loss costs: `1:2.5` is 2.5. Without a ratio above 0 the fallback. */
export function formatProfitLossRatio(value: unknown, fallback = '--'): string {
  const ratio = readRatio(value)
  return ratio !== undefined && ratio > 0 ? String(Number(ratio.toFixed(2))) : fallback
}

function readRatio(value: unknown): number | undefined {
  if (typeof value !== 'string') return readNumber(value)
  const [loss, win] = value.split(/[:：]/).map(readNumber)
  if (!/[:：]/.test(value)) return readNumber(value.replaceAll('%', ''))
  return loss && win && loss > 0 ? win / loss : undefined
}

export function formatHoldingTime(value: unknown): string {
  const minutes = readNumber(value) ?? 0
  if (minutes <= 0) return $tr('api_adapters_api_text8')
  return $tr('api_adapters_api_text9', {
    days: Math.floor(minutes / 1440),
    hours: Math.floor((minutes % 1440) / 60),
    minutes: Math.floor(minutes % 60),
  })
}
