import { readNumber } from '@/api/fields'

/** A number, or a text of the service that isn't one, such as a holding time of "3h"; null if unknown. */
export type CardFigure = number | string | null

/** Percentages come as numbers and as texts, with or without a percent sign. */
export function readFigure(value: unknown): CardFigure {
  if (typeof value !== 'string') return readNumber(value) ?? null
  const text = value.trim()
  return readNumber(text.replace(/\s*%$/, '')) ?? (/^-{0,2}$/.test(text) ? null : text)
}

/** Without its sign, because only some of the service's drawdowns have one. */
export const sizeOfFigure = (figure: CardFigure) => (typeof figure === 'number' ? Math.abs(figure) : figure)

/** The average gain for each unit of loss: "1:2.5" is 2.5. Null unless the ratio is above 0. */
export function readRatio(value: unknown): number | null {
  const [loss, win] = String(value).split(/[:：]/).map(readNumber)
  const ratio = loss && win && loss > 0 ? win / loss : readFigure(value)
  return typeof ratio === 'number' && ratio > 0 ? ratio : null
}
