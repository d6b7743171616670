import { computed } from 'vue'
import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { findList, unwrapData } from '@/api/reply'
import { sharedAnswer } from '@/session/sharedAnswer'
import { strategyDeeds } from '@/session/strategyDeeds'
import { useLoaded } from '@/ui/useLoaded'
import type { PagedReply } from '@/ui/usePagedList'
import { obstacleOn, remedyFor } from '../obstacles'
import { expectRuns, readRun, runOf } from '../runs'
import { readInstance, type BitgetInstance } from './instance'
import { noteFirstMet } from './knownInstance'

/** An instance with the figures of its card; null is unknown. */
export interface ListedInstance extends BitgetInstance {
  todayPnl: number | null
  /** What it ties up, in USDT. */
  margin: number | null
  unrealizedPnl: number | null
  /** The exchange and the ledger don't agree yet on what it holds. */
  isReconciling: boolean
  /** In percent. */
  winRate: string
  profitFactor: unknown
  profitFactorState: string
  lastTradeAt: number | null
}

function readListed(row: unknown): ListedInstance {
  const field = fieldsOf(row)
  const positions = fieldsOf(field.record('positions'))
  const state = positions.line('state').toLowerCase()
  // The exchange knows only what the whole account holds.
  const isOwn = positions.line('attribution').toLowerCase() === 'instance_ledger'
  const isKnown = isOwn && state !== 'unknown'
  return {
    ...readInstance(row),
    todayPnl: fieldsOf(field.record('today')).number('net_pnl'),
    margin: isKnown ? positions.number('margin_usdt') : null,
    unrealizedPnl: isKnown ? positions.number('unrealized_pnl_usdt') : null,
    isReconciling: state === 'unknown',
    winRate: field.line('win_rate'),
    profitFactor: field.value('payoff_ratio'),
    profitFactorState: field.line('payoff_ratio_state'),
    lastTradeAt: field.number('last_trade_at_ms'),
  }
}

const RUNNING = 'enabled'
const isRunning = ({ status }: BitgetInstance) => status === RUNNING

/** All running instances, on any account. */
export const runningInstances = sharedAnswer(
  async () => {
    const { rows } = await fetchListedInstances({ status: RUNNING, keyword: '' }, 1, 50)
    if (!rows) throw new Error('the reply has no list')
    return rows
  },
  { fresh: 8000, outdatedBy: strategyDeeds },
)

/** The accounts with running instances, for a screen that shows these. */
export function useRunningAccounts(when: () => boolean = () => true) {
  useLoaded(runningInstances.get, { when, outdatedBy: strategyDeeds })
  return computed(() =>
    when() ? (runningInstances.answer.value ?? []).map(({ credentialId }) => credentialId) : [],
  )
}

/** Whether a running instance can't trade. */
export const hasStoppedRun = () =>
  (runningInstances.answer.value ?? []).some(({ credentialId }) => obstacleOn(credentialId) !== null)

/** What keeps the user's run of a plaza strategy from trading; null if nothing is known to. */
export function remedyForRun(strategyId: string) {
  const { status, instanceId } = runOf(strategyId)
  const run = runningInstances.answer.value?.find(({ id }) => id === instanceId)
  return status === 'active' && run ? remedyFor(run.credentialId) : null
}

interface InstanceQuery {
  /** "" means any status. */
  status: string
  keyword: string
}

export type InstancePage = PagedReply<ListedInstance, { isPartial: boolean; total: number | null }>

/** A page of the user's instances. Their status is passed on to all screens. */
export async function fetchListedInstances(
  { status, keyword }: InstanceQuery,
  page: number,
  size: number,
): Promise<InstancePage> {
  const note = expectRuns()
  const reply = await bitgetApi.getMyStrategies({ page, page_size: size, status, keyword })
  const rows = findList(reply)?.map(readListed)
  if (rows) noteFirstMet(rows)
  if (rows && page === 1 && rows.length < size && !keyword.trim() && ['', RUNNING].includes(status))
    runningInstances.keep(rows.filter(isRunning))
  // Only the complete list says whether another instance of a strategy is running.
  if (rows && page === 1 && !status && !keyword.trim()) noteRuns(rows, note)
  const field = fieldsOf(unwrapData(reply))
  const total = field.number('total')
  return { rows, total, summary: { isPartial: field.list('errors').length > 0, total } }
}

function noteRuns(rows: readonly ListedInstance[], note: ReturnType<typeof expectRuns>) {
  // The last one counts, so running instances come last.
  const runsLast = [...rows].sort((a, b) => Number(a.status === 'enabled') - Number(b.status === 'enabled'))
  for (const { plazaId, status, id } of runsLast) note(plazaId, readRun(status, id))
}

/** For what the record of an instance lacks. */
export async function findListed(id: string): Promise<ListedInstance | undefined> {
  const { rows } = await fetchListedInstances({ status: '', keyword: '' }, 1, 50)
  return rows?.find((instance) => instance.id === id)
}
