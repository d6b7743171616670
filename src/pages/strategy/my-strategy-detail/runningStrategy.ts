import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/record/card'
import { firstDescription } from '@/strategy/record/description'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { findStrategyRecord, readDescriptions } from '@/strategy/record/record'
import { noteFirstSeen } from '@/strategy/record/seenSettings'
import { readStrategyKind } from '@/strategy/record/strategyKind'
import { recordedExitSentence, type ExitSentence } from '@/strategy/settings/exitSentence'
import { readStrategy, type StrategyConfigForm } from '@/strategy/settings/form'
import { readMartingaleSteps } from '@/strategy/settings/shownSettings'
import { recordedExits } from '@/strategy/settings/startExits'
import type { Figure } from '@/ui/FigureGrid.vue'

/** One of the user's own strategies, for its page. */
export interface RunningStrategy {
  card: StrategyCard
  description: string
  tpSlMode: string
  /** Its settings, as far as its record has them. */
  form: Partial<StrategyConfigForm>
  exits?: ExitSentence
  /** What a martingale has in place of the form's amount and exits. */
  steps: Figure[]
}

/** Undefined if the reply contains no strategy: then only a pause is offered. */
export async function fetchRunningStrategy(id: string): Promise<RunningStrategy | undefined> {
  const strategy = readRunningStrategy(await fetchStrategy(id), id)
  if (strategy) noteFirstSeen([strategy.card])
  return strategy
}

export function readRunningStrategy(reply: unknown, id: string): RunningStrategy | undefined {
  const row = findStrategyRecord(reply)
  if (!row) return undefined
  const card = normalizeStrategyCard(row, 'mine')
  return {
    card: { ...card, id: card.id || id, kind: readStrategyKind(row) },
    // Some consist only of a name, which is repeated here.
    description: readDescriptions(row).find((text) => text !== card.title.trim()) ?? '',
    // A range grid has limits of another kind.
    tpSlMode: card.isRangeGrid ? '' : fieldsOf(row).line('tp_sl_mode'),
    form: { ...readStrategy(row).form, ...recordedExits(row) },
    exits: recordedExitSentence(row),
    steps: readMartingaleSteps(row),
  }
}

/** Data that isn't in the record: the description of the strategy that this one copies, and its returns. */
export async function fetchExtras(id: string) {
  const field = fieldsOf(unwrapData(await strategyApi.getDetailEnhanced(id)))
  const performance = fieldsOf(field.record('performance'))
  const template = fieldsOf(field.record('template'))
  return {
    description: firstDescription(
      field.value('description'),
      field.value('template_description'),
      template.value('description'),
    ),
    totalReturn: performance.number('total_return_pct', 'total_return'),
    return7d: performance.number('return_7d'),
  }
}
