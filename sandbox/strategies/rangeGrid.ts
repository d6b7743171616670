import type { Fields } from '../call.ts'
import type { Plan } from '../trading/trades.ts'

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

/** What ends a cycle of a grid, whether the grid runs or not; undefined for any other strategy. */
export function gridLimits(settings: Fields): Plan['limits'] {
  if (!isRangeGrid(settings)) return undefined
  const [{ rules }] = Object.values((settings.martingale_config as GridProfile).symbols)
  const { net_target, max_cycle_loss, max_hold_ms } = (rules ?? {}) as Fields
  const time = Number(max_hold_ms) / 1000 || Infinity
  return { gain: Number(net_target) || 0, loss: Number(max_cycle_loss) || 0, time }
}
