/** What an answer is made of. The service writes a small part of Markdown: no tables, nothing nested, no HTML. */
export type Block =
  | { type: 'heading'; content: string; level: number }
  | { type: 'code'; content: string; lang: string }
  | { type: 'ul'; items: string[] }
  | { type: 'ol'; items: string[]; itemNumbers: number[] }
  | { type: 'hr' }
  | { type: 'blockquote' | 'paragraph'; content: string }

/** A block and where the text after it begins. */
export interface PlacedBlock {
  block: Block
  /**
   * An offset into the whole text, not into the part after `from`. Each line counts with a line
   * break, even the last, so for the text "ab" it is 3, one more than the length.
   */
  end: number
}

const FENCE = /^(`{3,})(\w*)\s*$/
const HEADING = /^(#{1,6})\s+(.+)$/
/**
 * The same sign at least three times: "---" is a rule, but "--" and "-*-" aren't.
 */
const RULE = /^([-*_])\1{2,}\s*$/
const QUOTE = /^> /
const BULLET = /^[-*+]\s+/
const NUMBERED = /^\d+\.\s+/
const NUMBERED_ITEM = /^(\d+)\.\s+(.*)$/
const ENDS_PARAGRAPH = [/^\s*$/, /^```/, /^#{1,6}\s/, RULE, QUOTE, BULLET, NUMBERED]

/** Cuts a text into blocks. `from` must be where a block begins. */
export function parseBlocks(text: string, from = 0): PlacedBlock[] {
  const lines = text.slice(from).split('\n')
  const blocks: PlacedBlock[] = []
  let at = 0
  let end = from

  const take = (count: number) => {
    // At the end of the text this takes fewer lines than asked for, or none.
    const taken = lines.slice(at, at + count)
    at += taken.length
    for (const line of taken) end += line.length + 1
    return taken
  }
  /** Takes the next lines for as long as they fit. */
  const takeWhile = (fits: (line: string) => boolean) => {
    // The line at `at` is taken without a test, because the caller has already chosen the block by
    // it. So every block takes at least one line, and the loop in `parseBlocks` always ends.
    const other = lines.findIndex((line, index) => index > at && !fits(line))
    return take((other < 0 ? lines.length : other) - at)
  }

  while (at < lines.length) {
    const block = readBlock(lines[at]!, take, takeWhile)
    if (block) blocks.push({ block, end })
  }
  return blocks
}

function readBlock(
  line: string,
  take: (count: number) => string[],
  takeWhile: (fits: (line: string) => boolean) => string[],
): Block | null {
  const [, fence, lang = ''] = FENCE.exec(line) ?? []
  if (fence) {
    // The opening line is dropped from the content. A block opened with four backticks isn't
    // closed by three, and one that is never closed runs to the end of the text.
    const [, ...held] = takeWhile((it) => !it.startsWith(fence))
    take(1)
    return { type: 'code', content: held.join('\n'), lang }
  }
  const [, hashes, title = ''] = HEADING.exec(line) ?? []
  if (hashes) {
    take(1)
    return { type: 'heading', content: title, level: hashes.length }
  }
  if (RULE.test(line)) {
    take(1)
    return { type: 'hr' }
  }
  // Only the first marker of a line is removed: "> > a" becomes "> a", and that isn't parsed
  // again.
  const without = (marker: RegExp) => takeWhile((it) => marker.test(it)).map((it) => it.replace(marker, ''))
  if (QUOTE.test(line)) return { type: 'blockquote', content: without(QUOTE).join('\n') }
  if (BULLET.test(line)) return { type: 'ul', items: without(BULLET) }
  if (NUMBERED.test(line)) {
    const items = takeWhile((it) => NUMBERED.test(it)).flatMap((it) => {
      const found = NUMBERED_ITEM.exec(it)
      return found ? [found] : []
    })
    // The numbers stay as written: "3. Buy" and "5. Sell" give the items "Buy" and "Sell" with the
    // numbers 3 and 5.
    return {
      type: 'ol',
      items: items.map(([, , item = '']) => item),
      itemNumbers: items.map(([, number]) => Number(number)),
    }
  }
  // An empty line makes no block, but `end` still moves past it, so the next block's end includes
  // it.
  if (!line.trim()) {
    take(1)
    return null
  }
  // A line that looks like a marker but matched nothing above, such as three backticks followed by
  // two words, becomes the first line of a paragraph.
  const held = takeWhile((it) => !ENDS_PARAGRAPH.some((mark) => mark.test(it)))
  return { type: 'paragraph', content: held.join('\n') }
}
