import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { sendOrFind, wasRefused } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { currentSession } from '@/api/session'
import { $tr } from '@/locale'
import { noteStrategyDeed } from '@/session/strategyDeeds'
import { noteUnlisted } from '../plaza/unlisted'
import { readRun, tellRun, type PlazaRun, type RunStatus } from '../runs'

export interface LaunchResult {
  /**
   * "created": it doesn't trade yet, as the user wanted. "held": the service has held back the start. "failed": the
   * start has gone wrong. "unclear": it isn't known whether it trades. "lost": it isn't known whether there is an
   * instance. "running": there was already one.
   */
  outcome: 'started' | 'created' | 'held' | 'failed' | 'unclear' | 'lost' | 'running'
  /** In the service's own words. */
  message: string
  /** "" if the service names none. */
  instanceId: string
}

const RUNS: Record<LaunchResult['outcome'], RunStatus> = {
  started: 'active',
  created: 'draft',
  held: 'draft',
  failed: 'draft',
  unclear: 'unknown',
  lost: 'unknown',
  running: 'unknown',
}

interface Launch {
  strategyId: string
  body: { position_actions?: unknown }
  /** Whether the strategy still has the position actions on screen. They apply unless the body has others. */
  isAsSeen: () => Promise<boolean>
}

/**
 * Launches a plaza strategy, and tells all screens. It never starts twice: the user may have started it on another
 * phone or before a reload, so the service is asked first. Null if nothing was sent, because the strategy isn't as the
 * user has seen it. Rejects if the service doesn't say, or has refused.
 */
export async function launchOnce({ strategyId, body, isAsSeen }: Launch): Promise<LaunchResult | null> {
  const session = currentSession()
  const tell = (run: PlazaRun) => session === currentSession() && tellRun(strategyId, run)

  const run = await fetchRun(strategyId)
  if (run.status !== 'never') {
    tell(run)
    return { outcome: 'running', message: '', instanceId: run.instanceId }
  }
  if (!body.position_actions && !(await isAsSeen())) return null
  if (session !== currentSession()) return null
  const result = await send(strategyId, body)
  noteStrategyDeed()
  tell({ status: RUNS[result.outcome], instanceId: result.instanceId })
  return result
}

async function send(strategyId: string, body: object): Promise<LaunchResult> {
  const launch = async () => readLaunchResult(await bitgetApi.launchStrategy(strategyId, body))
  try {
    return await sendOrFind(launch, () => findLaunched(strategyId))
  } catch (error) {
    if (wasRefused(error)) throw error
    return { outcome: 'lost', message: '', instanceId: '' }
  }
}

/** Null if there is still no instance. */
async function findLaunched(strategyId: string): Promise<LaunchResult | null> {
  const { status, instanceId } = await fetchRun(strategyId)
  if (status === 'never') return null
  return { outcome: status === 'active' ? 'started' : 'unclear', message: '', instanceId }
}

async function fetchRun(strategyId: string): Promise<PlazaRun> {
  const reply = await bitgetApi.getStrategyPlazaDetail(strategyId).catch((error: unknown) => {
    if (noteUnlisted(strategyId, error)) throw error
    return null
  })
  const field = fieldsOf(unwrapData(reply))
  if (field.id('bg_strategy_id') !== strategyId) throw new Error($tr('bg_launch_unchecked'))
  return readRun(field.value('user_run_status'), field.value('user_run_instance_id'))
}

export function readLaunchResult(reply: unknown): LaunchResult {
  const field = fieldsOf(unwrapData(reply))
  const { ok, requested } = field.record('start')
  const start = fieldsOf(field.record('start'))
  const isWanted = ['', 'AUTO_START_DISABLED'].includes(start.line('reason').toUpperCase())
  const outcomeOf = () => {
    if (ok === true) return 'started'
    if (ok !== false || typeof requested !== 'boolean') return 'unclear'
    if (requested) return 'failed'
    return isWanted ? 'created' : 'held'
  }
  return {
    outcome: outcomeOf(),
    message: start.line('msg'),
    instanceId: fieldsOf(field.record('instance')).id('instance_id'),
  }
}
