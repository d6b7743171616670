import { getWeexEquity } from '@/account/weexBalance'
import { fieldsOf, readNumber } from '@/api/fields'
import { getSymbolLastPrice } from '@/market/lastPrice'
import { withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { readStrategyKind } from '@/strategy/record/strategyKind'
import type { StrategyRef } from '@/strategy/record/strategyRef'
import { backtestOf, LEAST_CASH, type BacktestForm } from '@/strategy/settings/backtest'
import { countsCoins } from '@/strategy/settings/coinAmount'
import { readCycle } from '@/strategy/settings/cycleSum'
import { readStrategy, strategyRowOf } from '@/strategy/settings/form'
import { hasOrderPercent, type OrderSize } from '@/strategy/settings/orderSize'
import { orderWorth } from '@/strategy/settings/orderWorth'
import { cutDecimal, decimalOf } from '@/ui/decimal'
import { startBacktest } from './startBacktest'

/**
 * Tests a strategy with its current settings. If something is missing for a test, the user adds it on the set-up page.
 */
export const testStrategy = ({ id, title }: Pick<StrategyRef, 'id' | 'title'>): Promise<unknown> =>
  withLoading('strategy_self_backtest_loading', async () => {
    const row = strategyRowOf(await fetchStrategy(id))
    const kind = readStrategyKind(row)
    if (kind === 'range-grid') return open('/pages/strategy/range-grid-backtest', { strategyId: id })

    const setUp = () => open('/pages/strategy/backtest', { strategyId: id, name: title })
    const strategy = readStrategy(row)
    const { order } = strategy.form
    const test = { ...backtestOf(strategy), engine: strategy.engine }
    const isCycle = kind === 'martingale'
    if (!isCycle && !(order && test.order.amount)) return setUp()
    if (!isCycle && !needsAccount(order!, test.initCash)) return startBacktest({ id, title }, test)

    const [equity, least] = await Promise.all([
      getWeexEquity().catch(() => null),
      isCycle ? firstEntry(row) : fetchMargin(test),
    ])
    if (equity === null || equity < Math.max(least, LEAST_CASH)) return setUp()
    return startBacktest(
      { id, title },
      { ...test, initCash: cutDecimal(decimalOf(equity), 2), isOnEquity: true },
    )
  })

/** Whether the usual money of a test would trade otherwise than the user's account does. */
const needsAccount = (order: OrderSize, usual: string) =>
  hasOrderPercent(order.percent) || countsCoins(order) || Number(order.amount) > Number(usual)

/** What an order puts in, in USDT; 0 if that isn't known. */
async function fetchMargin(test: BacktestForm): Promise<number> {
  const price = countsCoins(test.order) ? await getSymbolLastPrice(test.symbol).catch(() => null) : null
  return orderWorth(test, price).margin ?? 0
}

/** Of a martingale, in USDT; 0 if it is a share of the account. */
function firstEntry(row: object): number {
  const { costs, isShare } = readCycle(fieldsOf(row).record('martingale_config'))
  return isShare ? 0 : (readNumber(costs[0]) ?? 0)
}
