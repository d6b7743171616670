/*
 * Turns the raw highlights of a plaza strategy into figures with a label, a text and a tone.
 * `HIGHLIGHTS` links a name to its translation key and its reader, and `highlightOf` applies that
 * reader to the strategy's record. Cards ask `buildHighlights` for several names and get the known
 * ones in that order; `resultOf` uses it to choose the one big figure.
 */
import { fieldsOf, type Fields } from '@/api/fields'
import { $tr } from '@/locale'
import {
  formatDrawdown,
  formatHoldingTime,
  resultsNote,
  toPercentText,
  toSignedPercentText,
} from '@/strategy/card/cardFigures'
import { readFigure } from '@/strategy/record/figure'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatCount, formatNumber, onlyKnown, signTone } from '@/ui/format'
import { formatProfitFactor } from '../format'
import type { PlazaStrategy } from './plazaStrategy'

/** A value without a label. */
type Highlight = Pick<Figure, 'value' | 'tone'>

const percent = (value: unknown) => toPercentText(readFigure(value))
/**
 * The text and the tone come from the same raw value, so the sign and the colour agree.
 */
const gain = (value: unknown): Highlight => ({
  value: toSignedPercentText(readFigure(value)),
  tone: signTone(value),
})

/**
 * `satisfies` checks the entries but keeps their exact names, from which `HighlightName` is made.
 */
const HIGHLIGHTS = {
  netReturn: {
    label: 'mine_index_pages_bitgetHighlightNetReturn',
    read: (field) => gain(field.value('net_of_fees_return_pct')),
  },
  grossReturn: {
    label: 'mine_index_pages_bitgetHighlightGrossReturn',
    // If the first field is null, the second one counts: null and "12.5" give +12.50%.
    read: (field) => gain(field.value('display_return_pct', 'gross_return_pct')),
  },
  totalReturn: {
    label: 'mine_index_pages_bitgetDetailTotalReturn',
    read: (field) => gain(field.value('total_return')),
  },
  winRate: {
    label: 'mine_index_pages_bitgetDetailWinRate',
    // A win rate of 0 says nothing before the first trade. Only a count of exactly 0 shows the
    // text; if the count is missing, the rate is shown.
    read: (field) => ({
      value:
        field.number('total_trades') === 0
          ? $tr('mine_index_pages_bitgetDetailNoTrades')
          : percent(field.value('win_rate')),
    }),
  },
  maxDrawdown: {
    label: 'mine_index_pages_bitgetHighlightMaxDrawdown',
    read: drawdown,
  },
  /** The same, where there is room to say of what it is a share. */
  drawdownOfMargin: {
    label: 'mine_index_pages_bitgetDetailMaxDrawdown',
    read: drawdown,
  },
  profitFactor: {
    label: 'mine_index_pages_bitgetDetailProfitFactor',
    // The state goes along because an endless factor has no number: "INFINITE" without a value
    // still shows ∞.
    read: (field) => ({
      value: formatProfitFactor(field.value('profit_factor'), field.value('profit_factor_state')),
    }),
  },
  totalTrades: {
    label: 'mine_index_pages_bitgetDetailTotalTrades',
    read: (field) => ({ value: formatCount(field.value('total_trades')) }),
  },
  shortRatio: {
    label: 'mine_index_pages_bitgetHighlightShortRatio',
    read: (field) => ({ value: percent(field.value('short_ratio')) }),
  },
  avgHold: {
    label: 'mine_index_pages_bitgetDetailAvgHold',
    read: (field) => ({ value: formatHoldingTime(field.number('avg_hold_minutes')) }),
  },
} satisfies Record<string, { label: string; read: (field: Fields) => Highlight }>
type HighlightName = keyof typeof HIGHLIGHTS

/**
 * As a function declaration it is hoisted, so the table above can already refer to it.
 */
function drawdown(field: Fields): Highlight {
  return { value: drawdownText(field), tone: 'down' }
}

/** A share of the invested money. Older records have just a number. */
function drawdownText(field: Fields): string {
  // Only an absent field means an older record, whose 3.4567 shows as 3.46 without a percent sign.
  // A null goes on, as its state may still tell something.
  const share = field.value('max_drawdown_pct')
  if (share === undefined) return formatNumber(field.value('max_drawdown'))
  const state = field.line('max_drawdown_pct_state').toLowerCase()
  // The state goes before the number: null with "infinite" gives ∞, not an unknown share.
  return state === 'infinite'
    ? '∞'
    : state === 'zero'
      ? formatDrawdown(0)
      : state === 'no_data'
        ? '--'
        : formatDrawdown(share)
}

function highlightOf({ highlights }: PlazaStrategy, name: HighlightName): Figure {
  const { label, read } = HIGHLIGHTS[name]
  return { label, ...read(fieldsOf(highlights)) }
}

/** A card's figures by name, without unknown ones. */
export const buildHighlights = (strategy: PlazaStrategy, names: HighlightName[]): Figure[] =>
  onlyKnown(names.map((name) => highlightOf(strategy, name)))

/**
 * The big figure of a strategy: the return after fees or, if that isn't known, before fees, over how many days, and at
 * which leverage.
 */
export function resultOf(strategy: PlazaStrategy): Figure {
  // The order of the names is the order of preference. Unknown figures are dropped, so the first
  // one left wins: a net -3.456 beats a gross 9.
  const [known] = buildHighlights(strategy, ['netReturn', 'grossReturn', 'totalReturn'])
  // If no return is known, the net return still gives a label and "--", so there is always a
  // figure to show.
  const { label, ...result } = known ?? highlightOf(strategy, 'netReturn')
  const { days } = strategy
  return {
    ...result,
    label: days ? $tr('strategy_return_of_days', { days, result: $tr(label) }) : label,
    note: resultsNote(strategy),
  }
}
