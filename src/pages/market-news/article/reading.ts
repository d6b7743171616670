export type Tone = 'up' | 'down' | 'accent'

/** The AI answers in the language of the request. */
export function toneOf(sentiment: string): Tone {
  if (/看涨|bullish/i.test(sentiment)) return 'up'
  return /看跌|bearish/i.test(sentiment) ? 'down' : 'accent'
}

export const scoreText = (score: number) => `${score > 0 ? '+' : ''}${score}`

/** A score from -100 to 100 as a bar from the middle, in percent of the whole width. */
export function barOf(score: number): { start: number; width: number } {
  const width = Math.min(100, Math.abs(score)) / 2
  return { start: score < 0 ? 50 - width : 50, width }
}
