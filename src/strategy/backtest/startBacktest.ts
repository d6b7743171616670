import { readonly, ref } from 'vue'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { strategyApi } from '@/api/strategy'
import { withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { sendOnce } from '@/session/sendOnce'
import type { StrategyRef } from '@/strategy/record/strategyRef'
import { buildBacktestPayload, type BacktestForm } from '@/strategy/settings/backtest'
import { fetchLatestBacktest } from './fetchBacktest'
import { forgetBacktest, keepBacktest } from './keptBacktest'

let starting = false

/** Goes up with each run that is started, for lists that show them. */
const started = ref(0)
export const startedBacktests = readonly(started)

/**
 * Tests a strategy with these settings and opens the result, which the service may still be working on. Resolves with
 * whether the test is running. If not, a message has said why.
 */
export async function startBacktest(
  { id, title }: Pick<StrategyRef, 'id' | 'title'>,
  form: Partial<BacktestForm> & {
    engine?: string
    /** Its initial money is what the account is worth at this moment. */
    isOnEquity?: boolean
  },
  /** Lets the result replace the page that starts it. */
  go: (...result: Parameters<typeof open>) => unknown = open,
): Promise<boolean> {
  if (starting) return false
  starting = true
  try {
    const reply = await withLoading('strategy_self_backtest_loading', () =>
      send(id, buildBacktestPayload(form), form.isOnEquity),
    )
    started.value++
    // Otherwise, if the reply names no run, the previous one would show.
    forgetBacktest()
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

/**
 * If the answer is lost, even through a reload, the next try of the same test finds that run instead of starting a
 * second one.
 */
function send(strategyId: string, body: object, isOnEquity?: boolean): Promise<unknown> {
  return sendOnce<unknown, string>({
    // By the next try, the account is worth something else.
    what: ['backtest', strategyId, isOnEquity ? { ...body, init_cash: 'equity' } : body],
    look: async () => idOf(await fetchLatestBacktest(strategyId)),
    send: () => strategyApi.startBacktest(strategyId, body),
    async find(before) {
      const latest = await fetchLatestBacktest(strategyId)
      const id = idOf(latest)
      return id && id !== before ? latest : null
    },
  })
}

const idOf = (run: unknown) => fieldsOf(run).id('id', 'backtest_id')
