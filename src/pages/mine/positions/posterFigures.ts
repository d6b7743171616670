/*
 * Turns a closed position into the scope line and the figures of a shareable poster. The return is
 * the main figure, the profit or loss in USDT the second, and entry price, exit price and opened
 * size follow as further ones. The first two take their tone from their own sign, and the whole
 * list passes through onlyKnown.
 */
import { formatGain, formatPrice, formatSize } from '@/account/records/figures'
import type { ClosedPosition } from '@/account/records/positions'
import { positionHead } from '@/account/records/recordHead'
import { resultLabel } from '@/account/records/tradeResult'
import { $tr } from '@/locale'
import type { PosterFigure } from '@/strategy/poster/posterFigures'
import { formatSignedPercent, onlyKnown, signTone, withUnit } from '@/ui/format'

/** "Short · BTC/USDT · 20x": a return says little without its leverage. */
export function positionScope(position: ClosedPosition): string {
  const { direction, name, facts } = positionHead(position)
  // Empty parts are dropped before joining, so a position without direction and facts reads just
  // "BTC/USDT" instead of starting with a separator.
  return [direction, name, ...facts].filter(Boolean).join(' · ')
}

/** The result of a position, for sharing. */
export const positionPosterFigures = (position: ClosedPosition): PosterFigure[] =>
  onlyKnown([
    {
      place: 'main',
      label: 'mine_positions_pages_text22',
      value: formatSignedPercent(position.rate),
      tone: signTone(position.rate),
    },
    {
      place: 'second',
      label: resultLabel(position),
      value: withUnit(formatGain(position.pnl), ' USDT'),
      tone: signTone(position.pnl),
    },
    { place: 'more', label: 'mine_positions_pages_text18', value: formatPrice(position.entryPrice) },
    { place: 'more', label: 'mine_positions_pages_text21', value: formatPrice(position.exitPrice) },
    {
      place: 'more',
      label: $tr('mine_positions_pages_text20', { asset: position.contract.asset }),
      value: formatSize(position.openedSize),
    },
  ])
