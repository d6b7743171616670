import { resolveAssetUrl } from '@/api/assets'
import { fieldsOf } from '@/api/fields'
import { findList, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { formatPercent } from '@/ui/format'

export interface Favourite {
  id: string
  title: string
  symbol: string
  period: string
  icon_light: string
  icon_dark: string
  /** In percent; null when unknown. */
  totalReturn: number | null
  winRate: number | null
  maxDrawdown: number | null
}

export async function fetchFavourites(page: number, size: number) {
  const reply = await strategyApi.getFavorites({ page, size })
  return {
    rows: findList(reply)?.map(readFavourite),
    total: fieldsOf(unwrapData(reply)).number('total'),
  }
}

function readFavourite(row: unknown): Favourite {
  const field = fieldsOf(row)
  return {
    id: field.id('strategy_id'),
    title: field.line('name') || '--',
    symbol: field.line('symbol'),
    period: field.line('timeframe'),
    icon_light: resolveAssetUrl(field.line('icon_light')),
    icon_dark: resolveAssetUrl(field.line('icon_dark')),
    totalReturn: field.number('total_return'),
    winRate: field.number('win_rate'),
    maxDrawdown: field.number('max_drawdown'),
  }
}

/** 12.5 is "+12.50%", and 0 "+0.00%". */
export const favouritePercent = (value: number | null) =>
  (value !== null && value >= 0 ? '+' : '') + formatPercent(value)

/** `sign` is -1 for a figure that is good when it is small. */
export function toneOf(value: number | null, sign = 1): 'up' | 'down' | undefined {
  if (value === null) return undefined
  return value * sign >= 0 ? 'up' : 'down'
}
