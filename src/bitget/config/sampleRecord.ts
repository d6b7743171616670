/** A strategy's settings at the service, for tests. */
export const actions = (more: object = {}) => ({
  exit: {
    rules: ['take_profit_margin', 'stop_loss_margin'],
    params: { take_profit_margin_ratio: '0.8', stop_loss_margin_ratio: '0.5' },
  },
  position: { mode: 'one_way', params: { entry_direction: 'both' } },
  reverse: { mode: 'none', params: {} },
  opposite_signal_action: 'close_all',
  ...more,
})
/**
 * Entries in `more` replace whole settings and aren't merged into them. So `record({
 * position_actions: {} })` has no exits at all, while `record({ leverage: 5 })` keeps those from
 * `actions()`.
 */
export const record = (more: object = {}) => ({
  symbol: 'BTCUSDT',
  timeframe: '15m',
  leverage: 20,
  sizing_mode: 'equity_percent',
  sizing_percent: '0.05',
  position_actions: actions(),
  ...more,
})
