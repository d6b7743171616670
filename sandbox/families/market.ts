/*
 * Answers calls for coins, quotes, prices, candles and the fear and greed index. Two families of
 * paths share the same handlers: `marketRoutes` builds the routes for a base path, and `candles`
 * adapts to the name of its time field. Quotes, tickers and candles are computed for the
 * `marketTime` of the world, so they follow its scenario.
 */
import { Refusal, type Call } from '../call.ts'
import {
  barLength,
  closedCandles,
  coins,
  findCoin,
  formingCandle,
  nowSeconds,
  priceOf,
  quoteOf,
  tickerOf,
  type Coin,
} from '../market/coins.ts'
import { barStart, DAY, MARKET_START } from '../market/series.ts'
import { limitOf, pageOf } from '../paging.ts'
import { bell, randomFrom } from '../random.ts'
import { get } from '../router.ts'
import { marketTime } from '../scenarios.ts'

const NEWEST = 20

const coinRow = (coin: Coin) => ({
  id: String(coin.rank),
  symbol: coin.symbol,
  name: coin.name,
  icon_url: `/api/pictures/coins/${coin.symbol}.svg`,
  quote_symbol: 'USDT',
  ws_symbol: coin.pair,
  market_cap_rank: coin.rank,
})

/**
 * Stripping the keyword lets "btc/usdt" find the pair BTCUSDT. A keyword without Latin letters or
 * digits would become empty, and every string includes the empty one; the "-" keeps it from
 * matching all pairs. The name is compared with the unstripped keyword.
 */
const matches = (coin: Coin, keyword: string) =>
  coin.pair.includes(keyword.toUpperCase().replace(/[^A-Z0-9]/g, '') || '-') ||
  coin.name.toUpperCase().includes(keyword.toUpperCase())

function listCoins(call: Call) {
  const keyword = call.query.get('keyword')?.trim() ?? ''
  const rank = call.query.get('rank') ?? 'main'
  const now = marketTime(call.world)
  const found = coins.filter((coin) => !keyword || matches(coin, keyword))
  // Keeps the last 20 matches of the list, newest first. Reversing and cutting in place is
  // possible because `filter` has made a copy; `coins` itself must keep its order.
  if (rank === 'new') found.reverse().splice(NEWEST)
  if (rank === 'gainers' || rank === 'losers') {
    const turn = rank === 'gainers' ? -1 : 1
    // Quotes each coin once before sorting instead of in each comparison. For gainers the sign is
    // turned: changes of 5 and -2 become -5 and 2, so the ascending sort puts the 5 first.
    const change = new Map(found.map((coin) => [coin, quoteOf(coin, now).change_pct_24h * turn]))
    found.sort((a, b) => (change.get(a) ?? 0) - (change.get(b) ?? 0))
  }
  const page = pageOf(call, found, 50)
  const quoted = call.query.get('with_quote') !== 'false'
  return {
    ...page,
    items: page.items.map((coin) => ({ ...coinRow(coin), ...(quoted ? quoteOf(coin, now) : {}) })),
  }
}

function search(call: Call) {
  const keyword = call.query.get('keyword')?.trim() ?? ''
  // Unlike `listCoins`, an empty keyword finds nothing here. `total` counts the matches before the
  // cut.
  const found = keyword ? coins.filter((coin) => matches(coin, keyword)) : []
  const items = found
    .slice(0, limitOf(call, 50, 100))
    .map((coin) => ({ ...coinRow(coin), ...quoteOf(coin, marketTime(call.world)) }))
  return { items, total: found.length }
}

/** The coins that a request names in `symbols`, without unknown ones; all coins if it names none. */
function wanted(call: Call): Coin[] {
  const names = call.query.get('symbols')?.split(',').filter(Boolean) ?? []
  // A request that names only unknown coins gets an empty list, not all coins, since the names are
  // counted before the lookup.
  return names.length ? names.flatMap((name) => findCoin(name) ?? []) : coins
}

