import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/card/card'
import { findStrategyRecord, readDescriptions } from '@/strategy/card/record'
import { readStrategyKind } from '@/strategy/card/strategyKind'
import { readStrategy, type StrategyConfigForm } from '@/strategy/settings/form'
import { readMartingaleSteps } from '@/strategy/start/startSettings'
import type { Figure } from '@/ui/FigureGrid.vue'
import { firstPlainText } from '@/ui/plainText'

/** A strategy of the user's own, as its page shows it. */
export interface RunningStrategy {
  card: StrategyCard
  description: string
  tpSlMode: string
  /** How it is set up, as far as its record says. */
  form: Partial<StrategyConfigForm>
  /** What a martingale trades by instead of the form's amount and exits. */
  steps: Figure[]
}

/** Nothing where the reply holds no strategy: without one, only a pause is offered. */
export async function fetchRunningStrategy(id: string): Promise<RunningStrategy | undefined> {
  return readRunningStrategy(await strategyApi.getDetail(id), id)
}

export function readRunningStrategy(reply: unknown, id: string): RunningStrategy | undefined {
  const row = findStrategyRecord(reply)
  if (!row) return undefined
  const card = normalizeStrategyCard(row, 'mine')
  return {
    card: { ...card, id: card.id || id, kind: readStrategyKind(row) },
    // Some are named only, and repeat their name here.
    description: readDescriptions(row).find((text) => text !== card.title.trim()) ?? '',
    // The limits of a range grid are of another kind.
    tpSlMode: card.isRangeGrid ? '' : fieldsOf(row).line('tp_sl_mode'),
    form: readStrategy(row).form,
    steps: readMartingaleSteps(row),
  }
}

/** What the service tells beside the record: the description of the strategy that this one copies, and its returns. */
export async function fetchExtras(id: string) {
  const field = fieldsOf(unwrapData(await strategyApi.getDetailEnhanced(id)))
  const performance = fieldsOf(field.record('performance'))
  const template = fieldsOf(field.record('template'))
  return {
    description: firstPlainText(
      field.value('description'),
      field.value('template_description'),
      template.value('description'),
    ),
    totalReturn: performance.number('total_return_pct', 'total_return'),
    return7d: performance.number('return_7d'),
  }
}
