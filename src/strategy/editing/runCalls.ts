import { CallError } from '@/api/failure'
import { sendOrFind } from '@/api/lostAnswer'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { fetchRunStatus } from '@/strategy/card/fetchRunStatus'
import { fetchStrategy } from '@/strategy/card/fetchStrategy'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import { strategyRowOf } from '@/strategy/settings/form'
import { tradesAsSeen } from '@/strategy/start/tradesAsSeen'

/** If the answer is lost, the service is asked for the strategy's status. */
async function change(id: string, status: 'paused' | 'active', send: () => Promise<unknown>) {
  try {
    return await sendOrFind(send, async () => ((await fetchRunStatus(id)) === status ? { status } : null))
  } finally {
    tellStrategyChange({ id })
  }
}

/** Pauses a strategy for a save that needs this. */
export const pauseRun = (id: string) => change(id, 'paused', () => strategyApi.pause(id))

/** Resumes it afterwards, but only with the settings of `saved`, the record that the user has left. */
export async function resumeRun(id: string, saved: object): Promise<unknown> {
  const now = strategyRowOf(await fetchStrategy(id))
  if (!tradesAsSeen(now, saved)) throw new CallError($tr('strategy_edit_changed_while_paused'))
  return change(id, 'active', () => strategyApi.resume(id))
}
