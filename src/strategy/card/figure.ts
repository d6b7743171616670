import { readNumber } from '@/api/fields'

/** A number, or a text of the service that is none, such as a holding time of "3h"; null when unknown. */
export type CardFigure = number | string | null

/** Percents come as numbers and as texts, with or without their sign. */
export function readFigure(value: unknown): CardFigure {
  if (typeof value !== 'string') return readNumber(value) ?? null
  const text = value.trim()
  return readNumber(text.replace(/\s*%$/, '')) ?? (/^-{0,2}$/.test(text) ? null : text)
}

/** Without its sign: some drawdowns of the service have one, others don't. */
export const sizeOfFigure = (figure: CardFigure) => (typeof figure === 'number' ? Math.abs(figure) : figure)

/** How much a win brings for each unit that a loss costs: "1:2.5" is 2.5. Null without a ratio above 0. */
export function readRatio(value: unknown): number | null {
  const [loss, win] = String(value).split(/[:：]/).map(readNumber)
  const ratio = loss && win && loss > 0 ? win / loss : readFigure(value)
  return typeof ratio === 'number' && ratio > 0 ? ratio : null
}
