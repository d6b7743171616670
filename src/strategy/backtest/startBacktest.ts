import { showFailure } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import type { StrategyRef } from '@/strategy/card/strategyRef'
import { buildBacktestPayload, type BacktestForm } from '@/strategy/settings/backtest'
import { keepBacktest } from './keptBacktest'

let starting = false

/**
 * Tests a strategy with these settings, and leads to the result, which the service may still be working on. Resolves
 * with whether the test runs; where it doesn't, the user has been told.
 */
export async function startBacktest(
  { id, title }: Pick<StrategyRef, 'id' | 'title'>,
  form: Partial<BacktestForm>,
  /** `redirect` lets the result take the place of the page that starts it. */
  go: typeof open = open,
): Promise<boolean> {
  if (starting) return false
  starting = true
  try {
    const reply = await withLoading('strategy_self_backtest_loading', () =>
      strategyApi.startBacktest(id, buildBacktestPayload(form)),
    )
    const run = keepBacktest(reply, { strategyId: id, strategyName: title })
    void go('/pages/strategy/backtest-result', { strategyId: id, backtestId: run?.id, name: title })
    return true
  } catch (error) {
    showFailure(error, 'strategy_backtest_pages_text53')
    return false
  } finally {
    starting = false
  }
}
