import { $tr } from '@/locale'
import { levelIn, type RiskLevel } from '@/strategy/record/risk'

/** A label that a tap explains: one of the app's risk labels, or one that the service has given a strategy. */
export interface ExplainedLabel {
  name: string
  description: string
  /** The service's own colour. */
  color?: string
  tone?: RiskTone
}

export type RiskTone = 'down' | 'warn' | 'up'

const riskToneOf = (level: RiskLevel): RiskTone =>
  level === 'high' ? 'down' : level === 'low' ? 'up' : 'warn'

const FREQUENCIES = /^(?:(高频|highfrequency)|(中频|midfrequency|mediumfrequency)|(低频|lowfrequency))$/

/** "Medium risk"; "" if nobody knows. */
export const riskLevelText = (level: RiskLevel): string => (level ? $tr(`strategy_risk_level_${level}`) : '')

export const explainedRisk = (level: RiskLevel): ExplainedLabel => ({
  name: riskLevelText(level),
  description: $tr(`strategy_risk_level_${level}_desc`),
  tone: riskToneOf(level),
})

const MINUTES: Record<string, number> = { m: 1, h: 60, d: 1440, w: 10_080 }

/** How often a strategy looks at the market, by the length of its candles, such as 15m; empty without one. */
export function frequencyLabelOf(period: string): string {
  const [, count, unit = ''] = /^(\d+) *([mhdw])/i.exec(period) ?? []
  const minutes = Number(count) * MINUTES[unit.toLowerCase()]!
  if (!minutes) return ''
  return $tr(`strategy_risk_label_${minutes <= 15 ? 'high' : minutes <= 60 ? 'medium' : 'low'}_freq`)
}

/** The frequency that a text names, in either language; undefined for any other text. */
export function findFrequency(text: string): ExplainedLabel | undefined {
  const level = levelIn(FREQUENCIES, text)
  return level ? { name: text.trim(), description: $tr(`strategy_risk_label_${level}_freq_desc`) } : undefined
}
