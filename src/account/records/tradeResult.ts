import { $tr } from '@/locale'

/** What a trade has brought, in USDT. Null is unknown. */
export interface TradeResult {
  /** What is left after fees and funding, wherever the service says so. */
  pnl: number | null
  /** The result is known to be without fees and funding. `markBeforeFees` says so beside it. */
  beforeFees: boolean
}

/** `gross` counts only if nobody knows what is left after fees. */
export const tradeResult = (net: number | null, gross: number | null): TradeResult =>
  net === null && gross !== null ? { pnl: gross, beforeFees: true } : { pnl: net, beforeFees: false }

/** "Realized PnL · before fees". */
export const markBeforeFees = (label: string, isBeforeFees = true) =>
  isBeforeFees ? `${$tr(label)} · ${$tr('result_before_fees')}` : $tr(label)

/** "Net PnL", or "Realized PnL · before fees". */
export const resultLabel = ({ beforeFees }: TradeResult, net = 'mine_positions_pages_text82') =>
  beforeFees ? markBeforeFees('mine_order_detail_pages_text11') : net
