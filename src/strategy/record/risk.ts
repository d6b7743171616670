import { fieldsOf } from '@/api/fields'
import { firstDefined } from '@/api/reply'
import { readFigure } from './figure'

export type RiskLevel = 'high' | 'medium' | 'low' | ''

/** Everything that may say how risky a strategy is. */
export interface RiskInput {
  riskLevelOverride?: unknown
  riskHint?: unknown
  riskLevel?: unknown
  tags?: unknown
  maxDrawdown?: unknown
}

/** The order matters. "slow" and "following" don't count as "low". */
const LEVEL_WORDS: [RiskLevel, RegExp][] = [
  ['high', /高风险|高回撤|高频|激进|high|aggressive/i],
  ['low', /低风险|低回撤|低频|保守|(?<![a-z])low|conservative/i],
  ['medium', /中风险|中回撤|中频|稳健|注意风险|risk alert|medium|steady|mid freq/i],
]

/**
 * The service's word or, if there is none, what the hint, level and tags say, or else the drawdown; empty if nothing
 * is known.
 */
export function classifyRiskLevel(strategy: RiskInput): RiskLevel {
  const override = String(strategy.riskLevelOverride ?? '')
    .trim()
    .toLowerCase()
  if (override === 'high' || override === 'medium' || override === 'low') return override

  const words = [strategy.riskHint, strategy.riskLevel, strategy.tags].join(' ')
  const found = LEVEL_WORDS.find(([, pattern]) => pattern.test(words))
  if (found) return found[0]
  return levelOfDrawdown(strategy.maxDrawdown)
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
  return classifyRiskLevel({
    riskLevelOverride: field.value('risk_level_override'),
    riskHint: field.value('risk_hint'),
    riskLevel: field.value('risk_level'),
    tags: field.value('tags', 'tag_list', 'tag'),
    maxDrawdown: firstDefined(metrics.value('max_drawdown'), field.value('max_drawdown')),
  })
}
