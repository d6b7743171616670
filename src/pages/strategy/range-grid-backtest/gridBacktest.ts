import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import type { Figure } from '@/ui/FigureGrid.vue'
import { withUnit } from '@/ui/format'

interface GridBacktest {
  /** How reliable the result is, depending on its data. */
  evidence: string
  net: Figure & { tone?: 'up' | 'down' }
  figures: Figure[]
}

/** The evidence that was typed; undefined unless it is JSON with a record or a list. */
export function readEvidence(text: string): object | undefined {
  try {
    const evidence: unknown = JSON.parse(text)
    return typeof evidence === 'object' && evidence !== null ? evidence : undefined
  } catch {
    return undefined
  }
}

export const runGridBacktest = async (id: string, evidence: object) =>
  readGridBacktest(await strategyApi.runRangeGridBacktest(id, evidence))

/** Figures show as the service writes them. */
export function readGridBacktest(reply: unknown): GridBacktest {
  const field = fieldsOf(unwrapData(reply))
  const figure = (name: string, unit = ''): Figure => ({
    label: `strategy_range_grid_backtest_${name}`,
    value: withUnit(field.line(name) || '--', unit),
  })
  const net = field.number('realized_net') ?? 0
  return {
    evidence: field.line('evidence_level'),
    net: { ...figure('realized_net', ' USDT'), tone: net > 0 ? 'up' : net < 0 ? 'down' : undefined },
    figures: [
      figure('marked_net_unrealized', ' USDT'),
      figure('total_fees', ' USDT'),
      figure('orders_created'),
      figure('closed_cycles'),
      figure('max_margin', ' USDT'),
    ],
  }
}
