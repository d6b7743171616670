import { fieldsOf } from '@/api/fields'
import { firstDefined } from '@/api/reply'
import { readFigure } from './figure'
import { normalizeLabels } from './label'

const LEVELS = ['high', 'medium', 'low'] as const
export type RiskLevel = (typeof LEVELS)[number] | ''

/** Everything that may say how risky a strategy is. */
export interface RiskInput {
  riskLevelOverride?: unknown
  riskHint?: unknown
  riskLevel?: unknown
  tags?: unknown
  labels?: readonly { name: string }[]
  maxDrawdown?: unknown
}

/** "slow" and "following" don't count as "low". */
const WORDS = {
  high: /高风险|高回撤|高频|激进|high|aggressive/i,
  low: /低风险|低回撤|低频|保守|(?<![a-z])low|conservative/i,
  medium: /中风险|中回撤|中频|稳健|注意风险|risk alert|medium|steady|mid freq/i,
}

/** What the service may call a high, a medium and a low risk, without blanks. */
const NAMES =
  /^(?:(激进|高风险|aggressive|highrisk)|(稳健|中风险|注意风险|stable|steady|mediumrisk|riskalert)|(保守|低风险|conservative|lowrisk))(?:型|.频)?$/

/** Which group of an expression a text is in: the first is the highest level. */
export function levelIn(groups: RegExp, text: string): RiskLevel {
  const found = groups.exec(text.toLowerCase().replace(/[\s·_-]/g, ''))
  return LEVELS.find((_, at) => found?.[at + 1]) ?? ''
}

/** The risk that a label or tag names, if it says nothing else: that of "稳健", "激进型" or "Low risk". */
export const riskNamed = (text: string) => levelIn(NAMES, text)

/**
 * The service's word or, if there is none, what the hint and the level say, or else the drawdown; empty if nothing is
 * known. Tags and labels can raise it, but never lower it: they don't measure anything.
 */
export function classifyRiskLevel(strategy: RiskInput): RiskLevel {
  const override = String(strategy.riskLevelOverride ?? '')
    .trim()
    .toLowerCase()
  if (override === 'high' || override === 'medium' || override === 'low') return override

  const { riskHint, riskLevel, tags, labels = [], maxDrawdown } = strategy
  const isTagged = (level: 'high' | 'medium') =>
    WORDS[level].test(String(tags ?? '')) || labels.some(({ name }) => riskNamed(name) === level)
  const words = [riskHint, riskLevel].join(' ')
  if (WORDS.high.test(words) || isTagged('high')) return 'high'
  if (WORDS.low.test(words)) return 'low'
  if (WORDS.medium.test(words)) return 'medium'
  const measured = levelOfDrawdown(maxDrawdown)
  return measured !== 'high' && isTagged('medium') ? 'medium' : measured
}

function levelOfDrawdown(value: unknown): RiskLevel {
  const drawdown = readFigure(value)
  if (typeof drawdown !== 'number') return ''
  const size = Math.abs(drawdown)
  if (size > 15) return 'high'
  return size > 5 ? 'medium' : 'low'
}

/**
 * The risk in a strategy's record. Every screen uses it for labels and for the question before a start. An unknown
 * risk has no label, and counts as a risk.
 */
export function readRiskLevel(row: unknown): RiskLevel {
  const field = fieldsOf(row)
  const metrics = fieldsOf(field.record('metrics'))
  const drawdown = firstDefined(metrics.value('max_drawdown'), field.value('max_drawdown'))
  return classifyRiskLevel({
    riskLevelOverride: field.value('risk_level_override'),
    riskHint: field.value('risk_hint'),
    riskLevel: field.value('risk_level'),
    tags: field.value('tags', 'tag_list', 'tag'),
    labels: normalizeLabels(field.list('labels', 'strategy_labels', 'label_list')),
    // Without a trade, nothing has been lost yet.
    maxDrawdown: metrics.number('total_trades') === 0 ? undefined : drawdown,
  })
}
