import { ensureSurveyForStart, ensureTradableBalance } from '@/account/gates'
import { getUserId } from '@/account/userInfo'
import { belongsToUser } from '@/account/userState'
import { BusinessError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { toast, withLoading } from '@/platform/dialogs'
import { readOwnRunStatus } from '@/strategy/card/runStatus'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import { buildStrategyUpdate } from '@/strategy/settings/payload'
import { confirmLeverageConflict } from './leverageConflict'
import type { StartSettings } from './loadStartSettings'
import { startOnce } from './startOnce'
import { buildStartSavePayload, buildStartSuccessSummary, type StartSuccessSummary } from './startSave'

interface StartRequest {
  strategyId: string
  /** As `loadStartSettings` has read them, with what the user has changed in `form`. */
  settings: StartSettings
  /** The user has ticked that he bears the risk of a shared strategy; any other asks for no tick. */
  acceptsSharedRisk: boolean
}

/** Strategies whose last start got no answer: they may run all the same. */
const unanswered = new Set<string>()
belongsToUser(() => unanswered.clear())

/**
 * The end of every start of a library strategy: the last gates, the save, the start. Resolves with what runs now,
 * or with null when nothing does, and the user has been told why.
 */
export async function startWithSettings(request: StartRequest): Promise<StartSuccessSummary | null> {
  const { strategyId, settings, acceptsSharedRisk } = request
  if (settings.isShared && !acceptsSharedRisk) {
    toast('strategy.userShare.startBlocked')
    return null
  }
  const { strategyName, form } = settings
  const started = await startOnce(async () => {
    if (!(await ensureSurveyForStart({ strategyId, strategyName }))) return null
    if (!(await ensureTradableBalance())) return null
    if (!(await confirmLeverageConflict(strategyId, form.symbol, form.leverage))) return null
    return withLoading('strategy_start_strategy_pages_text12', () => startForSure(strategyId, settings))
  }, 'strategy_start_strategy_pages_text14')
  return typeof started === 'string' ? null : started
}

/** Sends a start once: where its answer is lost, the service is asked whether the strategy runs. */
async function startForSure(strategyId: string, settings: StartSettings): Promise<StartSuccessSummary> {
  const payload = buildStartSavePayload(settings)
  const runs = async () => {
    const row = unwrapData(await strategyApi.getDetail(strategyId))
    return readOwnRunStatus(row, getUserId()) === 'active'
  }
  let summary = buildStartSuccessSummary(strategyId, payload)
  if (!unanswered.has(strategyId) || !(await runs())) {
    unanswered.add(strategyId)
    try {
      summary = await saveAndStart(strategyId, payload)
    } catch (error) {
      const isRefused = error instanceof BusinessError
      if (isRefused) unanswered.delete(strategyId)
      if (isRefused || !(await runs().catch(() => false))) throw error
    }
  }
  unanswered.delete(strategyId)
  tellStrategyChange({ id: strategyId, status: 'active' })
  return summary
}

async function saveAndStart(
  strategyId: string,
  payload: ReturnType<typeof buildStartSavePayload>,
): Promise<StartSuccessSummary> {
  const body = buildStrategyUpdate({ ...payload, acceptUserShareRisk: true })
  const row = unwrapData(await strategyApi.update(strategyId, body))
  const saved = fieldsOf(row)
  const summarize = (id: string) => buildStartSuccessSummary(id, payload, saved.record('follow_summary'))
  const savedId = saved.id('id') || strategyId
  // A copy made for the user runs already.
  if (saved.id('forked_from_id') || readOwnRunStatus(row, getUserId()) === 'active') return summarize(savedId)
  const started = fieldsOf(unwrapData(await strategyApi.start(strategyId)))
  return summarize(started.id('id') || savedId)
}
