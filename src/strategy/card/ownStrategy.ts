import {
  ensureExchangeConnected,
  ensureStrategyGuide,
  ensureSurveyForStart,
  ensureTradableBalance,
} from '@/account/gates'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { confirm, toast } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { isRangeGrid } from '@/strategy/settings/rangeGrid'
import { confirmLeverageConflict } from '@/strategy/start/leverageConflict'
import { isMartingale } from '@/strategy/start/startConfigUrl'
import type { StrategyCard } from './card'
import { tellStrategyChange } from './strategyChanges'

async function start({ id, title, symbol, leverage }: StrategyCard): Promise<void> {
  if (!(await ensureStrategyGuide())) return
  if (!(await ensureExchangeConnected())) return
  if (!(await ensureSurveyForStart({ strategyId: id, strategyName: title }))) return
  if (!(await ensureTradableBalance())) return
  if (!(await confirmLeverageConflict(id, symbol, leverage))) return

  // A grid that is started like the others would trade by their rules: without knowing, nothing starts.
  const kind = await readKind(id).catch((error: unknown) => showFailure(error, 'strategy_index_pages_text87'))
  if (!kind) return
  await change(id, 'active', 'index_index_pages_text24', () =>
    kind === 'range-grid' ? strategyApi.startRangeGrid(id) : strategyApi.start(id),
  )
}

const pause = ({ id }: StrategyCard) =>
  change(id, 'paused', 'strategy_index_pages_text93', () => strategyApi.pause(id))

async function remove({ id, title, runtime }: StrategyCard): Promise<void> {
  if (runtime.status === 'active') {
    await confirm({
      title: 'assessment_question_pages_text10',
      content: 'strategy_index_pages_text99',
      showCancel: false,
    })
    return
  }
  const agreed = await confirm({
    title: 'strategy_index_pages_text100',
    content: $tr('strategy_index_pages_text101', { title }),
    confirmText: 'common.delete',
    danger: true,
  })
  if (agreed) await change(id, 'deleted', 'strategy_index_pages_text102', () => strategyApi.remove(id))
}

const EDITORS = {
  'range-grid': '/pages/strategy/range-grid-edit',
  martingale: '/pages/strategy/martingale-edit',
  other: '/pages/strategy/edit-strategy',
} as const

/** Each kind of strategy has an editor of its own. */
async function edit({ id, title: name }: StrategyCard): Promise<void> {
  const kind = await readKind(id).catch(() => 'other' as const)
  await open(EDITORS[kind], { id, name })
}

async function readKind(id: string): Promise<keyof typeof EDITORS> {
  const field = fieldsOf(unwrapData(await strategyApi.getDetail(id)))
  if (!isMartingale(field.line('engine'))) return 'other'
  return isRangeGrid(field.value('martingale_config')) ? 'range-grid' : 'martingale'
}

const DONE = {
  active: 'strategy_index_pages_text94',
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
    await send()
    toast(DONE[status])
    tellStrategyChange({ id, status })
  } catch (error) {
    showFailure(error, failure)
    // The answer may have got lost after the deed.
    tellStrategyChange({ id })
  }
}

/** What a card asks for. */
export const ownStrategy = { start, pause, delete: remove, edit }
