import { $tr } from '@/locale'
import type { StrategyCard } from '@/strategy/record/card'
import type { StrategyLabel } from '@/strategy/record/label'
import { riskNamed } from '@/strategy/record/risk'
import {
  explainedRisk,
  findFrequency,
  frequencyLabelOf,
  type ExplainedLabel,
  type RiskTone,
} from '@/strategy/risk/riskLabel'

/** A short word about a strategy. A tap on one with a label explains it. */
export interface CardChip {
  key: string
  text: string
  tone?: RiskTone
  color?: string
  label?: ExplainedLabel
}

/** Including those for its status and for the AI's recommendation. */
export const MOST_CHIPS = 3

export const aiPillText = ({ aiRecommendSource }: StrategyCard) =>
  $tr(aiRecommendSource === 'ai_generated' ? 'index_assistant_pages_text19' : 'index_assistant_pages_text20')

/** The risk in plain words, which a tap explains; none if nobody knows. */
export function riskChips({ riskLevel }: Pick<StrategyCard, 'riskLevel'>): CardChip[] {
  if (!riskLevel) return []
  const label = explainedRisk(riskLevel)
  return [{ key: 'risk', text: label.name, tone: label.tone, label }]
}

/** Its labels without those that only name a risk: that is said once, and in the app's own words. */
export const otherLabels = ({ labels }: Pick<StrategyCard, 'labels'>): StrategyLabel[] =>
  labels.filter(({ name }) => name.trim() && !riskNamed(name))

function riskAndLabelChips(card: StrategyCard): CardChip[] {
  const frequency = frequencyLabelOf(card.period)
  return [
    ...riskChips(card),
    { key: 'frequency', text: frequency, label: findFrequency(frequency) },
    ...otherLabels(card).map(labelChip),
  ]
}

export const labelChip = (label: StrategyLabel): CardChip => ({
  key: `label-${label.id || label.code}-${label.name}`,
  text: label.name,
  color: label.color,
  label,
})

/** Without repeating a word. */
function eachOnce(chips: CardChip[]): CardChip[] {
  const trimmed = chips.map((chip) => ({ ...chip, text: chip.text.trim() }))
  return trimmed.filter(({ text }, at) => text && trimmed.findIndex((chip) => chip.text === text) === at)
}

/** A strategy's risk and labels, as many as fit beside the chips that its card already has. The risk always does. */
export const buildCardChips = (card: StrategyCard, others = 0): CardChip[] =>
  eachOnce(riskAndLabelChips(card)).slice(0, Math.max(1, MOST_CHIPS - others))

/** Everything for a strategy's own page: risk, labels and tags. */
export function buildAllChips(card: StrategyCard): CardChip[] {
  const tags = card.tags
    .filter((tag) => !riskNamed(tag))
    .map((tag) => ({ key: `tag-${tag}`, text: $tr(tag), label: findFrequency($tr(tag)) }))
  return eachOnce([...riskAndLabelChips(card), ...tags])
}