function candles(beforeField: 'end_time' | 'before_time') {
  return (call: Call) => {
    const coin = findCoin(call.query.get('symbol') ?? '')
    if (!coin) throw new Refusal(['交易对不存在', 'Unknown symbol'], { code: 404 })
    const length = barLength(call.query.get('granularity') ?? '1H')
    if (!length) throw new Refusal(['不支持的周期', 'Unknown granularity'])
    const limit = limitOf(call, 240, 1000)

    const asked = Number(call.query.get(beforeField) ?? 0)
    if (!Number.isFinite(asked)) throw new Refusal(['时间格式错误', `${beforeField} must be a number`])
    // Values above 1e12 are taken as milliseconds: 1,700,000,000,000 becomes 1,700,000,000
    // seconds.
    const given = asked > 1e12 ? Math.floor(asked / 1000) : asked
    // `end_time` includes its own second, `before_time` doesn't.
    const now = marketTime(call.world)
    // `before` is exclusive, so an `end_time` of 1000 becomes 1001. Without a time, or with 0, the
    // candles run up to now.
    const before = given ? given + (beforeField === 'end_time' ? 1 : 0) : now + 1

    const bars = closedCandles(coin, length, before, limit, now)
    // A request for older history ends before the current bar begins and so gets no forming one.
    const forming = before > barStart(now, length) ? formingCandle(coin, length, now) : null
    const symbol = coin.pair
    // There is more if the bar before the first one would still start at or after the start of the
    // market.
    const hasMore = bars.length > 0 && bars[0].time - length >= MARKET_START
    if (beforeField === 'before_time') return { symbol, candles: bars, forming, has_more: hasMore }
    // The forming candle counts towards the limit here: 240 closed ones and the forming one are
    // cut to the last 240, which drops the oldest.
    return { symbol, candles: [...bars, ...(forming ? [forming] : [])].slice(-limit), has_more: hasMore }
  }
}

/**
 * Upper limits in ascending order; `find` takes the first that isn't below the value. 49 is
 * 'Fear', only 50 is 'Neutral', and 51 is already 'Greed'.
 */
const MOODS = [
  [24, 'Extreme Fear'],
  [49, 'Fear'],
  [50, 'Neutral'],
  [74, 'Greed'],
  [100, 'Extreme Greed'],
] as const

/** Follows Bitcoin: a market that rose over the last week is greedy. */
export function mood(daysAgo: number) {
  const today = Math.floor(nowSeconds() / DAY) * DAY - daysAgo * DAY
  // A rise of 5% over seven days gives 52 + 0.05 * 420 = 73 before the noise. The noise is drawn
  // from the day and not from the moment of the call, and the result is kept within 5 and 96.
  const rise = priceOf(coins[0], today) / priceOf(coins[0], today - 7 * DAY) - 1
  const value = Math.round(Math.min(96, Math.max(5, 52 + rise * 420 + bell(randomFrom(today)) * 6)))
  return { value, label: MOODS.find(([limit]) => value <= limit)?.[1], timestamp: today }
}

const marketRoutes = (base: string, beforeField: 'end_time' | 'before_time') => [
  get(`${base}/symbols`, 'none', () => coins.map(coinRow)),
  get(`${base}/tickers`, 'none', (call) => ({
    items: wanted(call).map((coin) => tickerOf(coin, marketTime(call.world))),
  })),
  get(`${base}/prices`, 'none', (call) => ({
    items: wanted(call).map((coin) => ({ symbol: coin.pair, price: priceOf(coin) })),
  })),
  get(`${base}/candles`, 'none', candles(beforeField)),
]

export const marketCalls = [
  get('/api/v1/coins/', 'none', listCoins),
  get('/api/v1/market/search', 'none', search),
  get('/api/v1/market/fear-greed', 'none', () => ({
    now: mood(0),
    yesterday: mood(1),
    last_week: mood(7),
    last_month: mood(30),
  })),
  ...marketRoutes('/api/v1/market', 'end_time'),
  get('/api/bg/v1/market/coins', 'none', listCoins),
  ...marketRoutes('/api/bg/v1/market', 'before_time'),
]
