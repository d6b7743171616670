/*
 * Fetches one page of favourite strategies and turns loosely typed rows into a fixed shape, from
 * which two display figures are built. Names, symbols and icon addresses are settled while a row
 * is read, but numbers stay null when unknown, so that the formatters decide how a gap shows.
 */
import { resolveAssetUrl } from '@/api/assets'
import { fieldsOf } from '@/api/fields'
import { findList, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { formatDrawdown } from '@/strategy/card/cardFigures'
import type { Figure } from '@/ui/FigureGrid.vue'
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
  // Without a list in the reply, `rows` is undefined rather than empty, so a caller can tell such
  // a reply from a page that has no favourites.
  return {
    rows: findList(reply)?.map(readFavourite),
    total: fieldsOf(unwrapData(reply)).number('total'),
  }
}

export function readFavourite(row: unknown): Favourite {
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

/** Neither of these is a gain, however high it is, so they get no colour. */
export const favouriteFigures = ({ winRate, maxDrawdown }: Favourite): Figure[] => [
  { label: 'mine.favorites.winRate', value: formatPercent(winRate) },
  {
    label: 'mine.favorites.maxDrawdown',
    value: formatDrawdown(maxDrawdown),
    tone: maxDrawdown === null ? undefined : 'down',
  },
]
