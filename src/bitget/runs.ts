import { shallowReactive } from 'vue'
import { belongsToUser } from '@/session/userState'

/** Whether the user runs a plaza strategy. */
export type RunStatus = 'never' | 'active' | 'paused' | 'draft' | 'stopped' | 'unknown'

export interface PlazaRun {
  status: RunStatus
  /** "" if the service names none. */
  instanceId: string
}

const WORDS: Record<string, RunStatus> = {
  active: 'active',
  enabled: 'active',
  running: 'active',
  paused: 'paused',
  pause: 'paused',
  draft: 'draft',
  created: 'draft',
  stopped: 'stopped',
  stop: 'stopped',
}
const NO_RUN = ['', '0', 'none', 'null', 'undefined', 'nil', 'nan']
export const NEVER_RUN: PlazaRun = { status: 'never', instanceId: '' }

/** The service's words for a strategy's run, or for an instance's status. */
export function readRun(status: unknown, instanceId: unknown): PlazaRun {
  const word = String(status ?? '')
    .trim()
    .toLowerCase()
  if (NO_RUN.includes(word)) return NEVER_RUN
  return { status: WORDS[word] ?? 'unknown', instanceId: String(instanceId ?? '').trim() }
}

/**
 * The one status of each plaza strategy, for all screens. It is updated when records are read, and when the service
 * has accepted a launch or an action, so that no other screen offers a second start.
 */
const runs = shallowReactive(new Map<string, PlazaRun>())
/** When the app itself learned of a run. A record that was asked for before that knows less. */
const told = new Map<string, number>()
let turn = 0
belongsToUser(() => {
  runs.clear()
  told.clear()
})

export const runOf = (strategyId: string): PlazaRun => runs.get(strategyId) ?? NEVER_RUN

/** Whether any plaza strategy is known to run. */
export const hasActiveRun = () => [...runs.values()].some(({ status }) => status === 'active')

/** Call it after a launch, and after an instance was started, paused or deleted. */
export function tellRun(strategyId: string, run: PlazaRun): void {
  if (!strategyId) return
  told.set(strategyId, ++turn)
  runs.set(strategyId, run)
}

/** Call it before asking for records, and pass what they say to the returned function. */
export function expectRuns(): (strategyId: string, run: PlazaRun) => void {
  const asked = turn
  return (strategyId, run) => {
    if (strategyId && (told.get(strategyId) ?? 0) <= asked) runs.set(strategyId, run)
  }
}

/** The text of a button that starts the strategy. */
export const RUN_TEXTS: Record<RunStatus, string> = {
  never: 'mine_index_pages_bitgetLaunchButton',
  active: 'mine_index_pages_bitgetStrategyStatusEnabled',
  paused: 'strategy_index_pages_text58',
  draft: 'mine_index_pages_bitgetLaunchStatusDraft',
  stopped: 'strategy_index_pages_text59',
  unknown: 'mine_index_pages_bitgetLaunchOwned',
}
