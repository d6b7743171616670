import { $tr } from '@/locale'
import type { RiskLevel } from '@/strategy/record/risk'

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

type LabelName = 'aggressive' | 'stable' | 'conservative' | 'high_freq' | 'medium_freq' | 'low_freq'

const RISK_NAMES: Record<Exclude<RiskLevel, ''>, LabelName> = {
  high: 'aggressive',
  medium: 'stable',
  low: 'conservative',
}

/** What the service may call them. */
const WORDS: Record<LabelName, string[]> = {
  aggressive: ['激进', 'aggressive'],
  stable: ['稳健', 'stable'],
  conservative: ['保守', 'conservative'],
  high_freq: ['高频', 'highfrequency'],
  medium_freq: ['中频', 'mediumfrequency', 'midfrequency'],
  low_freq: ['低频', 'lowfrequency'],
}

const textOf = (name: LabelName) => $tr(`strategy_risk_label_${name}`)

export const riskLabelOf = (level: RiskLevel): string => (level ? textOf(RISK_NAMES[level]) : '')

/** "Medium risk", for places where no tap explains the label: there, "Stable" would sound like praise. */
export const riskLevelText = (level: RiskLevel): string => (level ? $tr(`strategy_risk_level_${level}`) : '')

const MINUTES: Record<string, number> = { m: 1, h: 60, d: 1440, w: 10_080 }

/** How often a strategy looks at the market, by the length of its candles, such as 15m; empty without one. */
export function frequencyLabelOf(period: string): string {
  const [, count, unit = ''] = /^(\d+) *([mhdw])/i.exec(period) ?? []
  const minutes = Number(count) * MINUTES[unit.toLowerCase()]!
  if (!minutes) return ''
  return textOf(minutes <= 15 ? 'high_freq' : minutes <= 60 ? 'medium_freq' : 'low_freq')
}

/** The label that a text means, in either language; undefined for any other text. */
export function findOwnLabel(text: string): ExplainedLabel | undefined {
  const word = text.toLowerCase().replace(/[\s_-]/g, '')
  const found = Object.entries(WORDS).find(([, words]) => words.includes(word))
  if (!found) return undefined
  const [name] = found
  const risk = Object.entries(RISK_NAMES).find(([, its]) => its === name)
  return {
    name: text.trim(),
    description: $tr(`strategy_risk_label_${name}_desc`),
    tone: risk && riskToneOf(risk[0] as RiskLevel),
  }
}
