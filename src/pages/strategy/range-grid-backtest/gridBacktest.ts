/*
 * Runs a backtest of a range grid on evidence that the user has typed, and turns the reply into
 * labelled figures. The text has to go through `readEvidence` first, because `runGridBacktest`
 * takes only an object.
 */
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import type { Figure } from '@/ui/FigureGrid.vue'
import { gainOf } from '@/strategy/rangeGrid/ledger'
import { formatFee, withUnit } from '@/ui/format'

interface GridBacktest {
  /** How reliable the result is, depending on its data. */
  evidence: string
  net: Figure
  figures: Figure[]
}

/** The evidence that was typed; undefined unless it is JSON with a record or a list. */
export function readEvidence(text: string): object | undefined {
  try {
    const evidence: unknown = JSON.parse(text)
    // `typeof null` is 'object' too, hence the second check. "[]" passes, while "5" and "null"
    // give undefined.
    return typeof evidence === 'object' && evidence !== null ? evidence : undefined
  } catch {
    return undefined
  }
}

export const runGridBacktest = async (id: string, evidence: object) =>
  readGridBacktest(await strategyApi.runRangeGridBacktest(id, evidence))

export function readGridBacktest(reply: unknown): GridBacktest {
  const field = fieldsOf(unwrapData(reply))
  // An undefined `value` falls back to the field of that name, which is how `max_margin` gets a
  // unit without a format of its own. An empty field shows "--".
  const figure = (name: string, value = field.line(name) || '--', unit = ''): Figure => ({
    label: `strategy_range_grid_backtest_${name}`,
    value: withUnit(value, unit),
  })
  const gain = (name: string) => {
    const { value, tone } = gainOf(field, name)
    return { ...figure(name, value, ' USDT'), tone }
  }
  return {
    evidence: field.line('evidence_level'),
    net: gain('realized_net'),
    figures: [
      gain('marked_net_unrealized'),
      figure('total_fees', formatFee(field.number('total_fees')), ' USDT'),
      figure('orders_created'),
      figure('closed_cycles'),
      figure('max_margin', undefined, ' USDT'),
    ],
  }
}
