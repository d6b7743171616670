import { storeForUser } from '@/account/userState'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { switchTab } from '@/platform/pages'
import type { StrategyFilter } from '@/strategy/settings/filters'
import type { StrategyConfigForm } from '@/strategy/settings/form'
import { buildStrategyPayload } from '@/strategy/settings/payload'
import { goToMyStrategies } from '@/strategy/tabRequests'

export interface StartSavePayload {
  name: string
  description: string
  config: StrategyConfigForm & { filters: StrategyFilter[] }
}

/** What the success popup shows of a start, with the figures that the service adds under its own names. */
export interface StartSuccessSummary {
  readonly [figure: string]: unknown
  strategy_id: string
  strategy_name: string
  symbol: string | null
  timeframe: string | null
}

interface StartOptions {
  /** false stays on the page that has started the strategy. */
  navigateToMine?: boolean
}

export const buildStartSavePayload = (
  name: string,
  description: string,
  form: StrategyConfigForm,
  filters: StrategyFilter[],
): StartSavePayload => ({
  name: name || 'Strategy',
  description: description || name || 'Strategy',
  config: { ...form, filters },
})

export const buildStartSuccessSummary = (
  strategyId: string,
  { name, config }: StartSavePayload,
  figures: Readonly<Record<string, unknown>> = {},
): StartSuccessSummary => ({
  strategy_id: strategyId,
  strategy_name: name,
  symbol: config.symbol || null,
  timeframe: config.period || null,
  ...figures,
})

/** Saves a strategy of the library with the user's settings, which starts it. */
export async function saveStrategyForStart(
  strategyId: string,
  payload: StartSavePayload,
  options?: StartOptions,
): Promise<StartSuccessSummary> {
  return finishStartSave(
    await strategyApi.update(strategyId, startBody(payload)),
    strategyId,
    payload,
    options,
  )
}

/** Whoever comes to a start has accepted the risk of a strategy that another user shares. */
const startBody = (payload: StartSavePayload) =>
  buildStrategyPayload({ ...payload, accept_user_share_risk: true })

/** The service may answer with a copy that it has made for the user. */
export function finishStartSave(
  reply: unknown,
  strategyId: string,
  payload: StartSavePayload,
  { navigateToMine = true }: StartOptions = {},
): StartSuccessSummary {
  const saved = fieldsOf(unwrapData(reply))
  if (navigateToMine) void goToMyStrategies()
  return buildStartSuccessSummary(saved.id('id') || strategyId, payload, saved.record('follow_summary'))
}

/** The start after the assessment. Its success shows on the strategy tab. */
export async function saveAndStartStrategy(strategyId: string, payload: StartSavePayload): Promise<void> {
  const saved = fieldsOf(unwrapData(await strategyApi.update(strategyId, startBody(payload))))
  let runningId = saved.id('id') || strategyId
  // A copy made for the user runs already.
  if (!saved.id('forked_from_id')) {
    runningId = fieldsOf(unwrapData(await strategyApi.start(strategyId))).id('id') || runningId
  }
  const summary = buildStartSuccessSummary(runningId, payload, saved.record('follow_summary'))
  storeForUser('strategy.startSuccessPending', summary)
  await switchTab('/pages/strategy/index')
}
