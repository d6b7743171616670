import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { confirm, withLoading } from '@/platform/dialogs'
import type { StartSettings } from '@/strategy/start/loadStartSettings'
import { startOnce } from '@/strategy/start/startOnce'
import { summarizeStart, type StartSuccessSummary } from '@/strategy/start/startSummary'
import { passLastGates, startForSure } from '@/strategy/start/startWithSettings'
import { fetchReadiness } from './ledger'

interface GridStart {
  strategyId: string
  settings: StartSettings
  symbol: string
  leverage: string
  /** Keeps what the user has set. Without that nothing starts; he has been told why. */
  save: () => Promise<boolean>
}

/** The end of a range grid's start. Null when nothing has started, and the user knows why. */
export const startRangeGrid = ({ strategyId, settings, symbol, leverage, save }: GridStart) =>
  startOnce<StartSuccessSummary>(async () => {
    const { strategyName } = settings
    if (!(await passLastGates({ strategyId, strategyName, symbol, leverage }))) return null
    if (!(await isReady(strategyId))) return null
    return withLoading('strategy_start_strategy_pages_text12', async () => {
      if (!(await save())) return null
      return startForSure(strategyId, settings, async () => {
        const started = fieldsOf(unwrapData(await strategyApi.startRangeGrid(strategyId)))
        return summarizeStart(started.id('id') || strategyId, settings)
      })
    })
  }, 'strategy_range_grid_start_failed')

/** Only a clear no of the service holds a start back. */
async function isReady(id: string): Promise<boolean> {
  const readiness = await fetchReadiness(id)
  if (!readiness || readiness.isReady) return true
  const missing = readiness.blockers.map((blocker) => `· ${blocker}`)
  await confirm({
    title: 'strategy_range_grid_not_startable',
    content: missing.length
      ? [$tr('strategy_range_grid_not_startable_missing'), ...missing].join('\n')
      : 'strategy_range_grid_not_startable_unknown',
    confirmText: 'strategy.detail.balanceBlock.ok',
    showCancel: false,
  })
  return false
}
