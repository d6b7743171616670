import { requireLogin } from '@/account/gates'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { formatServiceTime, withClock } from '@/platform/days'
import { confirm, toast } from '@/platform/dialogs'
import { formatDrawdown, toPercentText, toSignedPercentText } from '@/strategy/card/cardFigures'
import { readFigure, type CardFigure } from '@/strategy/card/figure'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatCount, signTone, withUnit } from '@/ui/format'

/** Settings that the AI has tried for a strategy, the best first. */
export interface Optimization {
  results: OptimizedSettings[]
  /** "" when unknown. */
  triedAt: string
  tested: number
}

interface OptimizedSettings {
  rank: string
  /** "TP 5%  SL 2%  10x". */
  settings: string
  totalReturn: CardFigure
  winRate: CardFigure
  maxDrawdown: CardFigure
  trades: number | null
}

const MOST_RESULTS = 6

export function readOptimization(row: object): Optimization | null {
  const summary = fieldsOf(fieldsOf(row).record('optimization_summary'))
  const results = summary.list('top').slice(0, MOST_RESULTS).map(readResult)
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
  const [profit, loss, leverage] = ['take_profit_pct', 'stop_loss_pct', 'leverage'].map((name) =>
    config.line(name),
  )
  const settings = [
    profit && `${$tr('strategy.detail.aiOpt.tp')} ${profit}%`,
    loss && `${$tr('strategy.detail.aiOpt.sl')} ${loss}%`,
    leverage && `${leverage}x`,
  ]
  return {
    rank: field.line('rank') || String(index + 1),
    settings: settings.filter(Boolean).join('  '),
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

/** Applies the best settings after asking the user. They take effect at once, even for a running strategy. */
export async function applyBest(id: string, { settings }: OptimizedSettings): Promise<void> {
  if (!requireLogin()) return
  const agreed = await confirm({
    title: 'strategy.detail.aiOpt.useConfig',
    content: $tr('strategy.detail.aiOpt.confirmMsg', { config: settings }),
  })
  if (!agreed) return
  try {
    await strategyApi.applyOptimize(id)
    toast('strategy.detail.aiOpt.configApplied', { icon: 'success' })
  } catch (error) {
    showFailure(error, 'strategy_detail_pages_text84')
  }
  // Even after a failure: perhaps only the answer was lost.
  tellStrategyChange({ id })
}
