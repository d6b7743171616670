import { $tr } from '@/locale'
import { sumDecimals } from '@/ui/decimal'
import { formatExactGain } from '@/ui/format'
import type { ClosedPosition } from './positions'
import { resultLabel } from './tradeResult'

/** The end of a list of closed positions: how many there are, and what they have brought, if that is known of each. */
export function closedTotal(positions: readonly ClosedPosition[]): string {
  const count = $tr('mine_positions_count', { count: positions.length })
  const pnl = sumDecimals(positions.map((position) => position.pnl))
  if (pnl === null) return count
  const beforeFees = positions.some((position) => position.beforeFees)
  return `${count} · ${$tr(resultLabel({ pnl: null, beforeFees }))} ${formatExactGain(pnl)} USDT`
}
