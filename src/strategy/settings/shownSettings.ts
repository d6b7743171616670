/*
 * Turns a strategy's settings into rows of a label and a value, either from a typed form or
 * straight from a strategy's record. Labels stay locale keys, while values are finished texts, and
 * most missing ones pass through `shown` and end as "--". The martingale and the range grid both
 * keep their settings in `martingale_config`; `isRangeGrid` tells them apart, so at most one of
 * the two summaries has rows for a record. The steps of a martingale are in turn picked out of its
 * summary by the start of their labels.
 */
import { fieldsOf, readJson, readNumber } from '@/api/fields'
import { hasValue, isPlainObject } from '@/api/reply'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import { withClock } from '@/platform/days'
import { isRangeGrid, rangeGridLeverage, rangeGridSymbols } from '@/strategy/record/rangeGrid'
import { isMartingale } from '@/strategy/record/strategyKind'
import { decimalText, ratioTextToPercent } from '@/ui/decimal'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatNumber, formatTrimmedNumber, trimZeros, withUnit } from '@/ui/format'
import { cycleTotal, readCycle } from './cycleSum'
import { exitText, hasLateStop, isBySignal } from './exits'
import { readLeverage, type StrategyConfigForm } from './form'
import { crossNote, DIRECTIONS, EXIT_MODES, labelOf, RUN_DAYS, tradeModeLabel } from './options'
import { baseCoinOf, orderInputModeLabel } from './orderSize'
import { hasOwnMargins } from './orderSum'
import { weekdaysText } from './runTime'

/** What each order puts in, in the unit that the strategy uses. */
export function orderAmountRow({
  symbol,
  order: { mode, amount },
}: Pick<StrategyConfigForm, 'symbol' | 'order'>): Figure {
  // A number of contracts has no unit: "5" stays "5".
  if (mode === 'contracts') return { label: 'strategy_trade_quantity_label', value: shown(amount) }
  // The space belongs to the unit, so "0.5" becomes "0.5 ETH" for a pair with that base coin, and
  // an empty amount becomes "--" without a stray coin name.
  if (mode === 'base')
    return { label: 'strategy_order_quantity_label', value: shown(amount, ` ${baseCoinOf(symbol)}`) }
  // The remaining modes, a percentage among them, show their amount in USDT. An empty amount skips
  // the formatting, so that `shown` still sees it as empty.
  return {
    label: mode === 'cost' ? 'strategy_trade_cost_label' : 'strategy_order_quantity_label',
    value: shown(amount && trimZeros(formatNumber(amount)), ' USDT'),
  }
}

/** All settings except the size of an order; "--" if the strategy doesn't say. */
export function buildStartSettingRows(form: Partial<StrategyConfigForm>, tpSlMode?: string): Figure[] {
  // Any of these can be missing. The `&&` guards below then skip the lookup of a label and hand
  // the missing value on to `shown`.
  const { openMode, tradeMode, order, maxPositions, maxOrders, maxLossStreak, runMode } = form
  // The rows show in this order, but their number varies: the limit on orders is left out for
  // trade modes with their own margins, and the row on reversing only exists while that is
  // switched on. So find a row by its label, not by its position.
  return [
    { label: 'strategy_index_pages_text123', value: shown(pairText(form.symbol ?? '')) },
    { label: 'strategy_index_pages_text124', value: shown(form.period) },
    { label: 'strategy_index_pages_text125', value: shown(form.leverage, 'x') },
    { label: 'strategy_detail_pages_text68', value: shown(openMode && $tr(labelOf(DIRECTIONS, openMode))) },
    {
      label: 'strategy_trade_mode_label',
      value: shown($tr(tradeModeLabel(tradeMode))),
      note: crossNote(tradeMode),
    },
    {
      label: 'strategy_order_input_mode_label',
      value: shown(order && orderInputModeLabel(order.mode, form.symbol)),
    },
    exitRow('strategy_detail_pages_text106', exitText(form.takeProfit, tpSlMode), 'up'),
    {
      ...exitRow('strategy_detail_pages_text107', exitText(form.stopLoss, tpSlMode), 'down'),
      note: stopNote(form),
    },
    exitModeRow(form.exitExecutionMode, tpSlMode),
    {
      label: 'strategy_detail_pages_text108',
      value: shown(positionsText(maxPositions)),
    },
    ...(hasOwnMargins(tradeMode) ? [] : [maxOrdersRow(tradeMode, maxOrders)]),
    { label: 'strategy_backtest_pages_text24', value: shown(lossStreakText(maxLossStreak)) },
    {
      label: 'strategy_index_pages_text134',
      value: shown(runMode && $tr(weekdaysText(labelOf(RUN_DAYS, runMode)))),
    },
    { label: 'strategy_index_pages_text135', value: runTimeText(form) },
    ...(form.reverseOpen
      ? [{ label: 'strategy_backtest_pages_text28', value: $tr('strategy_index_pages_text138') }]
      : []),
  ]
}

