import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import type { StrategyCard } from '@/strategy/record/card'

/** "15m" is "15分钟" in Chinese. A word that isn't a length of bars stays as it is. */
export function periodText(period: string): string {
  const [, count, unit] = /^(\d+)([mhdw])$/i.exec(period.trim()) ?? []
  return unit ? $tr(`strategy_period_${unit.toLowerCase()}`, { count }) : period.trim()
}

const TP_SL_MODES: Record<string, string> = {
  both: 'strategy_tp_sl_mode_both',
  take_profit: 'strategy_tp_sl_mode_take_profit',
  tp_only: 'strategy_tp_sl_mode_take_profit',
  stop_loss: 'strategy_tp_sl_mode_stop_loss',
  sl_only: 'strategy_tp_sl_mode_stop_loss',
  none: 'strategy_tp_sl_mode_none',
  signal: 'strategy_tp_sl_mode_signal',
}

/** What a strategy trades, on which candles, and how its positions end, as far as that is known. */
export const scopeText = ({ symbol, period }: Pick<StrategyCard, 'symbol' | 'period'>, tpSlMode = '') =>
  [pairText(symbol), periodText(period), $tr(TP_SL_MODES[tpSlMode.trim()] ?? tpSlMode)]
    .filter(Boolean)
    .join(' · ')
