import { $tr } from '@/locale'
import type { RiskLevel } from './risk'

/** A label that a tap explains: one of the app's risk labels, or one that the service has given a strategy. */
export interface ExplainedLabel {
  name: string
  description: string
  /** The service's own colour. */
  color?: string
  tone?: RiskTone
}

export type RiskTone = 'down' | 'warn' | 'up'

export const riskToneOf = (level: RiskLevel): RiskTone =>
  level === 'high' ? 'down' : level === 'low' ? 'up' : 'warn'

/** Two labels per level, one for risk and one for how often it trades, with their synonyms. */
const RISK_LABELS: [level: RiskLevel, name: string, words: string[]][] = [
  ['high', 'aggressive', ['激进', 'aggressive']],
  ['high', 'high_freq', ['高频', 'highfrequency']],
  ['medium', 'stable', ['稳健', 'stable']],
  ['medium', 'medium_freq', ['中频', 'mediumfrequency', 'midfrequency']],
  ['low', 'conservative', ['保守', 'conservative']],
  ['low', 'low_freq', ['低频', 'lowfrequency']],
]

export const riskLabelsOf = (level: RiskLevel): string[] =>
  RISK_LABELS.filter(([its]) => its === level).map(([, name]) => $tr(`strategy_risk_label_${name}`))

/** The label that a text means, in either language; null for any other text. */
export function resolveRiskLabel(text: string): ExplainedLabel | null {
  const word = text.toLowerCase().replace(/[\s_-]/g, '')
  const found = RISK_LABELS.find(([, , words]) => words.includes(word))
  if (!found) return null
  const [level, name] = found
  return {
    name: text.trim(),
    description: $tr(`strategy_risk_label_${name}_desc`),
    tone: riskToneOf(level),
  }
}
