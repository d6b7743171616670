/*
 * Fetches a plaza strategy and shapes the service's row into what its own page shows.
 * fetchPlazaDetail checks that the reply is for the strategy asked for, records the user's run
 * from it and passes the row to readPlazaDetail, which makes no request itself. That reader takes
 * the tested settings from the backtest and exit_display, and leaves the trade, exit, signal and
 * live figures to buildSections. A strategy that has left the plaza is a result, not an error;
 * other failures reach the caller.
 */
import { bitgetApi } from '@/api/bitget'
import { fieldsOf, type Fields } from '@/api/fields'
import { compactBody, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { formatServiceTime, withClock } from '@/platform/days'
import { formatDateTimeMs, formatDecimalText, formatRatioPercent } from '@/bitget/format'
import { buildMartingaleRows } from '@/bitget/martingale'
import { noteRun, readPlazaStrategy, type PlazaStrategy } from '@/bitget/plaza/plazaStrategy'
import { noteUnlisted } from '@/bitget/plaza/unlisted'
import { wordsOf } from '@/bitget/records/recordTexts'
import { expectRuns } from '@/bitget/runs'
import type { Figure } from '@/ui/FigureGrid.vue'
import { onlyKnown, withUnit } from '@/ui/format'
import { buildSections, type MetricSection } from './sections'

/** A strategy of the plaza, for its own page. */
export interface PlazaDetail {
  /** Its highlights include the backtest's figures. */
  strategy: PlazaStrategy
  /** When its figures were renewed; "" if unknown. */
  updatedAt: string
  /** Their source, such as "Local backtest". */
  source: string
  /** The days that the backtest covers; "" if unknown. */
  range: string
  /** The settings of the test. */
  tested: Figure[]
  /** What these figures are based on. */
  testedNote: string
  /** How a martingale adds to its positions; empty for any other strategy. */
  steps: Figure[]
  sections: MetricSection[]
}

/** "unlisted" if it has left the plaza; undefined if the reply contains no strategy. */
export async function fetchPlazaDetail(id: string): Promise<PlazaDetail | 'unlisted' | undefined> {
  // Obtained before the request starts and passed to noteRun with the row that came back, so it
  // has to stay ahead of the await.
  const note = expectRuns()
  try {
    const row = unwrapData(await bitgetApi.getStrategyPlazaDetail(id))
    // An empty reply or one with another id ends here, before any run is noted.
    if (fieldsOf(row).id('bg_strategy_id') !== id) return undefined
    noteRun(note, row)
    return readPlazaDetail(row)
  } catch (error) {
    // A refusal with the reason STRATEGY_NOT_LISTED ends here; an error that noteUnlisted doesn't
    // accept is thrown on.
    if (noteUnlisted(id, error)) return 'unlisted'
    throw error
  }
}

export function readPlazaDetail(row: unknown): PlazaDetail {
  const strategy = readPlazaStrategy(row)
  const metrics = fieldsOf(fieldsOf(row).record('metrics'))
  const backtest = metrics.record('backtest')
  const tested = fieldsOf(backtest)
  // The backtest's own times come first; the time of the metrics as a whole is the fallback.
  const updatedAt = tested.time('updated_at_ms', 'computed_at_ms') ?? metrics.time('updated_at_ms')
  const source = sourceText(metrics.line('source'))
  // Where highlights and backtest share a name, the backtest's value wins, because it is spread
  // last. The notes on fee, equity and prices each depend on the backtest naming that field.
  return {
    strategy: { ...strategy, highlights: { ...strategy.highlights, ...compactBody(backtest) } },
    updatedAt: updatedAt ? withClock(formatDateTimeMs(updatedAt)) : '',
    source,
    range: rangeText(tested.time('bar_from_utc'), tested.time('bar_to_utc')),
    tested: readTested(tested, fieldsOf(fieldsOf(row).record('exit_display'))),
    testedNote: wordsOf(
      fieldsOf(fieldsOf(row).record('exit_display')).line('note'),
      tested.line('fee_rate_source') && $tr('mine_index_pages_bitgetDetailFeeAssumed'),
      tested.line('equity_basis') && $tr('mine_index_pages_bitgetDetailEquityBasis'),
      tested.line('kline_source') && $tr('mine_index_pages_bitgetDetailKlineSource'),
    ).join(' '),
    steps: strategy.isMartingale ? buildMartingaleRows(fieldsOf(row).record('params')) : [],
    sections: buildSections(tested, metrics.record('live'), source),
  }
}

const SOURCES: Record<string, string> = {
  bg_backtest: 'mine_index_pages_bitgetDetailBacktest',
  bg_live: 'mine_index_pages_bitgetDetailLive',
}
/**
 * The lookup ignores case, so BG_BACKTEST finds its label; an unknown code goes to $tr as it is.
 */
const sourceText = (code: string) => $tr(SOURCES[code.toLowerCase()] ?? code)

const dayText = (time: number | null) => formatServiceTime(time, '{y}-{m}-{d}') || '--'

function rangeText(from: number | null, to: number | null): string {
  // One known end is enough, and the other then shows as --. With neither there is no range at
  // all.
  return from || to ? withClock([from, to].map(dayText).join(' ~ ')) : ''
}

function readTested(tested: Fields, exit: Fields): Figure[] {
  // Both exits read alike: the percent from exit_display comes first, and the backtest's ratio
  // counts only if that is unknown. The units differ, hence the two formatters: 30 becomes 30%, a
  // ratio of 0.105 becomes 10.50%.
  const goal = (name: 'take_profit' | 'stop_loss') => {
    const share = withUnit(formatDecimalText(exit.value(`${name}_roe_pct`)), '%')
    const percent = formatDecimalText(exit.value(`${name}_price_pct`))
    return {
      value: share === '--' ? formatRatioPercent(tested.value(`${name}_roe`)) : share,
      note: percent === '--' ? undefined : $tr('mine_index_pages_bitgetFormPricePercent', { percent }),
    }
  }
  // Rows whose value is -- drop out here, so a strategy without a backtest has an empty list.
  return onlyKnown<Figure>([
    {
      label: 'mine_index_pages_bitgetDetailLeverage',
      value: withUnit(formatDecimalText(tested.value('leverage')), 'x'),
    },
    {
      label: 'mine_index_pages_bitgetDetailMarginUsdt',
      value: withUnit(formatDecimalText(tested.value('margin_usdt')), ' USDT'),
    },
    { label: 'mine_index_pages_bitgetDetailTakeProfitRoe', tone: 'up', ...goal('take_profit') },
    { label: 'mine_index_pages_bitgetDetailStopLossRoe', tone: 'down', ...goal('stop_loss') },
    {
      label: 'mine_index_pages_bitgetDetailFeeRate',
      value: formatDecimalText(tested.value('fee_rate')),
    },
    { label: 'mine_index_pages_bitgetBacktestModel', ...modelOf(tested) },
  ])
}

const MODELS: Record<string, string> = {
  continuous: 'mine_index_pages_bitgetBacktestModelContinuous',
  per_window: 'mine_index_pages_bitgetBacktestModelPerWindow',
}

/**
 * Warm-up bars are mentioned for the continuous model alone. A model that the table doesn't know
 * keeps the service's word, and a missing one becomes --, which lets onlyKnown remove the row.
 */
function modelOf(tested: Fields): Pick<Figure, 'value' | 'note'> {
  const model = tested.line('execution_model')
  const bars = model.toLowerCase() === 'continuous' ? tested.line('warmup_bars') : ''
  return {
    value: $tr(MODELS[model.toLowerCase()] ?? model) || '--',
    note: bars ? `${$tr('mine_index_pages_bitgetBacktestWarmup')} ${bars}` : undefined,
  }
}
