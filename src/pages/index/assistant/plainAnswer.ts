import { renderMarkdown } from '@/assistant/answer/markdown'
import { linesOfHtml } from '@/ui/plainText'

/** An answer as words, to quote or to read aloud. */
export const plainAnswer = (text: string) =>
  linesOfHtml(renderMarkdown(text)).join('\n').replace(/^•\s*/gm, '')
