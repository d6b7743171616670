/*
 * Serves news articles, their sources and a delayed AI view of an article. The list and the detail
 * share row, and the detail adds the body, the keywords and the view. That view is already part of
 * the article as its reading; asking for it starts a waiting time, kept per world in asked, and
 * the client sees null until it has passed.
 */
import { notFound, type Call, type Text } from '../call.ts'
import { SOURCES } from '../data/news.ts'
import { newsOf, type News } from '../news.ts'
import { pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { isoTime } from '../strategies/rows.ts'
import { worldState } from '../world.ts'

/** How long the AI thinks about an article. */
const READING_TAKES = 7000

const SENTIMENTS: Record<News['reading']['sentiment'], Text> = {
  bullish: ['看涨', 'Bullish'],
  bearish: ['看跌', 'Bearish'],
  neutral: ['中性', 'Neutral'],
}

/** By article, when its AI view was asked for. */
const asked = worldState(() => new Map<string, number>())

/**
 * A source that is not in SOURCES is shown by its bare code.
 */
function labelOf(call: Call, source: string) {
  const label = SOURCES.find(([code]) => code === source)?.[1]
  return label ? call.say(label) : source
}

const row = (call: Call, news: News) => ({
  id: news.id,
  title: call.say(news.title),
  summary: call.say(news.summary),
  source: labelOf(call, news.source),
  published_at: isoTime(news.publishedAt),
  image_url: `/api/pictures/scenes/news-${news.id}.svg`,
  is_important: Boolean(news.important),
})

function list(call: Call) {
  const source = call.query.get('source')
  const found = newsOf(call.world).filter((news) => !source || news.source === source)
  const page = pageOf(call, found, 10)
  return { ...page, items: page.items.map((news) => row(call, news)) }
}

function detail(call: Call) {
  const news = newsOf(call.world).find((it) => it.id === call.params.id)
  if (!news) throw notFound(['文章不存在', 'There is no such article'])
  const times = asked(call.world)
  // The first request with trigger_ai starts the clock. Later ones leave it alone, so a client
  // that keeps polling with the flag does not push the result further away.
  if (call.query.get('trigger_ai') === 'true' && !times.has(news.id)) times.set(news.id, Date.now())
  // An article nobody asked about counts as asked at Infinity, which makes the difference
  // -Infinity and keeps it unready. One asked for at 10,000 ms is ready from 17,001 ms, as the
  // comparison is strict.
  const ready = Date.now() - (times.get(news.id) ?? Infinity) > READING_TAKES
  const { sentiment, score, assets, analysis, action } = news.reading
  return {
    ...row(call, news),
    content: news.paragraphs.map((paragraph) => `<p>${call.say(paragraph)}</p>`).join(''),
    source_url: `https://news.example/${news.source}/${news.id}`,
    keywords: news.keywords.map(call.say),
    ai: ready
      ? {
          sentiment: call.say(SENTIMENTS[sentiment]),
          score: Math.round(score * 100),
          duration: call.say(['1-3 天', '1 to 3 days']),
          assets,
          analysis: call.say(analysis),
          action: call.say(action),
        }
      : null,
  }
}

export const newsCalls = [
  get('/api/v1/news/', 'none', list),
  get('/api/v1/news/sources', 'none', (call) =>
    SOURCES.map(([source, label]) => ({ source, label: call.say(label) })),
  ),
  get('/api/v1/news/{id}', 'none', detail),
]
