import { storeForUser } from '@/account/userState'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { buildBacktestPayload } from '@/strategy/settings/backtest'
import type { RunningStrategy } from './runningStrategy'

/** The page of the result shows this record until it has loaded its own. */
const RESULT_KEY = 'strategy-backtest-result-cache'

let testing = false

/** Tests the strategy as it is set up now, and leads to the result, which the service may still be working on. */
export async function runSelfBacktest({ card, form }: RunningStrategy): Promise<void> {
  const { id, title: name, kind } = card
  if (kind === 'range-grid') {
    await open('/pages/strategy/range-grid-backtest', { strategyId: id })
    return
  }
  if (testing) return
  testing = true
  try {
    const reply = await withLoading('strategy_self_backtest_loading', () =>
      strategyApi.startBacktest(id, buildBacktestPayload(form)),
    )
    const data = unwrapData(reply)
    const field = fieldsOf(data)
    const backtestId = field.value('id', 'backtest_id')
    storeForUser(RESULT_KEY, {
      ...(isPlainObject(data) && data),
      id: backtestId,
      strategy_id: field.value('strategy_id') ?? id,
      strategy_name: field.value('strategy_name') ?? name,
    })
    await open('/pages/strategy/backtest-result', {
      strategyId: id,
      backtestId: field.id('id', 'backtest_id'),
      name,
    })
  } catch (error) {
    showFailure(error, 'strategy_backtest_pages_text53')
  } finally {
    testing = false
  }
}
