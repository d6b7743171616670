/** The tabs of a library strategy's page. */
export const DETAIL_TABS = [
  { value: 'basic', label: 'strategy.detail.tab.basic' },
  { value: 'backtest', label: 'strategy.detail.tab.backtest' },
] as const
