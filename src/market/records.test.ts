/*
 * Checks how loosely shaped rows and articles are turned into coins and news with fixed fields.
 * The inputs vary in names, spelling and nesting, and the expectations show what is derived from
 * them and what is dropped.
 */
import { expect, test, vi } from 'vitest'
import { normalizeCoin, normalizeCoinList } from './coin'
import { normalizeNews, normalizeNewsList } from './news'

// An empty last_price gives way to price, whose 0 is a known figure; text that is no number gives
// null.
test.each([
  [{ symbol: 'btc' }, { id: 'BTC', name: 'BTC', symbol: 'BTC', pair: 'BTC/USDT', wsSymbol: 'BTCUSDT' }],
  [
    { symbol: 'ETHUSDT', quote: 'usdt' },
    { symbol: 'ETH', wsSymbol: 'ETHUSDT' },
  ],
  [{ symbol: 'ETH/USDT' }, { symbol: 'ETH', pair: 'ETH/USDT', wsSymbol: 'ETHUSDT' }],
  [{ ws_symbol: 'solusdt@x' }, { symbol: 'SOL', pair: 'SOL/USDT', wsSymbol: 'SOLUSDT' }],
  [
    { baseSymbol: 'eth', quoteSymbol: 'btc' },
    { pair: 'ETH/BTC', wsSymbol: 'ETHBTC' },
  ],
  [
    { symbol: 'A', last_price: '', price: 0, change_pct_24h: '-1.5' },
    { lastPrice: 0, changePercent: -1.5 },
  ],
  [{ symbol: 'A', last_price: 'abc' }, { lastPrice: null }],
])('the coin %j has %j', (row, fields) => expect(normalizeCoin(row)).toMatchObject(fields))

test('a row without a symbol is no coin', () =>
  expect(normalizeCoinList([{ name: 'Nothing' }, { symbol: 'btc' }, null])).toHaveLength(1))

test('an article has its lines, its HTML and its day', () => {
  // The article's time names no zone and is read as UTC, so 08:00 becomes 16:00 here. Without a
  // fixed zone, the result would depend on the machine.
  vi.stubEnv('TZ', 'Asia/Shanghai')
  const article = normalizeNews({
    data: {
      news_id: 4,
      content: ' <b>Line one</b><br>\n\nLine two ',
      published_at: '2024-05-01T08:00:00',
      tags: 'a、b',
    },
  })
  expect(article).toMatchObject({
    id: '4',
    desc: 'Line one',
    content: ['Line one', 'Line two'],
    contentHtml: '<b>Line one</b><br>\n\nLine two',
    date: '2024-05-01',
    dateTime: '2024-05-01 16:00:00',
    keywords: ['a', 'b'],
    ai: null,
  })
  vi.unstubAllEnvs()
})

// A score alone is not enough: with a blank sentiment, ai is null. Beside real text, an unreadable
// score becomes 0 and blank assets are dropped.
test('what a machine says of an article is there when it says something', () => {
  const [silent, speaking] = normalizeNewsList({
    items: [
      { ai: { sentiment: ' ', score: 3 } },
      { ai: { sentiment: 'up', score: 'x', assets: ['BTC', ' '] } },
    ],
  })
  expect(silent?.ai).toBeNull()
  expect(speaking?.ai).toEqual({
    sentiment: 'up',
    score: 0,
    duration: '',
    assets: ['BTC'],
    analysis: '',
    action: '',
  })
})
