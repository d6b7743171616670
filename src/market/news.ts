/*
 * Turns the news service's replies into articles, headline pages and source choices that the app
 * can show. Lists and single articles go through the same normalizer, which tries several field
 * names for each value and falls back to empty text or null. The AI's view is read separately,
 * because an article may not have one yet.
 */
import { pickImageUrl } from '@/api/assets'
import { fieldsOf } from '@/api/fields'
import { newsApi } from '@/api/news'
import { findList, isPlainObject, unwrapData, unwrapList } from '@/api/reply'
import { hasHtmlTag, splitTags, textLines } from '@/api/texts'
import { formatDateTime } from '@/platform/time'
import type { Choice } from '@/ui/choice'

export interface NewsItem {
  id: string
  title: string
  desc: string
  date: string
  dateTime: string
  tag: string
  /**
   * Holds the same text as `tag`.
   */
  source: string
  /** The article's lines without HTML. */
  content: string[]
  /** The article as HTML, or empty. Not sanitized: only `RichText` may show it. */
  contentHtml: string
  image: string
  sourceUrl: string
  keywords: string[]
  isImportant: boolean
  ai: NewsAi | null
}

/** The AI's view of an article. */
export interface NewsAi {
  sentiment: string
  /**
   * 0 also when the service gives no score.
   */
  score: number
  duration: string
  assets: string[]
  analysis: string
  action: string
}

export function normalizeNews(reply: unknown): NewsItem {
  const row = unwrapData(reply)
  const field = fieldsOf(row)
  const body = field.value('content', 'body', 'detail', 'text')
  // Split before the result is built, because `desc` falls back to the first of these lines when
  // there is no summary.
  const content = textLines(body)
  const published = field.value('date', 'published_at', 'created_at')
  const source = field.text('source', 'tag', 'category')
  return {
    id: field.id('id', 'news_id', 'uuid'),
    title: field.text('title', 'name'),
    desc: field.text('desc', 'summary', 'description', 'brief') || (content[0] ?? ''),
    date: formatDateTime(published, '{y}-{m}-{d}'),
    dateTime: formatDateTime(published),
    tag: source,
    source,
    content,
    contentHtml: hasHtmlTag(body) ? String(body).trim() : '',
    image: pickImageUrl(row),
    sourceUrl: field.line('source_url', 'link', 'url'),
    keywords: splitTags(field.value('keywords', 'tags')),
    isImportant: field.flag('is_important'),
    ai: normalizeNewsAi(field.value('ai')),
  }
}

/** Null if there is none. */
export function normalizeNewsAi(value: unknown): NewsAi | null {
  const field = fieldsOf(value)
  const ai = {
    sentiment: field.line('sentiment'),
    score: field.number('score') ?? 0,
    duration: field.line('duration'),
    assets: splitTags(field.list('assets')),
    analysis: field.line('analysis'),
    action: field.line('action'),
  }
  // A score, duration or assets alone don't count as a view: `{ score: 80 }` gives null.
  return ai.sentiment || ai.analysis || ai.action ? ai : null
}

/**
 * Entries that aren't plain objects are dropped, so the result can be shorter than the reply.
 */
export const normalizeNewsList = (reply: unknown) =>
  unwrapList(reply).filter(isPlainObject).map(normalizeNews)

/** A page of headlines, from one source or all. */
export async function fetchNews(page: number, size: number, source = '') {
  const reply = await newsApi.getList({ page, size, source })
  // A total of 0 becomes null as well, so it reads as unknown.
  const total = fieldsOf(unwrapData(reply)).number('total', 'count') || null
  // A reply without a list leaves `received` undefined, whereas an empty list gives 0. `received`
  // counts entries before any are dropped.
  const rows = findList(reply)
  return { rows: rows && normalizeNewsList(rows), total, received: rows?.length }
}

export async function fetchNewsSources(): Promise<Choice<string>[]> {
  return unwrapList(await newsApi.getSources()).flatMap((row) => {
    const field = fieldsOf(row)
    const value = field.id('source')
    // A source without an id is left out; one without a label shows its id.
    return value ? [{ value, label: field.line('label') || value }] : []
  })
}

/** `askAi` starts the AI's view, which arrives some seconds later. */
export const fetchArticle = async (id: string, { askAi }: { askAi: boolean }): Promise<NewsItem> =>
  normalizeNews(await newsApi.getDetail(id, { trigger_ai: askAi }))
