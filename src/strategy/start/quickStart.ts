import { CallError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { hasValue, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { ensureExchangeConnected, ensureSurveyForStart, ensureTradableBalance } from '@/account/gates'
import { confirmLeverageConflict } from './leverageConflict'
import { labelOf, TRADE_MODES } from '@/strategy/settings/options'
import {
  baseCoinOf,
  formatOrderPercent,
  hasOrderPercent,
  orderInputModeLabel,
} from '@/strategy/settings/orderSize'
import { resolvePercentOrderAmount } from '@/strategy/settings/percentSizing'
import { buildManualStartConfigUrl, isMartingale } from './startConfigUrl'
import { startOnce } from './startOnce'
import {
  buildStartFormFromDetail,
  validateStartForm,
  type DetailStartForm,
} from '@/strategy/settings/startForm'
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

    const summary = await withLoading(STARTING, async () => {
      const detail = await prepareStart(strategyId, name)
      return detail && saveStrategyForStart(strategyId, buildStartSavePayload(detail), options)
    })
    if (!summary) return 'need_wizard'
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
    const detail = await withLoading('mine_index_pages_text43', () => prepareStart(strategyId, name))
    if (!detail) return 'need_wizard'
    const { symbol, leverage } = detail.form
    if (!(await confirmStart(detail))) return 'error'
    if (!(await confirmLeverageConflict(strategyId, symbol, leverage))) return 'error'
    await withLoading(STARTING, () => saveAndStartStrategy(strategyId, buildStartSavePayload(detail)))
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

/** Reads the strategy with a size for its orders. Null when it needs the user: the page for that is open. */
async function prepareStart(strategyId: string, name: string): Promise<DetailStartForm | null> {
  const reply = await strategyApi.getDetail(strategyId)
  const field = fieldsOf(unwrapData(reply))
  // From an answer without a strategy the defaults would start, with real money.
  if (!hasValue(field.value('id', 'strategy_id', 'symbol', 'config'))) {
    throw new CallError($tr('strategy_index_pages_text87'))
  }
  const detail = buildStartFormFromDetail(reply, name)
  const { engine } = detail
  const martingaleConfig = field.value('martingale_config')
  // Its settings have no place in this form: a save from here would make an empty strategy of it.
  const problem = isMartingale(engine)
    ? ''
    : ((await resolvePercentOrderAmount(detail.form)) ?? validateStartForm(detail.form))
  if (problem === null) return detail

  toast(problem)
  const { strategyName } = detail
  const page = buildManualStartConfigUrl({ strategyId, strategyName, engine, martingaleConfig })
  if (page) await open(page)
  return null
}

function confirmStart({ strategyName, form }: DetailStartForm): Promise<boolean> {
  const { symbol, order } = form
  const { mode, amount, percent } = order
  const rows = [
    ['api_adapters_api_text32', strategyName],
    ['strategy_index_pages_text123', symbol],
    ['strategy_index_pages_text124', form.period],
    ['strategy_trade_mode_label', $tr(labelOf(TRADE_MODES, form.tradeMode))],
    ['strategy_index_pages_text125', `${form.leverage}x`],
    ['strategy_order_input_mode_label', orderInputModeLabel(mode, symbol)],
    ['strategy_order_percent_label', hasOrderPercent(percent) && formatOrderPercent(percent)],
    mode === 'contracts'
      ? ['strategy_trade_quantity_label', amount]
      : [
          mode === 'cost' ? 'strategy_trade_cost_label' : 'strategy_order_quantity_label',
          `${amount} ${mode === 'base' ? baseCoinOf(symbol) : 'USDT'}`,
        ],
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
