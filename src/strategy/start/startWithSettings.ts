import { ensureSurveyForStart, ensureTradableBalance } from '@/account/gates'
import { getUserId } from '@/session/userInfo'
import { belongsToUser } from '@/session/userState'
import { BusinessError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { sendOrFind } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { toast, withLoading } from '@/platform/dialogs'
import { readOwnRunStatus } from '@/strategy/card/runStatus'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import { buildStrategyUpdate } from '@/strategy/settings/payload'
import { confirmLeverageConflict } from './leverageConflict'
import type { StartSettings } from './loadStartSettings'
import { startOnce } from './startOnce'
import { summarizeStart, type StartSuccessSummary } from './startSummary'

interface StartRequest {
  strategyId: string
  /** As `loadStartSettings` has read them, with what the user has changed in `form`. */
  settings: StartSettings
  /** The user has ticked that he bears the risk of a shared strategy; any other asks for no tick. */
  acceptsSharedRisk: boolean
  /** What to save of a strategy whose settings have no place in `form`. */
  changes?: object
}

/**
 * The end of every start of a library strategy: the last gates, the save, the start. Resolves with what runs now,
 * or with null when nothing does, and the user has been told why.
 */
export async function startWithSettings(request: StartRequest): Promise<StartSuccessSummary | null> {
  const { strategyId, settings, acceptsSharedRisk, changes = bodyOf(settings) } = request
  if (settings.isShared && !acceptsSharedRisk) {
    toast('strategy.userShare.startBlocked', { duration: 2500 })
    return null
  }
  const { strategyName, form } = settings
  const { symbol, leverage } = form
  return startOnce(async () => {
    if (!(await passLastGates({ strategyId, strategyName, symbol, leverage }))) return null
    return withLoading('strategy_start_strategy_pages_text12', () =>
      startForSure(strategyId, settings, () => saveAndStart(strategyId, settings, changes)),
    )
  }, 'strategy_start_strategy_pages_text14')
}

interface StrategyAtTheGates {
  /** Empty for one that is yet to be made. */
  strategyId: string
  strategyName: string
  symbol: string
  leverage: string
}

/** What is asked once the settings stand. The user may have been away for an assessment, so the money counts again. */
export async function passLastGates({ symbol, leverage, ...strategy }: StrategyAtTheGates): Promise<boolean> {
  return (
    (await ensureSurveyForStart(strategy)) &&
    (await ensureTradableBalance()) &&
    (await confirmLeverageConflict(strategy.strategyId, symbol, leverage))
  )
}

/** Strategies whose last start got no answer: they may run all the same. */
const unanswered = new Set<string>()
belongsToUser(() => unanswered.clear())

/**
 * Starts nothing twice: where the answer is lost, the service is asked whether the strategy runs, now or before the
 * next try.
 */
export async function startForSure(
  id: string,
  settings: StartSettings,
  send: () => Promise<StartSuccessSummary>,
): Promise<StartSuccessSummary> {
  const started =
    (unanswered.has(id) && (await findRun(id, settings))) || (await sendStart(id, settings, send))
  unanswered.delete(id)
  tellStrategyChange({ id, status: 'active' })
  return started
}

async function sendStart(
  id: string,
  settings: StartSettings,
  send: () => Promise<StartSuccessSummary>,
): Promise<StartSuccessSummary> {
  unanswered.add(id)
  try {
    return await sendOrFind(send, () => findRun(id, settings))
  } catch (error) {
    if (error instanceof BusinessError) unanswered.delete(id)
    // Its lists may know more.
    tellStrategyChange({ id })
    throw error
  }
}

async function findRun(id: string, settings: StartSettings): Promise<StartSuccessSummary | null> {
  const row = unwrapData(await strategyApi.getDetail(id))
  if (readOwnRunStatus(row, getUserId()) !== 'active') return null
  return summarizeStart(id, settings, fieldsOf(row).record('metrics'))
}

function bodyOf({ strategyName: name, strategyDescription: description, form, ...settings }: StartSettings) {
  const { engine, filters, categoryIds, labelIds } = settings
  return buildStrategyUpdate({ ...form, name, description, engine, filters, categoryIds, labelIds })
}

async function saveAndStart(
  strategyId: string,
  settings: StartSettings,
  changes: object,
): Promise<StartSuccessSummary> {
  // Beside the user's consent, the flag tells a start from an edit.
  const body = { ...changes, accept_user_share_risk: true }
  const row = unwrapData(await strategyApi.update(strategyId, body))
  const saved = fieldsOf(row)
  const figures = saved.record('follow_summary')
  const savedId = saved.id('id') || strategyId
  // A copy made for the user runs already.
  if (saved.id('forked_from_id') || readOwnRunStatus(row, getUserId()) === 'active')
    return summarizeStart(savedId, settings, figures)
  const started = fieldsOf(unwrapData(await strategyApi.start(strategyId)))
  return summarizeStart(started.id('id') || savedId, settings, figures)
}
