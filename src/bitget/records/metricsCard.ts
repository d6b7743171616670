/*
 * Builds the card with an instance's figures for one of several periods. The periods are first
 * brought into one list, whether the reply holds an array or a record by name; then one is chosen,
 * and its fields are sorted into main figures, figures and details. The card also carries the
 * choices, whose values come back as `windowKey` when another period is wanted. Whether the
 * figures are partial is a property of the whole reply, not of a period.
 */
import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { formatCount, formatMoneyText, formatPercent, onlyKnown } from '@/ui/format'
import { formatProfitFactor } from '../format'
import { averageHoldFigure, feeFigure, gainFigure, plainFigure, rateFigure } from './recordFigures'
import type { BgFigures, BgRecordCardModel } from './recordCard'
import { partialNote } from './recordTexts'
import { partialTag } from './statsCards'

const TEXTS = 'mine_index_pages_bitget'

/** Those that the app has names for, in their order. */
const WINDOWS: Record<string, string> = {
  '24h': `${TEXTS}MetricsWindow24h`,
  '3d': `${TEXTS}MetricsWindow3d`,
  '7d': `${TEXTS}MetricsWindow7d`,
  '30d': `${TEXTS}MetricsWindow30d`,
  current_month: `${TEXTS}MetricsWindowCurrentMonth`,
  previous_month: `${TEXTS}MetricsWindowPreviousMonth`,
}
const MOST_WINDOWS = 6

interface Window {
  /**
   * Identifies the period: it is what a choice carries and what `windowKey` is compared with.
   */
  value: string
  label: string
  field: Fields
}

/** The latest figures of an instance, for one of several periods; by default the first one. */
export function buildMetricsCard(reply: unknown, windowKey = ''): BgRecordCardModel | null {
  const data = unwrapData(reply)
  const windows = isPlainObject(data) ? readWindows(data.windows) : []
  // A key that isn't in this reply falls back to the first period, so a choice that has
  // disappeared doesn't remove the card. The default '' matches none, as a period's value is never
  // empty.
  const chosen = windows.find(({ value }) => value === windowKey) ?? windows[0]
  if (!chosen) return null
  const field = fieldsOf(data)
  const isPartial = field.flag('partial')
  const figures = figuresOf(chosen.field)
  // Counts over the three lists together: the card says that there are no figures only if each of
  // them is empty.
  const isEmpty = Object.values(figures).every((list) => list.length === 0)
  return {
    key: 'metrics',
    title: $tr('mine_index_pages_bitgetCardMetrics'),
    badge: isPartial ? partialTag() : undefined,
    choices: windows.map(({ value, label }) => ({ value, label })),
    chosen: chosen.value,
    ...figures,
    items: [],
    note: isPartial ? partialNote(field.list('missing')) : $tr('mine_index_pages_bitgetMetricsNote'),
    emptyText: isEmpty ? $tr('mine_index_pages_bitgetPlazaNoMetrics') : undefined,
  }
}

/** The relay sends a list of them, or a record by name. */
function readWindows(windows: unknown): Window[] {
  const rows: unknown[] = Array.isArray(windows) ? windows : Object.entries(inOrder(windows)).map(named)
  // The index counts dropped rows too. If the second of three nameless rows is unusable, the
  // others are still "w0" and "w2".
  return rows.slice(0, MOST_WINDOWS).flatMap((row, at) => {
    if (!isPlainObject(row)) return []
    const field = fieldsOf(row)
    const days = field.line('days')
    // A name goes before a number of days, and the position in the list is the last resort. 7 days
    // become "7d", which then also finds the app's label for that period.
    const value = field.line('key', 'window', 'name') || (days ? `${days}d` : `w${at}`)
    return { value, label: WINDOWS[value] ?? (field.line('label') || value), field }
  })
}

/**
 * The record's name is spread last, so it wins over a `key` inside the row. Null marks an unusable
 * row, which `readWindows` drops.
 */
const named = ([key, row]: [string, unknown]) => (isPlainObject(row) ? { ...row, key } : null)

function inOrder(windows: unknown): Record<string, unknown> {
  if (!isPlainObject(windows)) return {}
  const known = Object.keys(WINDOWS).filter((key) => Object.hasOwn(windows, key))
  // A key that is set again keeps its place, so the known periods stay in front: "7d", "x", "24h"
  // become "24h", "7d", "x". This also decides which period is the default.
  return { ...Object.fromEntries(known.map((key) => [key, windows[key]])), ...windows }
}

/**
 * Replies name the same figure differently, hence the alternatives in each call. `Required` makes
 * sure that all three lists exist, which the check for an empty card relies on.
 */
const figuresOf = (field: Fields): Required<Omit<BgFigures, 'rows'>> => ({
  main: onlyKnown([
    gainFigure(`${TEXTS}MetricsWindowNet`, field.value('net_pnl', 'realized_net_pnl_usdt', 'net_pnl_usdt')),
    rateFigure(
      `${TEXTS}MetricsWindowReturn`,
      field.value(
        'net_return_pct',
        'gross_return_pct',
        'return_pct',
        'return_pct_on_margin',
        'strategy_return_pct_on_margin',
      ),
    ),
  ]),
  figures: onlyKnown([
    {
      label: `${TEXTS}MetricsWindowTrades`,
      value: formatCount(field.value('trades', 'trade_count', 'positions')),
    },
    { label: `${TEXTS}StatsWinRate`, value: formatPercent(field.value('win_rate')) },
    {
      label: `${TEXTS}DetailProfitFactor`,
      value: formatProfitFactor(
        field.value('profit_factor', 'payoff_ratio'),
        field.value('profit_factor_state', 'payoff_ratio_state'),
      ),
    },
    gainFigure(`${TEXTS}StatsGrossPnl`, field.value('gross_pnl')),
    feeFigure(`${TEXTS}DetailTotalFee`, field.value('fees')),
    gainFigure(`${TEXTS}Funding`, field.value('funding')),
  ]),
  details: onlyKnown([
    {
      label: `${TEXTS}MetricsMaxDrawdown`,
      value: formatMoneyText(field.value('max_drawdown_usdt', 'realized_max_drawdown_usdt')),
    },
    plainFigure(`${TEXTS}StatsVolume`, field.value('volume_usdt')),
    plainFigure(`${TEXTS}MetricsMarginSum`, field.value('sum_position_margin_usdt', 'position_margin_usdt')),
    averageHoldFigure(field.number('avg_hold_seconds')),
  ]),
})
