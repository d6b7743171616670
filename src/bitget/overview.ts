/*
 * Fetches the number of running instances, today's profit and the number of positions, and shares
 * the answer among its users until it is outdated. A second request goes out only if the first
 * reply lacks the running count.
 */
import { sharedAnswer } from '@/session/sharedAnswer'
import { strategyDeeds } from '@/session/strategyDeeds'
import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'

/** All of the user's instances together, on any account; null is unknown. */
export interface RunsOverview {
  running: number | null
  todayPnl: number | null
  positions: number | null
  /** Something couldn't be counted. */
  isPartial: boolean
}

async function fetchRunsOverview(): Promise<RunsOverview> {
  const data = unwrapData(await bitgetApi.getMyStrategiesOverview())
  // Throwing makes the request fail, so that a useless reply isn't kept as an overview of unknown
  // figures.
  if (!isPlainObject(data)) throw new Error('the reply has no overview')
  const field = fieldsOf(data)
  return {
    running: field.number('running_instances') ?? (await countRunning()),
    todayPnl: fieldsOf(field.record('today')).number('net_pnl'),
    positions: fieldsOf(field.record('positions')).number('count'),
    isPartial: field.list('errors').length > 0,
  }
}

/** If the overview leaves it out, the business overview may have it. */
async function countRunning(): Promise<number | null> {
  // A failure here leaves just this count unknown; the figures already read survive.
  const field = fieldsOf(unwrapData(await bitgetApi.getBusinessOverview().catch(() => null)))
  const counted = fieldsOf(field.record('counts')).number('running_instances', 'enabled', 'running')
  if (counted !== null) return counted
  const instances = field.value('instances')
  // Without a list the count is unknown, whereas an empty list counts as 0.
  if (!Array.isArray(instances)) return null
  return instances.filter((row) => fieldsOf(row).line('status').toLowerCase() === 'enabled').length
}

export const runsOverview = sharedAnswer(fetchRunsOverview, { fresh: 5000, outdatedBy: strategyDeeds })