/** Whether signals close positions too, or only the exits. */
export const exitModeRow = (mode: string | undefined, tpSlMode?: string): Figure => ({
  label: 'strategy_exit_mode_title_edit',
  value:
    mode === 'exchange_tpsl' && isBySignal(tpSlMode)
      ? $tr('strategy_tp_sl_mode_signal')
      : shown(mode && $tr(labelOf(EXIT_MODES, mode))),
})

/** What keeps a stop loss from working. */
export const stopNote = (form: Partial<StrategyConfigForm>) =>
  hasLateStop(form) ? 'strategy_liquidation_first' : undefined

/**
 * Only a text with a digit gets the colour of a gain or loss. "3%" is coloured, while words or an
 * empty text stay neutral.
 */
const exitRow = (label: string, text: string, tone: Figure['tone']): Figure => ({
  label,
  value: shown(text),
  tone: /\d/.test(text) ? tone : undefined,
})

/**
 * The empty default lets `endsWith` work without a trade mode, which then gets the note like any
 * mode that doesn't end in "_combined".
 */
const maxOrdersRow = (tradeMode = '', maxOrders?: string): Figure => ({
  label: 'strategy_detail_pages_text70',
  value: shown(limitText(maxOrders, 'strategy_detail_pages_text71')),
  // Nobody knows yet whether it applies.
  note: tradeMode.endsWith('_combined') ? undefined : 'strategy_backtest_pages_text22',
})

/** After how many losses in a row it opens no more positions; "" if that isn't known. */
export const lossStreakText = (count?: string) =>
  limitText(count, 'strategy_loss_streak', 'strategy_exit_none') ?? ''

/** How many positions there can be at once. */
export const positionsText = (count?: string) => limitText(count, 'strategy_detail_pages_text69')

/** A limit of 0 means that there is none. */
const limitText = (count: string | undefined, text: string, none = 'strategy_martingale_unlimited') =>
  count && $tr(count === '0' ? none : text, { count })

/** If the end comes before the start, it runs through the night. */
function runTimeText({ startTime, endTime }: Partial<StrategyConfigForm>): string {
  // Half a range says nothing, so one missing time is enough for "--".
  if (!startTime || !endTime) return '--'
  // The times are compared as texts, which only follows the clock if both have two-digit hours:
  // "22:00" to "06:00" ends on the next day, but "9:00" would also count as later than "10:00".
  // Equal times don't get the mark of the next day.
  const end = startTime > endTime ? `${$tr('strategy_run_time_next_day')} ${endTime}` : endTime
  return withClock(`${startTime} - ${end}`)
}

/**
 * Without a leverage this is "", which `shown` turns into "--" instead of a lone "x".
 */
export const leverageOf = (detail: unknown) => decimalText(readLeverage(fieldsOf(detail))) ?? ''

/** The settings of a martingale strategy; empty for any other strategy, including range grids. */
export function buildMartingaleSummary(detail: unknown): Figure[] {
  const field = fieldsOf(detail)
  const given = field.value('martingale_config')
  // The engine alone doesn't decide: the config must also be an object that can be read, and not
  // that of a range grid, which has a summary of its own.
  if (!isMartingale(field.line('engine')) || !isPlainObject(given) || isRangeGrid(given)) return []

  const config = fieldsOf(given)
  // `isShare` sets the unit of all costs: 5 and 10 show as "5% / 10%" if they are shares,
  // otherwise as "5 USDT / 10 USDT".
  const { costs, isShare, cap } = readCycle(given)
  // The labels matter beyond the display: `readMartingaleSteps` keeps the rows that begin with
  // "strategy_martingale_" and drops the pair, period and leverage. A new row shows up there or
  // not depending on its label.
  return [
    { label: 'strategy_index_pages_text123', value: shown(pairText(field.line('symbol'))) },
    { label: 'strategy_index_pages_text124', value: shown(field.line('timeframe')) },
    { label: 'strategy_index_pages_text125', value: shown(leverageOf(detail), 'x') },
    {
      label: 'strategy_martingale_funding_mode',
      value: $tr(isShare ? 'strategy_martingale_funding_percent' : 'strategy_martingale_funding_fixed'),
    },
    { label: 'strategy_martingale_batch_costs', value: steps(costs, isShare ? '%' : ' USDT') },
    { label: 'strategy_martingale_thresholds', value: steps(config.list('add_thresholds_pct'), '%') },
    { label: 'strategy_martingale_tp_pct', value: percentText(config.value('take_profit_pct')) },
    { label: 'strategy_martingale_sl_pct', value: percentText(config.value('stop_loss_pct')) },
    {
      label: 'strategy_martingale_max_total_cost',
      value: hasValue(cap) ? `${readNumber(cap) ?? 0} USDT` : $tr('strategy_martingale_unlimited'),
    },
  ]
}

