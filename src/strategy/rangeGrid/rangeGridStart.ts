/*
 * Builds the object through which a range grid is started. Its gate fetches the readiness straight
 * away but leaves the verdict, and the dialog after a no, to the function it returns. Sending
 * saves the settings first and then starts the grid, and the lookup for a run uses the same
 * strategy and settings.
 */
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { sendForSure } from '@/api/sendForSure'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { confirm } from '@/platform/dialogs'
import type { StartSettings } from '@/strategy/start/loadStartSettings'
import { findRun, START, startForSure } from '@/strategy/start/startForSure'
import type { ReadyStart } from '@/strategy/start/startStrategy'
import { summarizeStart } from '@/strategy/start/startSummary'
import { fetchReadiness, type Readiness } from './ledger'

interface GridStart {
  strategyId: string
  settings: StartSettings
  symbol: string
  leverage: string
  /** Saves the user's settings. If that fails, nothing starts, and a message has said why. */
  save: () => Promise<boolean>
}

/** A range grid with the settings in its editor. */
export const rangeGridStart = ({ strategyId, settings, symbol, leverage, save }: GridStart): ReadyStart => ({
  strategyId,
  strategyName: settings.strategyName,
  symbol,
  leverage,
  async readGate() {
    const readiness = await fetchReadiness(strategyId)
    // The fetch is over by now, so calling this only judges its result.
    return () => isReady(readiness)
  },
  async send() {
    // Saving has to come first, because the start call carries just the strategy's id and not the
    // settings.
    if (!(await save())) return null
    const start = async () => {
      // If the reply has no id, the summary uses the strategy's own.
      const started = fieldsOf(unwrapData(await strategyApi.startRangeGrid(strategyId)))
      return summarizeStart(started.id('id') || strategyId, settings)
    }
    return startForSure(strategyId, settings, (find) => sendForSure(START, start, find))
  },
  find: () => findRun(strategyId, settings, {}),
  failure: 'strategy_range_grid_start_failed',
})

/** Only a definite "no" from the service prevents a start. */
async function isReady(readiness: Readiness | null): Promise<boolean> {
  // Null counts as a yes here.
  if (!readiness || readiness.isReady) return true
  // Without blockers this is empty, and the dialog shows the "unknown" text.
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
