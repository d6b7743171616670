import { $tr } from '@/locale'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { ensureExchangeConnected, ensureSurveyForStart, ensureTradableBalance } from '@/account/gates'
import { confirmLeverageConflict } from './leverageConflict'
import { labelOf, TRADE_MODES } from '@/strategy/settings/options'
import { formatOrderPercent, hasOrderPercent, orderInputModeLabel } from '@/strategy/settings/orderSize'
import { showSuccessOnPlaza } from './pendingSuccess'
import { loadStartSettings, type StartSettings } from './loadStartSettings'
import { startOnce } from './startOnce'
import { orderAmountRow } from './startSettings'
import type { DetailStartForm } from '@/strategy/settings/startForm'
import {
  buildStartSavePayload,
  saveAndStartStrategy,
  saveStrategyForStart,
  type StartSuccessSummary,
} from './startSave'

/**
 * "ok": the strategy runs. "need_…": that gate holds the start, or the page to complete it is open. "error": it
 * failed or the user has thought better of it. "busy": another start is under way. The user knows in every case.
 */
export type QuickStartResult =
  'ok' | 'error' | 'busy' | 'need_weex' | 'need_survey' | 'need_balance' | 'need_wizard'

interface StrategyToStart {
  strategyId: string
  fallbackName?: string
}

export interface QuickStartOptions extends StrategyToStart {
  /** For a caller that has looked at the balance itself. */
  skipBalanceCheck?: boolean
  /** Asks when another strategy on the same pair runs with another leverage. */
  checkLeverage?: boolean
  /** The settings that the user has seen and agreed to. Without them the strategy's own are read. */
  settings?: StartSettings
  navigateToMine?: boolean
  onSuccessData?: (summary: StartSuccessSummary) => void
}

export const STARTING = 'strategy_start_strategy_pages_text12'

/** Starts a strategy of the library with its own settings, after every gate. */
export function quickStartStrategy(options: QuickStartOptions): Promise<QuickStartResult> {
  return startNamed(options, async (strategyId, name) => {
    if (!(await ensureExchangeConnected())) return 'need_weex'
    if (!(await ensureSurveyForStart({ strategyId, strategyName: name }))) return 'need_survey'
    if (!options.skipBalanceCheck && !(await ensureTradableBalance())) return 'need_balance'

    const seen = options.settings?.problem === null ? options.settings : undefined
    const settings = seen ?? (await withLoading(STARTING, () => loadStartSettings(strategyId, name)))
    if (settings.running) {
      options.onSuccessData?.(settings.running)
      return 'ok'
    }
    if (!(await isReady(settings))) return 'need_wizard'
    const { symbol, leverage } = settings.form
    if (options.checkLeverage && !(await confirmLeverageConflict(strategyId, symbol, leverage)))
      return 'error'

    const summary = await withLoading(STARTING, () =>
      saveStrategyForStart(strategyId, buildStartSavePayload(settings), options),
    )
    options.onSuccessData?.(summary)
    return 'ok'
  })
}

/**
 * Takes up a start that had to wait for the risk assessment. Some time has passed, so the user sees once more
 * what is going to run.
 */
export function startStrategyAfterSurvey(strategy: StrategyToStart): Promise<QuickStartResult> {
  return startNamed(strategy, async (strategyId, name) => {
    if (!(await ensureExchangeConnected())) return 'need_weex'
    const settings = await withLoading('mine_index_pages_text43', () => loadStartSettings(strategyId, name))
    if (settings.running) {
      await showSuccessOnPlaza(settings.running)
      return 'ok'
    }
    if (!(await isReady(settings))) return 'need_wizard'
    const { symbol, leverage } = settings.form
    if (!(await confirmStart(settings))) return 'error'
    if (!(await confirmLeverageConflict(strategyId, symbol, leverage))) return 'error'
    await withLoading(STARTING, () => saveAndStartStrategy(strategyId, buildStartSavePayload(settings)))
    return 'ok'
  })
}

async function startNamed(
  { strategyId, fallbackName = '' }: StrategyToStart,
  start: (id: string, name: string) => Promise<QuickStartResult>,
): Promise<QuickStartResult> {
  const id = strategyId.trim()
  if (id) return startOnce(() => start(id, fallbackName.trim() || 'Strategy'), 'strategy_index_pages_text88')
  toast('utils_strategystartflow_utils_text2')
  return 'error'
}

/** Where something is missing, the user hears of it, and the page to complete it opens. */
async function isReady({ problem, editor }: StartSettings): Promise<boolean> {
  if (problem === null) return true
  toast(problem)
  if (editor) await open(editor)
  return false
}

function confirmStart({ strategyName, form }: DetailStartForm): Promise<boolean> {
  const { symbol, order } = form
  const amount = orderAmountRow(form)
  const rows = [
    ['api_adapters_api_text32', strategyName],
    ['strategy_index_pages_text123', symbol],
    ['strategy_index_pages_text124', form.period],
    ['strategy_trade_mode_label', $tr(labelOf(TRADE_MODES, form.tradeMode))],
    ['strategy_index_pages_text125', `${form.leverage}x`],
    ['strategy_order_input_mode_label', orderInputModeLabel(order.mode, symbol)],
    ['strategy_order_percent_label', hasOrderPercent(order.percent) && formatOrderPercent(order.percent)],
    [amount.label, amount.value],
  ]
  return confirm({
    title: 'strategy_start_confirm_title',
    content: rows
      .filter(([, value]) => value)
      .map(([label, value]) => `${$tr(label)}${$tr('：')}${value}`)
      .join('\n'),
    confirmText: 'strategy_start_confirm_button',
  })
}
