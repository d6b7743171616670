import { hasHtmlTag } from '@/api/texts'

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

/** The first of several texts or numbers that isn't empty. */
export function firstPlainText(...values: unknown[]): string {
  for (const value of values) {
    const text = typeof value === 'string' || typeof value === 'number' ? plainTextOf(value) : ''
    if (text) return text
  }
  return ''
}

const LINES = 'p, div, section, article, blockquote, pre, li, tr, h1, h2, h3, h4, h5, h6'

/** The readable text of some HTML, line by line; list items keep their marks. Never show it as HTML. */
export function linesOfHtml(html: string): string[] {
  // In a document like this, nothing runs or loads.
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  for (const element of body.querySelectorAll('script, style, template')) element.remove()
  for (const element of body.querySelectorAll('br')) element.replaceWith('\n')
  for (const element of body.querySelectorAll('li')) {
    const place = [...(element.parentElement?.children ?? [])].indexOf(element) + 1
    const mark = element.parentElement?.tagName === 'OL' ? `${place}. ` : '• '
    ;(element.querySelector('p') ?? element).prepend(mark)
  }
  for (const element of body.querySelectorAll(LINES)) {
    element.before('\n')
    element.after('\n')
  }
  return splitLines(body.textContent)
}

const splitLines = (text: string) =>
  text
    .split('\n')
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .filter(Boolean)

/** A text that may be HTML or plain, on one line. */
export const lineOf = (text: string) => (hasHtmlTag(text) ? linesOfHtml(text) : splitLines(text)).join(' ')
