/*
 * Carries out an owner's deeds on one strategy and tells him how they ended. Pausing and deleting
 * go through `change`, which reports success only once `changeForSure` has resolved. Deleting
 * first needs a strategy that isn't running and the user's consent. Closing does its own
 * reporting, since its reply can say that only a part was done.
 */
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import { testStrategy } from '@/strategy/backtest/testStrategy'
import { openEditor } from '@/strategy/editing/openEditor'
import type { StrategyCard } from './card'
import { changeForSure } from './changeForSure'
import { fetchRunStatus } from './fetchRunStatus'
import { tellStrategyChange } from './strategyChanges'

const pause = ({ id }: StrategyCard) =>
  change(id, 'paused', 'strategy_index_pages_text93', () => strategyApi.pause(id))

async function remove({ id, title, runtime }: StrategyCard): Promise<void> {
  if (runtime.status === 'active') return tellThatItRuns()
  const agreed = await confirm({
    title: 'strategy_index_pages_text100',
    content: $tr('strategy_index_pages_text101', { title }),
    confirmText: 'common.delete',
    danger: true,
  })
  if (!agreed) return

  // Another phone may have started it since its card came.
  const status = await fetchRunStatus(id).catch((error: unknown) =>
    showFailure(error, 'strategy_index_pages_text102'),
  )
  // A status that couldn't be read has been reported already and is undefined here: neither branch
  // runs, and nothing is deleted.
  if (status === 'active') {
    // The tapped card is out of date, so the other screens hear of the running strategy before the
    // notice waits for the user.
    tellStrategyChange({ id, status })
    await tellThatItRuns()
  } else if (status !== undefined) {
    await change(id, 'deleted', 'strategy_index_pages_text102', () => strategyApi.remove(id))
  }
}

/** Closes all that the strategy holds, which pauses it too. The user has agreed to both. */
async function close({ id }: StrategyCard): Promise<void> {
  try {
    const reply = await withLoading('strategy_close_positions_loading', () => strategyApi.closePositions(id))
    const field = fieldsOf(unwrapData(reply))
    const isPaused = field.flag('paused')
    const closed = field.value('closed')
    tellStrategyChange(isPaused ? { id, status: 'paused' } : { id })
    // Only an explicit false means that there was nothing to close; a reply without the field
    // counts as a failure. Success also needs a strategy that no longer runs, and a failed status
    // check counts as "active", so the user is warned rather than reassured.
    if (closed === false) toast('strategy_close_positions_none')
    else if (closed !== true) toast('strategy_close_positions_fail')
    else if (isPaused || (await fetchRunStatus(id).catch(() => 'active')) !== 'active')
      toast('strategy_close_positions_success', { icon: 'success' })
    else await tell('strategy_close_positions_still_running')
  } catch (error) {
    showFailure(error, 'strategy_close_positions_fail')
    // Without a status, because an error doesn't prove that the service has closed nothing.
    tellStrategyChange({ id })
  }
}

async function tell(content: string): Promise<void> {
  await confirm({ title: 'assessment_question_pages_text10', content, showCancel: false })
}

const tellThatItRuns = () => tell('strategy_index_pages_text99')

/**
 * The keys also limit what `change` accepts, so a new status needs its text here.
 */
const DONE = {
  paused: 'strategy_index_pages_text58',
  deleted: 'index_assistant_pages_text74',
}

async function change(
  id: string,
  status: keyof typeof DONE,
  failure: string,
  send: () => Promise<unknown>,
): Promise<void> {
  try {
    await changeForSure(id, status, send)
    toast(DONE[status])
  } catch (error) {
    showFailure(error, failure)
  }
}

/** What a user does with a strategy of his own, from its card and from its page. */
export const ownStrategy = { pause, delete: remove, edit: openEditor, backtest: testStrategy, close }