/** The label for the most that a range grid may use. */
export const GRID_BUDGET = 'strategy_range_grid_at_most'

/** The limits of a range grid, and its entries; empty for any other strategy. */
export function buildRangeGridSummary(detail: unknown): Figure[] {
  const config = fieldsOf(detail).value('martingale_config')
  if (!isRangeGrid(config)) return []
  // The limits are in the `account` part of the config, which goes through `readJson` before its
  // fields are read.
  const account = fieldsOf(fieldsOf(readJson(config)).record('account'))
  const usdt = (name: string) => withUnit(trimZeros(formatNumber(account.value(name))), ' USDT')
  return [
    {
      label: 'strategy_index_pages_text123',
      value: shown(rangeGridSymbols(config).map(pairText).join(' · ')),
    },
    { label: 'strategy_index_pages_text125', value: shown(rangeGridLeverage(config)) },
    { label: GRID_BUDGET, value: usdt('margin_limit') },
    { label: 'strategy_range_grid_daily_loss', value: usdt('daily_loss_limit'), tone: 'down' },
    ...GRID_ENTRIES.flatMap(({ label, amount, share }) => {
      // Unlike the limits above, which keep their rows in any case, a kind of entry that no coin
      // uses has no row at all.
      const value = gridEntries(config, amount, share)
      return value ? [{ label, value }] : []
    }),
  ]
}

/** What a range grid puts in, with its leverage. The shares of its budget replace the amounts. */
const GRID_ENTRIES = [
  { label: 'strategy_range_grid_first_entry', amount: 'entry_notional', share: 'entry_pct' },
  { label: 'strategy_range_grid_adds', amount: 'add_notionals', share: 'add_pcts' },
  { label: 'strategy_range_grid_rescues', amount: 'rescue_notionals' },
]

/** Such as "120 / 180 USDT (4% / 6% of the margin limit)", for each coin; "" if there are none. */
function gridEntries(config: unknown, amount: string, share = ''): string {
  // One item for each coin in the config, in the order of the record, including coins that turn
  // out to have no such entries.
  const coins = Object.entries(fieldsOf(readJson(config)).record('symbols'))
  const texts = coins.flatMap(([symbol, settings]) => {
    const field = fieldsOf(settings)
    const amounts = listed(field.value(amount)).map((text) => trimZeros(formatNumber(text)))
    // The shares are one level deeper than the amounts, in the coin's `sizing`.
    const shares = listed(fieldsOf(field.record('sizing')).value(share))
    // A share that can't be converted keeps its own text before the percent sign.
    const percents = shares.map((text) => `${ratioTextToPercent(text) ?? text}%`)
    // Either part can be missing. The empty one is filtered out before joining, so no space is
    // left over: amounts of 120 and 180 without shares give just "120 / 180 USDT".
    const entries = [
      amounts.length ? `${amounts.join(' / ')} USDT` : '',
      percents.length ? `(${$tr('strategy_range_grid_share', { percent: percents.join(' / ') })})` : '',
    ]
      .filter(Boolean)
      .join(' ')
    // The name of the coin is needed as soon as the config has several coins, even if only one of
    // them has entries of this kind. Otherwise nobody could tell whose they are.
    return entries ? [coins.length > 1 ? `${pairText(symbol)} ${entries}` : entries] : []
  })
  return texts.join(' · ')
}

/**
 * Takes a single value as well as a list: 120 gives ["120"], and [120, 180] gives ["120", "180"].
 * What has no value is dropped, so a missing field gives an empty list.
 */
const listed = (value: unknown) => [value].flat().filter(hasValue).map(String)

/** The steps of a martingale, after what they put in together. Its other settings are the same as for every strategy. */
export function readMartingaleSteps(row: unknown): Figure[] {
  // For any other strategy the summary is empty, and so are the steps.
  const steps = buildMartingaleSummary(row).filter(({ label }) => label.startsWith('strategy_martingale_'))
  const cycle = readCycle(fieldsOf(row).record('martingale_config'))
  // The total needs this check, because it would otherwise stand alone above no steps for a
  // strategy that isn't a martingale.
  return steps.length ? [{ label: 'strategy_martingale_all_in', value: cycleTotal(cycle) }, ...steps] : []
}

/**
 * Blanks count as missing, but "0" is a value. The unit only follows a value: "10" with "x" gives
 * "10x", and " " with "x" gives "--".
 */
const shown = (value = '', unit = '') => (value.trim() ? value.trim() + unit : '--')

/**
 * Each step carries the unit itself, so `shown` gets none. An empty list gives "--", and a step
 * that isn't a number counts as 0.
 */
const steps = (values: readonly unknown[], unit: string) =>
  shown(values.map((value) => `${readNumber(value) ?? 0}${unit}`).join(' / '))

const percentText = (value: unknown) => withUnit(formatTrimmedNumber(value), '%')
