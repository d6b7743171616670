/*
 * Provides the starting settings of a martingale and of a two-sided range grid. MARTINGALE is a
 * plain constant; a grid is put together by rangeGridOn, which looks up a coin's steps and passes
 * them to symbolSettings. A coin without an entry in CONTRACTS gets Bitcoin's steps under its own
 * name.
 */
import type { Fields } from '../call.ts'

/** A martingale's settings until somebody changes them. */
export const MARTINGALE = {
  entry_signal_source: 'pine',
  direction_mode: 'signal',
  funding: { mode: 'fixed_usdt', percentage_basis: 'cycle_snapshot' },
  batch_generation: { mode: 'explicit', costs: [50, 75, 110, 160] },
  add_thresholds_pct: [2, 5, 9],
  cooldown_seconds: 0,
  take_profit_pct: 100,
  stop_loss_pct: 5,
  max_total_cost_usdt: null as number | null,
}

/**
 * Amounts and ratios are strings, counts and durations numbers. A bar of 900,000 ms is 15 minutes,
 * so 96 bars make a day and max_hold_ms is 48 hours.
 */
const RULES = {
  bar_ms: 900_000,
  hard_bars: 480,
  active_bars: 96,
  active_weight: '0.7',
  reach_method: 'quantile',
  reach_rank: 3,
  reach_high_quantile: '0.95',
  reach_low_quantile: '0.05',
  entry_inset: '0.05',
  exit_inset: '0.08',
  buffer_atr: '0.5',
  min_touch_clusters: 2,
  touch_gap_bars: 4,
  touch_band_atr: '0.4',
  confirmation_bars: 3,
  stability_bars: 12,
  net_target: '6',
  max_cycle_loss: '30',
  max_cycle_notional: '1200',
  max_adds: 3,
  max_rescue_adds: 1,
  max_hold_ms: 172_800_000,
  max_rescue_ms: 43_200_000,
  grid_distances: ['1', '1.6', '2.4'],
  recovery_rebound_atr: '0.8',
  enable_recovery_add: true,
  recovery_notional_limit: '300',
  trend_window: 48,
  trend_enter: '0.6',
  trend_exit: '0.35',
}

/** Steps of the price and the quantity, and the coins in a contract. Bitcoin is traded in small ones. */
const CONTRACTS = {
  BTCUSDT: ['0.1', '0.01', '0.0001'],
  ETHUSDT: ['0.01', '0.001', '1'],
  SOLUSDT: ['0.01', '0.1', '1'],
}

/**
 * Follows the order of the entries in CONTRACTS, so a new coin there appears here by itself.
 */
export const RANGE_GRID_SYMBOLS = Object.keys(CONTRACTS)

/**
 * The parameter order must match the rows of CONTRACTS. The lists must fit RULES: three adds for
 * max_adds, one rescue for max_rescue_adds. Entry, adds and rescue come to 120 + 540 + 200 = 860,
 * below max_cycle_notional of 1200. Every result refers to the same RULES object, so copy it
 * before changing it for one coin.
 */
const symbolSettings = ([priceStep, quantityStep, contractSize]: string[]) => ({
  entry_notional: '120',
  leverage: 5,
  fee_rate: '0.0004',
  add_notionals: ['120', '180', '240'],
  rescue_notionals: ['200'],
  reduce_fractions: ['0.4', '0.3', '0.3'],
  rules: RULES,
  instrument: {
    price_step: priceStep,
    quantity_step: quantityStep,
    min_quantity: quantityStep,
    min_notional: '5',
    contract_size: contractSize,
  },
  sizing: { entry_pct: '0.2', add_pcts: ['0.2', '0.3', '0.4'] },
})

/** The initial settings of a two-sided range grid on a coin. */
export const rangeGridOn = (symbol: string) => ({
  account: {
    margin_limit: '600',
    gross_limit: '3000',
    net_limit: '1200',
    daily_loss_limit: '60',
    min_available: '100',
  },
  symbols: {
    [symbol]: symbolSettings(CONTRACTS[symbol as keyof typeof CONTRACTS] ?? CONTRACTS.BTCUSDT),
  } as Record<string, Fields>,
})

/**
 * Built once on loading, so it has to stay below the constants it uses. Whoever imports it shares
 * this one object; a call of rangeGridOn makes new account and symbol settings.
 */
export const RANGE_GRID = rangeGridOn('BTCUSDT')
