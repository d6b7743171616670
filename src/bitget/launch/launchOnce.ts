import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { findLater } from '@/api/findLater'
import { unwrapData } from '@/api/reply'
import { searchFor, sendForSure } from '@/api/sendForSure'
import { currentSession } from '@/api/session'
import { $tr } from '@/locale'
import { beginAttempt, type Attempt } from '@/session/attempt'
import { noteStrategyDeed } from '@/session/strategyDeeds'
import { noteUnlisted } from '../plaza/unlisted'
import { readRun, tellRun, type PlazaRun, type RunStatus } from '../runs'

export interface LaunchResult {
  /**
   * "created": it doesn't trade yet, as the user wanted. "held": the service has held back the start. "failed": the
   * start has gone wrong. "unclear": it isn't known whether it trades. "running": there was already one.
   */
  outcome: 'started' | 'created' | 'held' | 'failed' | 'unclear' | 'running'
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
  running: 'unknown',
}

export interface LaunchBody {
  auto_start?: boolean
  position_actions?: unknown
}

/** One of which nobody knows. */
export interface LostLaunch {
  strategyId: string
  body: LaunchBody
}

interface Launch extends LostLaunch {
  /** Whether the strategy still has the position actions on screen. They apply unless the body has others. */
  isAsSeen: () => Promise<boolean>
  /** Nobody knows what has come of the user's last try. */
  isLost?: boolean
  /** The user can call it off until it is sent. */
  attempt?: Attempt
}

/**
 * Launches a plaza strategy, and tells all screens. It never starts twice: the user may have started it on another
 * phone or before a reload, so the service is asked first. Null if nothing was sent, because the strategy isn't as the
 * user has seen it. Rejects if the service doesn't say, or has refused: the user can then try again.
 */
export async function launchOnce({
  strategyId,
  body,
  isAsSeen,
  isLost,
  attempt = beginAttempt(),
}: Launch): Promise<LaunchResult | null> {
  const session = currentSession()
  const tell = (run: PlazaRun) => session === currentSession() && tellRun(strategyId, run)

  const ask = () => fetchRun(strategyId)
  const run = (isLost && (await searchFor(wishOf(body), ask))) || (await ask())
  if (run.status !== 'never') {
    tell(run)
    return { outcome: 'running', message: '', instanceId: run.instanceId }
  }
  if (!body.position_actions && !(await isAsSeen())) return null
  if (session !== currentSession() || !attempt.maySend()) return null
  try {
    const result = await send(strategyId, body)
    tell({ status: RUNS[result.outcome], instanceId: result.instanceId })
    return result
  } finally {
    noteStrategyDeed()
  }
}

const wantsStart = ({ auto_start }: LaunchBody) => auto_start !== false

export const wishOf = (body: LaunchBody) => ({
  what: wantsStart(body) ? 'mine_index_pages_bitgetLaunchSubmit' : 'mine_index_pages_bitgetFormCreateSubmit',
})

function send(strategyId: string, body: LaunchBody): Promise<LaunchResult> {
  const launch = async () => readLaunchResult(await bitgetApi.launchStrategy(strategyId, body))
  return sendForSure(wishOf(body), launch, (hangs) => find(strategyId, body, hangs))
}

async function find(strategyId: string, body: LaunchBody, hangs = false): Promise<LaunchResult | null> {
  const { status, instanceId } = await fetchRun(strategyId)
  // It may exist before it is started.
  if (status === 'never' || (hangs && wantsStart(body) && status !== 'active')) return null
  const outcome = status === 'active' ? 'started' : wantsStart(body) ? 'unclear' : 'created'
  return { outcome, message: '', instanceId }
}

/**
 * What has come of a launch that got no answer, once the service says so: null only if nothing has. Rejects if nobody
 * ever knows, or if its user has left.
 */
export async function findLostLaunch({ strategyId, body }: LostLaunch): Promise<LaunchResult | null> {
  const result = await findLater(() => find(strategyId, body))
  if (!result) return null
  tellRun(strategyId, { status: RUNS[result.outcome], instanceId: result.instanceId })
  noteStrategyDeed()
  return result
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
