import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { withLoading } from '@/platform/dialogs'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { readOwnRunStatus } from '@/strategy/record/runStatus'
import { differingLabels } from '@/strategy/settings/differingFigures'
import { readStrategy, strategyRowOf } from '@/strategy/settings/form'
import { buildStartUpdate } from '@/strategy/settings/payload'
import { leadToRun, runInTheWay } from './libraryRun'
import type { StartSettings } from './loadStartSettings'
import { isStartOpen, startForSure } from './startForSure'
import type { PreparedStart, ReadyStart } from './startStrategy'
import { summarizeStart, type StartSuccessSummary } from './startSummary'

/**
 * A library strategy with the settings from `loadStartSettings`, including the user's changes in their `form`. If a
 * strategy's settings don't fit into that form, `changes` are saved instead. `showChanged` shows the exits that the
 * author has changed since the user saw them.
 */
export function libraryStart(
  strategyId: string,
  settings: StartSettings,
  showChanged: () => Promise<PreparedStart>,
  changes: object = bodyOf(settings),
): ReadyStart {
  const { strategyName, form, row: seen } = settings
  return {
    strategyId,
    strategyName,
    symbol: form.symbol,
    leverage: form.leverage,
    async lookAgain() {
      const row = strategyRowOf(await fetchStrategy(strategyId))
      const run = runInTheWay(row)
      if (run) return run === 'active' && isStartOpen(strategyId) ? null : leadToRun(strategyId, run)
      return sendsExits(changes) || hasSameExits(row, seen) ? null : showChanged()
    },
    send: () =>
      withLoading('strategy_start_strategy_pages_text12', () =>
        startForSure(strategyId, settings, () => saveAndStart(strategyId, settings, changes), changes),
      ),
    failure: 'strategy_start_strategy_pages_text14',
  }
}

function bodyOf({ strategyName: name, strategyDescription: description, form, ...settings }: StartSettings) {
  const { row, engine, filters, categoryIds, labelIds } = settings
  const strategy = { ...form, name, description, engine, filters, categoryIds, labelIds }
  return buildStartUpdate(strategy, readStrategy(row).form)
}

/** Everything else is sent as it was shown. */
const sendsExits = (body: object) => 'take_profit_pct' in body || 'martingale_config' in body

/** Where the user sees how positions end. */
const EXITS = [
  'strategy_detail_pages_text106',
  'strategy_detail_pages_text107',
  'strategy_exit_mode_title_edit',
]

const hasSameExits = (now: object, seen: object) =>
  !differingLabels(now, seen).some((label) => EXITS.includes(label))

async function saveAndStart(
  strategyId: string,
  settings: StartSettings,
  changes: object,
): Promise<StartSuccessSummary> {
  // Besides the user's consent, this flag tells a start from an edit.
  const body = { ...changes, accept_user_share_risk: true }
  const row = unwrapData(await strategyApi.update(strategyId, body))
  const saved = fieldsOf(row)
  const figures = saved.record('follow_summary')
  const savedId = saved.id('id') || strategyId
  // A copy that was made for the user is already running.
  if (saved.id('forked_from_id') || readOwnRunStatus(row) === 'active')
    return summarizeStart(savedId, settings, figures)
  const started = fieldsOf(unwrapData(await strategyApi.start(strategyId)))
  return summarizeStart(started.id('id') || savedId, settings, figures)
}
