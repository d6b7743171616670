import type { IndicatorLines } from './lines'

type Line = IndicatorLines['lower'][number]

/** A bar's place among all. */
export interface BarPlace {
  index: number
  /** Not chosen by the user. Then an indicator without a value for the bar in progress shows the one before. */
  isDefault: boolean
}

function colorOf(line: Line): string {
  if (line.kind === 'line') return line.color
  return line.name === 'MACD' ? 'var(--ma20)' : 'var(--text-2)'
}

/** What lines and columns say about a bar, in their colours. */
export const figuresOf = (
  lines: readonly Line[],
  { index, isDefault }: BarPlace,
  write: (value?: number | null) => string,
) =>
  lines.map((line) => ({
    name: line.name,
    value: write(line.values[index] ?? (isDefault ? line.values[index - 1] : null)),
    color: colorOf(line),
  }))

/** The lower chart shows volumes or the MACD. */
export const showsMacd = ({ lower }: IndicatorLines) => lower[0]?.name === 'MACD'
