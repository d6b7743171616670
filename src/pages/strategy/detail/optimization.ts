/*
 * Reads the settings that the AI has tried from a strategy's record, turns them into figures to
 * show, and applies the best of them. The same reading serves the page and applyBest, which
 * compares the first result with the settings that a form would get from the same record. The
 * resulting text is both what the user agrees to and what decides whether to ask again. Only then
 * is the service told to apply, with nothing but the strategy's id, and the rest of the app hears
 * of the change.
 */
import { requireLogin } from '@/account/gates'
import { showFailure } from '@/api/failure'
import { fieldsOf, readNumber } from '@/api/fields'
import { compactBody, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { formatServiceTime, withClock } from '@/platform/days'
import { confirm, toast } from '@/platform/dialogs'
import { formatDrawdown, toPercentText, toSignedPercentText } from '@/strategy/card/cardFigures'
import { showStrategySaveError } from '@/strategy/editing/saveFailure'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { readFigure, type CardFigure } from '@/strategy/record/figure'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { readStrategy } from '@/strategy/settings/form'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatCount, formatTrimmedNumber, signTone, withUnit } from '@/ui/format'

/** Settings that the AI has tried for a strategy, the best first. */
export interface Optimization {
  results: OptimizedSettings[]
  /** "" when unknown. */
  triedAt: string
  tested: number
}

/** What the AI tunes, in the service's words and ours. */
const TUNED = [
  { name: 'take_profit_pct', own: 'takeProfit', label: 'strategy.detail.aiOpt.tp', unit: '%' },
  { name: 'stop_loss_pct', own: 'stopLoss', label: 'strategy.detail.aiOpt.sl', unit: '%' },
  { name: 'leverage', own: 'leverage', label: 'strategy_index_pages_text125', unit: 'x' },
] as const
type Tuned = (typeof TUNED)[number]['name']

interface OptimizedSettings {
  /**
   * The service's own rank, or the place in the list if it gives none: the first is then "1".
   */
  rank: string
  /** "TP 5%  SL 2%  10x". */
  settings: string
  /**
   * Null or missing if a result doesn't name the setting; such a setting counts as unchanged.
   */
  config: Partial<Record<Tuned, number | null>>
  totalReturn: CardFigure
  winRate: CardFigure
  maxDrawdown: CardFigure
  trades: number | null
}

/**
 * The list is cut before it is read, so the order in which the service sends it decides which
 * results stay.
 */
const MOST_RESULTS = 6

export function readOptimization(row: object): Optimization | null {
  const summary = fieldsOf(fieldsOf(row).record('optimization_summary'))
  const results = summary.list('top').slice(0, MOST_RESULTS).map(readResult)
  // No results give null, so an Optimization has at least one and results[0] is its best.
  if (!results.length) return null
  return {
    results,
    triedAt: withClock(formatServiceTime(summary.value('last_tune_at'))),
    tested: summary.number('tested') ?? 0,
  }
}

function readResult(row: unknown, index: number): OptimizedSettings {
  const field = fieldsOf(row)
  const config = fieldsOf(field.record('config'))
  // Read as text here for the line to show, and again as numbers below for comparing with the
  // form.
  const [profit, loss, leverage] = ['take_profit_pct', 'stop_loss_pct', 'leverage'].map((name) =>
    config.line(name),
  )
  // A missing setting leaves an empty part that the filter drops: a take profit of 5 and a
  // leverage of 10 without a stop loss give "TP 5%  10x".
  const settings = [
    profit && `${$tr('strategy.detail.aiOpt.tp')} ${profit}%`,
    loss && `${$tr('strategy.detail.aiOpt.sl')} ${loss}%`,
    leverage && `${leverage}x`,
  ]
  return {
    rank: field.line('rank') || String(index + 1),
    settings: settings.filter(Boolean).join('  '),
    config: Object.fromEntries(TUNED.map(({ name }) => [name, config.number(name)])),
    totalReturn: readFigure(field.value('total_return')),
    winRate: readFigure(field.value('win_rate')),
    maxDrawdown: readFigure(field.value('max_drawdown')),
    trades: field.number('total_trades'),
  }
}

export const optimizedFigures = ({
  totalReturn,
  winRate,
  maxDrawdown,
  trades,
}: OptimizedSettings): Figure[] => [
  {
    label: 'strategy.detail.aiOpt.returnRate',
    value: toSignedPercentText(totalReturn),
    tone: signTone(totalReturn),
  },
  { label: 'strategy.detail.aiOpt.winRate', value: toPercentText(winRate) },
  { label: 'strategy.detail.aiOpt.maxDD', value: formatDrawdown(maxDrawdown), tone: 'down' },
  {
    label: 'strategy.detail.aiOpt.trades',
    value: withUnit(formatCount(trades), $tr('strategy.detail.aiOpt.tradesUnit')),
  },
]

/** "Leverage 5x → 10x", one line for each setting that becomes another. */
export function describeChanges(row: unknown, { config }: Pick<OptimizedSettings, 'config'>): string[] {
  const { form } = readStrategy(row)
  return TUNED.flatMap(({ name, own, label, unit }) => {
    // Both sides must be numbers for the comparison below. A leverage of 5 against 10 gives "5x →
    // 10x"; 5 against 5 gives no line.
    const [before, after] = [readNumber(form[own]), config[name] ?? null]
    if (after === null || after === before) return []
    return `${$tr(label)} ${withUnit(formatTrimmedNumber(before), unit)} → ${formatTrimmedNumber(after)}${unit}`
  })
}

/**
 * Applies the best settings after the user has seen what they change. They take effect at once, even for a running
 * strategy. The service applies what is best by then, so if that has changed, the user is asked again.
 */
export async function applyBest(id: string): Promise<void> {
  if (!requireLogin()) return
  // The changes that the user agreed to last. Undefined in the first round, so the user is asked
  // at least once before anything is applied.
  let seen: string | undefined
  let saved = {}
  try {
    for (;;) {
      // Each round reads the record anew, since the service may have found better settings while
      // the question was open.
      const row = unwrapData(await fetchStrategy(id)) as object
      const best = readOptimization(row)?.results[0]
      const changes = best ? describeChanges(row, best).join('\n') : ''
      // The text is also empty without a best result, so below this line there is one.
      if (!changes) return toast('strategy.detail.aiOpt.noChanges')
      saved = compactBody(best!.config)
      // Ends only when a read after the agreement shows the same changes. With 10x, then 50x, then
      // 50x again, the user is asked twice and the third read ends the loop.
      if (changes === seen) break
      const agreed = await confirm({
        title: 'strategy.detail.aiOpt.useConfig',
        content: [seen && $tr('strategy_changed_meanwhile'), changes, $tr('strategy.detail.aiOpt.atOnce')]
          .filter(Boolean)
          .join('\n'),
        // A running strategy trades with them from now on.
        steady: true,
      })
      if (!agreed) return
      seen = changes
    }
  } catch (error) {
    return showFailure(error)
  }
  // Errors up to here come before anything is sent, so they only need a message. From here on the
  // service may have acted, so followers are told of a change even after an error.
  try {
    await strategyApi.applyOptimize(id)
    toast('strategy.detail.aiOpt.configApplied', { icon: 'success' })
    tellStrategyChange({ id, saved })
  } catch (error) {
    showStrategySaveError(error, 'strategy_detail_pages_text84')
    // Perhaps only the answer was lost.
    tellStrategyChange({ id })
  }
}
