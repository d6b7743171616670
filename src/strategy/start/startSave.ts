import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { buildStrategyUpdate, type StrategyToSave } from '@/strategy/settings/payload'
import type { DetailStartForm } from '@/strategy/settings/startForm'
import { goToMyStrategies } from '@/strategy/tabRequests'
import { showSuccessOnPlaza } from './pendingSuccess'

/** A strategy with the settings that it is started with. */
export interface StartSavePayload extends StrategyToSave {
  name: string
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

export const buildStartSavePayload = ({
  strategyName,
  strategyDescription,
  form,
  ...extras
}: DetailStartForm): StartSavePayload => ({
  ...form,
  ...extras,
  name: strategyName,
  description: strategyDescription,
})

export const buildStartSuccessSummary = (
  strategyId: string,
  { name, symbol, period }: Pick<StartSavePayload, 'name' | 'symbol' | 'period'>,
  figures: Readonly<Record<string, unknown>> = {},
): StartSuccessSummary => ({
  strategy_id: strategyId,
  strategy_name: name,
  symbol: symbol || null,
  timeframe: period || null,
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
  buildStrategyUpdate({ ...payload, acceptUserShareRisk: true })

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
  await showSuccessOnPlaza(buildStartSuccessSummary(runningId, payload, saved.record('follow_summary')))
}
