import { withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { readStrategyKind } from '@/strategy/record/strategyKind'
import type { StrategyRef } from '@/strategy/record/strategyRef'
import { backtestOf, testedOrder } from '@/strategy/settings/backtest'
import { readStrategy, strategyRowOf } from '@/strategy/settings/form'
import { startBacktest } from './startBacktest'

/**
 * Tests a strategy with its current settings. If something is missing for a test, the user adds it on the set-up page.
 */
export const testStrategy = ({ id, title }: Pick<StrategyRef, 'id' | 'title'>): Promise<unknown> =>
  withLoading('strategy_self_backtest_loading', async () => {
    const row = strategyRowOf(await fetchStrategy(id))
    const kind = readStrategyKind(row)
    if (kind === 'range-grid') return open('/pages/strategy/range-grid-backtest', { strategyId: id })

    const strategy = readStrategy(row)
    const { form, engine } = strategy
    if (kind === 'other' && !(form.order && testedOrder(form.order).amount))
      return open('/pages/strategy/backtest', { strategyId: id, name: title })
    return startBacktest({ id, title }, { ...backtestOf(strategy), engine })
  })
