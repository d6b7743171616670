import { $tr } from '@/locale'

export type Side = 'long' | 'short'

/** The side of a signal or a trade; null if the service names none. */
export function readSide(value: unknown): Side | null {
  const word = String(value ?? '')
    .trim()
    .toLowerCase()
  if (/^(long|buy)$|多/.test(word)) return 'long'
  return /^(short|sell)$|空/.test(word) ? 'short' : null
}

const TEXTS = { long: 'strategy_detail_pages_text88', short: 'strategy_detail_pages_text89' }

export const sideText = (side: Side | null) => (side ? $tr(TEXTS[side]) : '--')
