import { fieldsOf } from '@/api/fields'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import { periodText } from '@/strategy/header/scope'
import type { StrategyCard } from '@/strategy/record/card'
import { readStrategyKind } from '@/strategy/record/strategyKind'
import { normalizeBacktestForm } from '@/strategy/settings/backtest'
import { countsCoins } from '@/strategy/settings/coinAmount'
import { exitText } from '@/strategy/settings/exits'
import { exitSentence, type ExitSentence } from '@/strategy/settings/exitSentence'
import { isConfigured, type StrategyConfigForm } from '@/strategy/settings/form'
import type { OpenSymbolOption } from '@/strategy/settings/openSymbols'
import { DIRECTIONS, labelOf, tradeModeLabel } from '@/strategy/settings/options'
import { formatOrderPercent, hasOrderPercent, orderInputModeLabel } from '@/strategy/settings/orderSize'
import { inPlay, orderText, playLimit, sumLabel } from '@/strategy/settings/orderSum'
import {
  buildRangeGridSummary,
  exitModeRow,
  readMartingaleSteps,
  stopNote,
} from '@/strategy/settings/shownSettings'
import { recordedExits } from '@/strategy/settings/startExits'
import { buildStartFormFromDetail } from '@/strategy/settings/startForm'
import type { Figure } from '@/ui/FigureGrid.vue'
import { onlyKnown } from '@/ui/format'

interface TradeDefaults {
  /** The settings that a start uses; empty if the record has none. */
  own: Figure[]
  /** Settings that were different in the strategy's backtest. */
  tested: Figure[]
  /** What closes the positions of a start. Martingales close by rules of their own. */
  exits?: ExitSentence
}

export function readTradeDefaults(row: object, pairs: readonly OpenSymbolOption[]): TradeDefaults {
  const grid = buildRangeGridSummary(row)
  if (grid.length || !isConfigured(row)) return { own: grid, tested: [] }

  const recorded = recordedExits(row)
  const { tpSlMode, ...exits } = recorded
  const form = { ...buildStartFormFromDetail(row, '', pairs).form, ...exits }
  const backtest = normalizeBacktestForm({ data: fieldsOf(row).record('backtest_config') })
  // For a martingale, its steps say what it puts in and when it closes.
  const isMartingale = readMartingaleSteps(row).length > 0
  const rowsOf = isMartingale ? marketRows : allRows
  const own = rowsOf(form, tpSlMode)
  const tested = rowsOf({ ...form, ...backtest }, testedMode(row) ?? tpSlMode).filter(
    ({ value }, at) => value !== own[at]!.value,
  )
  // A backtest doesn't say whether it has followed signals.
  const exitMode = exitModeRow(form.exitExecutionMode, tpSlMode)
  return {
    own: [...own, ...onlyKnown(isMartingale ? [] : [exitMode])],
    tested,
    exits: readStrategyKind(row) === 'other' ? exitSentence(form, recorded) : undefined,
  }
}

/** Undefined if the test says nothing of its exits. */
function testedMode(row: object): string | undefined {
  const field = fieldsOf(fieldsOf(row).record('backtest_config'))
  const hasExits = field.value('tp_sl_mode', 'take_profit_pct', 'stop_loss_pct') !== undefined
  return hasExits ? field.line('tp_sl_mode') : undefined
}

const allRows = (form: StrategyConfigForm, tpSlMode: string) => [
  ...marketRows(form),
  ...orderRows(form, tpSlMode),
]

/** The leverage of a start if it is higher than in the test, such as 20x; otherwise "". */
export function higherStartLeverage({ row, testedLeverage, isRangeGrid }: StrategyCard): string {
  if (!row || !testedLeverage || isRangeGrid) return ''
  const { leverage } = buildStartFormFromDetail(row).form
  return Number(leverage) > Number.parseFloat(testedLeverage) ? `${leverage}x` : ''
}

const marketRows = ({ symbol, period, leverage, openMode, tradeMode }: StrategyConfigForm): Figure[] => [
  { label: 'strategy.detail.btcfg.symbol', value: pairText(symbol) || '--' },
  { label: 'strategy.detail.btcfg.timeframe', value: periodText(period) || '--' },
  {
    label: 'strategy.detail.btcfg.leverage',
    value: leverage ? $tr('strategy_leverage_times', { count: leverage }) : '--',
  },
  { label: 'strategy_detail_pages_text68', value: $tr(labelOf(DIRECTIONS, openMode)) || '--' },
  { label: 'strategy.detail.btcfg.tradeMode', value: $tr(tradeModeLabel(tradeMode)) || '--' },
]

const orderRows = (form: StrategyConfigForm, tpSlMode: string): Figure[] => {
  const { symbol, order, takeProfit, stopLoss } = form
  // What a share comes to in coins or contracts differs from account to account.
  const amount = hasOrderPercent(order.percent) ? formatOrderPercent(order.percent) : orderText(form)
  return [
    { label: 'strategy.detail.btcfg.orderMode', value: orderInputModeLabel(order.mode, symbol) },
    {
      // With leverage, coins are worth more than what goes in.
      label: countsCoins(order) ? 'strategy.detail.btcfg.entryCost' : sumLabel(playLimit(form)),
      value: inPlay(amount, playLimit(form)),
    },
    { label: 'strategy_detail_pages_text106', value: exitText(takeProfit, tpSlMode) || '--' },
    {
      label: 'strategy_detail_pages_text107',
      value: exitText(stopLoss, tpSlMode) || '--',
      note: stopNote(form),
    },
  ]
}
