import { linesOfHtml } from '@/ui/plainText'

/**
 * An article as the answer to its title. The short lines in which editors write become paragraphs, one per line. A
 * first line that only repeats the title is left out.
 */
export function answerOf(html: string, title: string): string {
  const lines = linesOfHtml(html)
  const name = bare(title)
  if (name && bare(lines[0] ?? '') === name) lines.shift()
  return joinLines(lines)
}

/** A title without its small words and punctuation. */
const bare = (text: string) =>
  text
    .trim()
    .toLowerCase()
    .replace(/^about\s+/, '')
    .replace(/^关于/, '')
    .replace(/[\s"'`()[\]{}:,.?!;/\-“”‘’（）【】：，。！？、；]/g, '')

const isChinese = (text: string) => /[\u3400-\u9fff]/.test(text)
const isPoint = (line: string) => /^([•·●*-]|\d+[.)])/.test(line)
const hasEnd = (text: string) => /[。！？!?.；;，,、]$/.test(text)
const isHeading = (line: string) => !hasEnd(line) && line.length <= (isChinese(line) ? 8 : 24)

function joinLines(lines: string[]): string {
  const paragraphs: string[] = []
  let text = ''
  const endParagraph = () => {
    if (text) paragraphs.push(text.trim())
    text = ''
  }

  for (const [index, line] of lines.entries()) {
    const areChinese = isChinese(text) && isChinese(line)
    const blank = text && !isChinese(text) && !isChinese(line) && !text.endsWith(' ') ? ' ' : ''
    if (isPoint(line)) {
      endParagraph()
      paragraphs.push(line)
    } else if (isHeading(line) && index < lines.length - 1) {
      text += blank + line + (isChinese(line) ? '：' : ': ')
    } else if (areChinese && !hasEnd(text) && !/[：:]$/.test(text) && line.length <= 12) {
      text += `，${line}`
    } else text += blank + line
  }
  endParagraph()
  return paragraphs.join('\n')
}
