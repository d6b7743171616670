import type { Fields } from '../call.ts'

const RANGE_GRID_MODEL = 'range_grid_v1'

export interface GridProfile {
  account: Fields
  symbols: Record<string, Fields>
}

export const isRangeGrid = ({ martingale_config }: Fields) =>
  (martingale_config as Fields | undefined)?.execution_model === RANGE_GRID_MODEL

/** The settings of a grid. It closes its positions by its own rules, so it has neither exits nor an order size. */
export function gridSettings(profile: GridProfile) {
  const [[symbol, { leverage, entry_notional }]] = Object.entries(profile.symbols)
  const margin = Number(entry_notional) / Number(leverage) || 20
  return {
    symbol: `${symbol.replace('USDT', '')}/USDT`,
    timeframe: '15m',
    leverage: Number(leverage) || 5,
    initial_margin: margin,
    order_quantity_value: margin,
    take_profit_pct: 0,
    stop_loss_pct: 0,
    tp_sl_mode: 'none',
    exit_execution_mode: 'signal_close',
    engine: 'martingale',
    martingale_config: { execution_model: RANGE_GRID_MODEL, ...profile },
  }
}

/** The USDT that a grid may tie up; undefined for any other strategy. */
export function gridBudget(settings: Fields): number | undefined {
  if (!isRangeGrid(settings)) return undefined
  return Number((settings.martingale_config as GridProfile).account.margin_limit)
}
