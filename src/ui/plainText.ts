const BLOCKS = 'p|div|li|h[1-6]|tr'

const TO_TEXT: [RegExp, string][] = [
  [/<br\s*\/?>/gi, ' '],
  [new RegExp(`</(?:${BLOCKS})\\s*>`, 'gi'), '\n'],
  [new RegExp(`<(?:${BLOCKS})(?:\\s[^>]*)?>`, 'gi'), ''],
  [/&nbsp;/gi, ' '],
  [/&amp;/gi, '&'],
  [/&lt;/gi, '<'],
  [/&gt;/gi, '>'],
  [/&quot;/gi, '"'],
  [/&#39;/g, "'"],
]

/** The text of a description that may come with simple markup. It is text and nothing else: never show it as HTML. */
export function plainTextOf(value: unknown): string {
  return TO_TEXT.reduce((text, [mark, plain]) => text.replace(mark, plain), String(value ?? '')).trim()
}

/** The first of several texts or numbers that says anything. */
export function firstPlainText(...values: unknown[]): string {
  for (const value of values) {
    const text = typeof value === 'string' || typeof value === 'number' ? plainTextOf(value) : ''
    if (text) return text
  }
  return ''
}
