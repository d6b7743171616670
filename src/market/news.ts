import { pickImageUrl } from '@/api/assets'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData, unwrapList } from '@/api/reply'
import { hasHtmlTag, splitTags, textLines } from '@/api/texts'
import { formatDate, formatDateTime } from '@/platform/time'

export interface NewsItem {
  id: string
  title: string
  desc: string
  date: string
  dateTime: string
  tag: string
  source: string
  /** The article's lines without HTML. */
  content: string[]
  /** The article as the service wrote it, when it is HTML: only for the component that cleans it. */
  contentHtml: string
  image: string
  sourceUrl: string
  keywords: string[]
  isImportant: boolean
  ai: NewsAi | null
}

/** What an article means for the market, as a machine reads it. */
export interface NewsAi {
  sentiment: string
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
  const content = textLines(body)
  const published = field.value('date', 'published_at', 'created_at')
  const source = field.text('source', 'tag', 'category')
  return {
    id: field.id('id', 'news_id', 'uuid'),
    title: field.text('title', 'name'),
    desc: field.text('desc', 'summary', 'description', 'brief') || (content[0] ?? ''),
    date: formatDate(published),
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

/** Null when the machine had nothing to say. */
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
  return ai.sentiment || ai.analysis || ai.action ? ai : null
}

export const normalizeNewsList = (reply: unknown) =>
  unwrapList(reply).filter(isPlainObject).map(normalizeNews)
