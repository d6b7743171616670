import { aiApi } from '@/api/ai'
import { fieldsOf, readNumber } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { plainTextOf } from '@/ui/plainText'

/** One part of the AI's analysis, in plain text. */
interface AnalysisSection {
  title: string
  /** Several lines show as a list. */
  lines: string[]
  quiet?: boolean
}

const SECTIONS = [
  ['summary', 'strategy_detail_pages_text43'],
  ['risk_level', 'strategy_detail_pages_text45'],
  ['expected_scenarios', 'strategy_detail_pages_text47'],
  ['pros', 'strategy_detail_pages_text49'],
  ['cons', 'strategy_detail_pages_text51'],
  ['suggestions', 'strategy_detail_pages_text53'],
  ['disclaimer', 'strategy_detail_pages_text55'],
] as const

const RISK_LEVELS: Record<string, string> = {
  low: 'strategy_risk_level_low',
  medium: 'strategy_risk_level_medium',
  high: 'strategy_risk_level_high',
}

const textOf = (line: string) => $tr(RISK_LEVELS[line.toLowerCase()] ?? line)

/** The ids of strategies are numbers; anything else can't be analysed. */
export const canAnalyze = (id: string) => (readNumber(id) ?? 0) > 0

export async function fetchAnalysis(id: string): Promise<AnalysisSection[]> {
  return readAnalysis(await aiApi.analyze({ strategy_id: Number(id) }))
}

/** The report or, if it is empty, the AI's own words; an empty list if there is neither. */
export function readAnalysis(reply: unknown): AnalysisSection[] {
  const data = fieldsOf(unwrapData(reply))
  const report = data.record('report')
  const sections = SECTIONS.map(([name, title]): AnalysisSection => {
    const value = fieldsOf(report).value(name)
    const lines = (Array.isArray(value) ? value : [value]).filter((line) => !isPlainObject(line))
    return { title, lines: lines.map(plainTextOf).filter(Boolean).map(textOf), quiet: name === 'disclaimer' }
  }).filter(({ lines }) => lines.length)
  const words = data.text('raw_text').trim()
  if (sections.length || !words) return sections
  return [{ title: 'strategy_detail_pages_text57', lines: [words], quiet: true }]
}
