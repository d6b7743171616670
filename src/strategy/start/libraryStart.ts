import { fieldsOf } from '@/api/fields'
import { isRefusal } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { searchFor, sendForSure } from '@/api/sendForSure'
import { strategyApi } from '@/api/strategy'
import { steadyNow } from '@/platform/steadyClock'
import { fetchWithRunStatus } from '@/strategy/record/fetchRunStatus'
import { readOwnRunStatus } from '@/strategy/record/runStatus'
import { strategyRowOf } from '@/strategy/settings/form'
import { buildStartUpdate } from '@/strategy/settings/payload'
import { startNews } from '@/strategy/settings/startNews'
import { leadToRun, runInTheWay } from './libraryRun'
import type { StartSettings } from './loadStartSettings'
import { findRun, isByEarlierTap, START, startForSure, type FindRun } from './startForSure'
import type { PreparedStart, ReadyStart } from './startStrategy'
import { summarizeStart, type StartSuccessSummary } from './startSummary'

/**
 * A library strategy with the settings from `loadStartSettings`, including the user's changes in their `form`. If a
 * strategy's settings don't fit into that form, `changes` are saved instead. `showChanged` shows what the author has
 * changed since the user saw it, and gets the names.
 */
export function libraryStart(
  strategyId: string,
  settings: StartSettings,
  showChanged: (labels: string[]) => Promise<PreparedStart>,
  changes: object = bodyOf(settings),
): ReadyStart {
  const { strategyName, form, row: seen } = settings
  return {
    strategyId,
    strategyName,
    symbol: form.symbol,
    leverage: form.leverage,
    async lookAgain(isWanted) {
      const { record, status } = await fetchWithRunStatus(strategyId)
      if (!isWanted()) return {}
      const row = strategyRowOf(record)
      const run = runInTheWay(row, status)
      if (run) return isByEarlierTap(strategyId, run) ? null : leadToRun(strategyId, run)
      const news = startNews(changes, row, seen)
      return news.length ? showChanged(news) : null
    },
    send: () =>
      startForSure(
        strategyId,
        settings,
        (find) => saveAndStart(strategyId, settings, changes, find),
        changes,
      ),
    find: () => findRun(strategyId, settings, changes),
    failure: 'strategy_start_strategy_pages_text14',
  }
}

function bodyOf({ strategyName: name, strategyDescription: description, form, ...settings }: StartSettings) {
  const { row, engine, filters, categoryIds, labelIds } = settings
  const strategy = { ...form, name, description, engine, filters, categoryIds, labelIds }
  return buildStartUpdate(strategy, row)
}

/**
 * The save is the start. Its reply needn't say so: unless it names a copy, which then runs, `find` asks the service. Only
 * if nothing runs after a while does a call to start follow: a slow service would start it twice. If either call loses
 * its answer, `sendForSure` looks for the run in the same way, and tells the user.
 */
async function saveAndStart(
  strategyId: string,
  settings: StartSettings,
  changes: object,
  find: FindRun,
): Promise<StartSuccessSummary> {
  let figures = {}
  const summarize = (id: string) => summarizeStart(id, settings, figures)

  async function save() {
    // Besides the user's consent, this flag tells a start from an edit.
    const row = unwrapData(await strategyApi.update(strategyId, { ...changes, accept_user_share_risk: true }))
    const saved = fieldsOf(row)
    figures = saved.record('follow_summary')
    const id = saved.id('id') || strategyId
    return id !== strategyId || readOwnRunStatus(row) === 'active' ? summarize(id) : 'saved'
  }

  async function start() {
    const started = fieldsOf(unwrapData(await strategyApi.start(strategyId)))
    return summarize(started.id('id') || strategyId)
  }

  const saved = await sendForSure<StartSuccessSummary | 'saved'>(START, save, find)
  if (saved !== 'saved') return saved
  const search = { since: steadyNow(), isAnswered: true }
  const run = await searchFor(START, find, search)
  if (run) return run
  try {
    return await sendForSure(START, start, find)
  } catch (error) {
    // The save may have started it only now.
    const late = isRefusal(error) && (await searchFor(START, find, search))
    if (!late) throw error
    return late
  }
}
