import { $tr } from '@/locale'
import type { StrategyCard } from '@/strategy/record/card'
import type { StrategyLabel } from '@/strategy/record/label'
import {
  findOwnLabel,
  frequencyLabelOf,
  riskLabelOf,
  riskLevelText,
  riskToneOf,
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
const MOST_CHIPS = 3

export const aiPillText = ({ aiRecommendSource }: StrategyCard) =>
  $tr(aiRecommendSource === 'ai_generated' ? 'index_assistant_pages_text19' : 'index_assistant_pages_text20')

/** The risk in words, for places where no tap explains them. */
export const strategyRiskText = (card: StrategyCard): string =>
  riskLevelText(card.riskLevel) || ownWordsAboutRisk(card)

/** What the service says if it doesn't give a level. */
function ownWordsAboutRisk(card: StrategyCard): string {
  const hint = card.riskHint.trim()
  if (hint && hint !== '--') return hint
  return /风险|risk/i.test(card.tag) ? card.tag.trim() : ''
}

export const namedLabels = ({ labels }: StrategyCard): StrategyLabel[] =>
  labels.filter(({ name }) => name.trim())

function riskAndLabelChips(card: StrategyCard): CardChip[] {
  const risk = riskLabelOf(card.riskLevel) || ownWordsAboutRisk(card)
  const frequency = frequencyLabelOf(card.period)
  return [
    { key: 'risk', text: risk, tone: riskToneOf(card.riskLevel), label: findOwnLabel(risk) },
    { key: 'frequency', text: frequency, label: findOwnLabel(frequency) },
    ...namedLabels(card).map(labelChip),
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
  const tags = card.tags.map((tag) => ({ key: `tag-${tag}`, text: $tr(tag), label: findOwnLabel($tr(tag)) }))
  return eachOnce([...riskAndLabelChips(card), ...tags])
}
