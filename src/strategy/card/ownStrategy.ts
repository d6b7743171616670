import { ensureExchangeConnected, ensureStrategyGuide } from '@/account/gates'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { sendOrFind } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import { testStrategy } from '@/strategy/backtest/testStrategy'
import { openEditor } from '@/strategy/editing/openEditor'
import { passLastGates } from '@/strategy/start/startWithSettings'
import type { StrategyCard } from './card'
import { fetchRunStatus } from './fetchRunStatus'
import { tellStrategyChange } from './strategyChanges'
import { fetchStrategyKind } from './strategyKind'

async function start(card: StrategyCard): Promise<void> {
  const { id, title, symbol, leverage } = card
  if (!(await ensureStrategyGuide()) || !(await ensureExchangeConnected())) return
  if (!(await passLastGates({ strategyId: id, strategyName: title, symbol, leverage }))) return

  // A grid that is started like the others would trade by their rules: without knowing, nothing starts.
  const kind =
    card.kind ??
    (await fetchStrategyKind(id).catch((error: unknown) => showFailure(error, 'strategy_index_pages_text87')))
  if (!kind) return
  await change(id, 'active', 'index_index_pages_text24', () =>
    kind === 'range-grid' ? strategyApi.startRangeGrid(id) : strategyApi.start(id),
  )
}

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
  if (status === 'active') {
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
    if (closed === false) toast('strategy_close_positions_none')
    else if (closed !== true) toast('strategy_close_positions_fail')
    else if (isPaused || (await fetchRunStatus(id).catch(() => 'active')) !== 'active')
      toast('strategy_close_positions_success', { icon: 'success' })
    else await tell('strategy_close_positions_still_running')
  } catch (error) {
    showFailure(error, 'strategy_close_positions_fail')
    tellStrategyChange({ id })
  }
}

async function tell(content: string): Promise<void> {
  await confirm({ title: 'assessment_question_pages_text10', content, showCancel: false })
}

const tellThatItRuns = () => tell('strategy_index_pages_text99')

const DONE = {
  active: 'strategy_index_pages_text94',
  paused: 'strategy_index_pages_text58',
  deleted: 'index_assistant_pages_text74',
}

/** Tells only what has happened: where the answer is lost, the service is asked how the strategy stands. */
async function change(
  id: string,
  status: keyof typeof DONE,
  failure: string,
  send: () => Promise<unknown>,
): Promise<void> {
  try {
    await sendOrFind(send, async () => ((await fetchRunStatus(id)) === status ? status : null))
    toast(DONE[status])
    tellStrategyChange({ id, status })
  } catch (error) {
    showFailure(error, failure)
    // It may have got through all the same, and show later.
    tellStrategyChange({ id })
  }
}

/** What a user does with a strategy of his own, from its card and from its page. */
export const ownStrategy = { start, pause, delete: remove, edit: openEditor, backtest: testStrategy, close }
