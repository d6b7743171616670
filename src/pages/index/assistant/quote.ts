/*
 * Builds the texts of questions about a quoted answer, either with the user's own message or with
 * a ready-made action.
 */
import { shorten } from '@/assistant/cutText'
import { $tr } from '@/locale'

/** Questions about an answer that take only one tap. */
export const QUOTE_ACTIONS = [
  'index_assistant_pages_text45',
  'index_assistant_pages_text48',
  'index_assistant_pages_text51',
]

/**
 * Both kinds of question share this limit, so a long answer doesn't swell the question.
 */
const quoteSummary = (quoted: string) => shorten(quoted, 200)

export const withQuote = (quoted: string, message: string) =>
  $tr('index_assistant_pages_text79', { summary: quoteSummary(quoted), message })

/**
 * An arrow at the end of the label is dropped before the label goes into the question.
 */
export const askOfQuote = (quoted: string, label: string) =>
  $tr('index_assistant_pages_text73', {
    action: $tr(label).replace(/\s*→$/, ''),
    summary: quoteSummary(quoted),
  })
