import { readNumber } from '@/api/fields'
import { LEAST_CASH, type BacktestForm } from '@/strategy/settings/backtest'
import { settingsRules } from '@/strategy/settings/formRules'

/** What is wrong with each field, as text keys; "" if a field is fine. */
export const backtestRules = (form: BacktestForm, own: () => BacktestForm) => ({
  ...settingsRules(form, own),
  klineCount: () =>
    form.backtestMode === 'time' || (readNumber(form.klineCount) ?? 0) > 0
      ? ''
      : 'strategy_backtest_pages_text59',
  timeRange: () =>
    form.backtestMode === 'kline' || form.backtestStart < form.backtestEnd
      ? ''
      : 'strategy_backtest_pages_text61',
  initCash: () => ((readNumber(form.initCash) ?? 0) >= LEAST_CASH ? '' : 'strategy_backtest_pages_text57'),
})
