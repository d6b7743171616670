/*
 * Builds the news list of a world once, by merging fixed stories with reports written from the
 * simulated market. For each report, moveOf measures a coin over the time before publication, one
 * of three writers turns that Move into bilingual text, and readingOf derives a sentiment from it.
 * As the numbers come from the same series as the candles, an article agrees with the chart at its
 * time.
 */
import { STORIES, type Article } from './data/news.ts'
import { findCoin, nowSeconds, roundPrice, type Coin } from './market/coins.ts'
import { barBetween, DAY, HOUR } from './market/series.ts'
import { worldState } from './world.ts'

export interface News extends Article {
  id: string
  /**
   * In seconds, like the times of bars. A report's prices are measured up to this moment, not up
   * to now.
   */
  publishedAt: number
}

/**
 * Numbers ready for print. The prices may hold thousands separators, so only `change` and `width`
 * can be turned back into numbers, as the week report and readingOf do.
 */
interface Move {
  coin: Coin
  price: string
  /** In percent, without its sign. */
  change: string
  /**
   * Also true if the price did not change at all.
   */
  rose: boolean
  high: string
  low: string
  /** High to low, in percent. */
  width: string
}

/**
 * Without the explicit limit, toLocaleString would stop at three decimals and print 0.00001234 as
 * 0. With it, that price stays whole, and 68123.456 becomes "68,123.46".
 */
const write = (price: number) => roundPrice(price).toLocaleString('en-US', { maximumFractionDigits: 8 })

/**
 * The bar ends just before `time`. Opening at 100 and closing at 97 with a high of 104 and a low
 * of 96 gives change "3.00", rose false and width "8.3".
 */
function moveOf(coin: Coin, time: number, length: number): Move {
  const bar = barBetween(coin.series, time - length, time)
  const change = (bar.close / bar.open - 1) * 100
  return {
    coin,
    price: write(bar.close),
    change: Math.abs(change).toFixed(2),
    rose: change >= 0,
    high: write(bar.high),
    low: write(bar.low),
    width: ((bar.high / bar.low - 1) * 100).toFixed(1),
  }
}

/**
 * The part that a writer supplies; newsOf adds the rest. Each text is a pair, Chinese first and
 * English second.
 */
type Report = Pick<Article, 'title' | 'summary' | 'paragraphs'>

/**
 * The remarks on buyers, sellers and open interest are fixed texts chosen by `rose` alone; no such
 * data is looked up.
 */
const day = ({ coin, price, change, rose, high, low }: Move): Report => ({
  title: [
    `${coin.symbol} 24 小时${rose ? '上涨' : '下跌'} ${change}%，报 ${price} 美元`,
    `${coin.symbol} ${rose ? 'up' : 'down'} ${change}% in 24 hours to $${price}`,
  ],
  summary: [
    `${coin.name} 过去一天在 ${low} 至 ${high} 美元之间运行。`,
    `${coin.name} moved between $${low} and $${high} over the last day.`,
  ],
  paragraphs: [
    [
      `${coin.name}（${coin.symbol}）过去 24 小时${rose ? '上涨' : '下跌'} ${change}%，最新报 ${price} 美元。日内高点 ${high} 美元，低点 ${low} 美元。`,
      `${coin.name} (${coin.symbol}) ${rose ? 'gained' : 'lost'} ${change}% in 24 hours and trades at $${price}, after a high of $${high} and a low of $${low}.`,
    ],
    [
      rose
        ? '买盘主要来自现货市场，合约持仓量变化不大，说明上涨并非由杠杆推动。交易员认为，只要回踩时成交量不放大，走势仍可延续。'
        : '卖压集中在前半段，随后成交逐渐清淡。合约持仓量下降，显示部分多头主动离场，而不是新的空头在加码。',
      rose
        ? 'Most of the buying was in the spot market while open interest hardly changed: the rise does not stand on leverage. Traders expect it to go on as long as pullbacks stay quiet.'
        : 'The selling came early and faded afterwards. Open interest fell, so longs were leaving rather than shorts piling in.',
    ],
  ],
})

/**
 * A range counts as unusual above 15 percent, judged after rounding to one decimal: 15.04 becomes
 * "15.0" and is still usual.
 */
const week = ({ coin, price, change, rose, high, low, width }: Move): Report => ({
  title: [
    `${coin.symbol} 一周回顾：振幅 ${width}%`,
    `${coin.symbol} in review: a week with a range of ${width}%`,
  ],
  summary: [
    `本周${rose ? '收涨' : '收跌'} ${change}%，波动${Number(width) > 15 ? '明显放大' : '处于正常水平'}。`,
    `It ${rose ? 'gained' : 'lost'} ${change}%, with ${Number(width) > 15 ? 'more swings than usual' : 'swings of the usual size'}.`,
  ],
  paragraphs: [
    [
      `过去七天，${coin.symbol} 最高触及 ${high} 美元，最低下探 ${low} 美元，最终报 ${price} 美元，${rose ? '上涨' : '下跌'} ${change}%。`,
      `Over seven days ${coin.symbol} reached $${high}, fell to $${low} and ended at $${price}, ${rose ? 'up' : 'down'} ${change}%.`,
    ],
    [
      '从成交分布看，多数换手发生在区间中部，两端的成交较为稀疏。这类结构通常意味着市场在等待新的消息。',
      'Most coins changed hands in the middle of the range, few at its edges. That is what a market looks like that waits for news.',
    ],
    [
      '对量化策略而言，区间交易的胜率可能高于追逐突破；若价格带量离开区间，则应及时切换。',
      'For automated strategies, trading the range may win more often than chasing breakouts, until price leaves it on volume.',
    ],
  ],
})

/**
 * Describes the range only, so it reads the same after a rise or a fall.
 */
const levels = ({ coin, price, high, low, width }: Move): Report => ({
  title: [
    `${coin.symbol} 关键位：上看 ${high}，下看 ${low}`,
    `${coin.symbol} levels: $${high} above, $${low} below`,
  ],
  summary: [
    `三日区间宽度 ${width}%，价格目前位于 ${price} 美元。`,
    `The range of three days is ${width}% wide, and price stands at $${price}.`,
  ],
  paragraphs: [
    [
      `近三日 ${coin.symbol} 在 ${low} 至 ${high} 美元之间反复。上沿附近有较多止盈盘，下沿附近则出现过两次快速反弹。`,
      `For three days ${coin.symbol} has gone back and forth between $${low} and $${high}. Profit is taken near the top, and the bottom has held twice.`,
    ],
    [
      '如果四小时收盘站上区间上沿，突破类策略的信号会更可靠；反之，跌破下沿可能触发一批集中止损。',
      'A four-hour close above the range would make breakout signals more reliable. Below it, a cluster of stops may be waiting.',
    ],
  ],
})

/**
 * Each length must fit the period that its writer names in words. Every coin must be known to
 * findCoin, because newsOf relies on a result. The position of a coin in its list decides how
 * early its report appears.
 */
const REPORTS = [
  {
    report: day,
    length: DAY,
    source: 'chainwire',
    coins: ['BTC', 'ETH', 'SOL', 'XRP', 'DOGE', 'BNB', 'SUI', 'AVAX', 'LINK', 'PEPE'],
  },
  {
    report: week,
    length: 7 * DAY,
    source: 'deskview',
    coins: ['BTC', 'ETH', 'SOL', 'ADA', 'TON', 'NEAR', 'ARB', 'LTC', 'WIF'],
  },
  {
    report: levels,
    length: 3 * DAY,
    source: 'deskview',
    coins: ['BTC', 'ETH', 'XRP', 'BNB', 'DOT', 'INJ', 'APT', 'UNI', 'OP'],
  },
]

function readingOf({ coin, rose, change, price }: Move): Article['reading'] {
  // A move of 3% gives 0.25, and a fall of the same size -0.25. From 9.6% on, the score stays at
  // 0.8. Moves below 1% are called neutral but keep their small score.
  const strength = Math.min(0.8, Number(change) / 12)
  return {
    sentiment: Number(change) < 1 ? 'neutral' : rose ? 'bullish' : 'bearish',
    score: Number((rose ? strength : -strength).toFixed(2)),
    assets: [coin.symbol],
    analysis: [
      `${coin.symbol} 现价 ${price} 美元，短期动能${rose ? '偏强' : '偏弱'}，但尚未形成单边走势。`,
      `At $${price}, ${coin.symbol} has ${rose ? 'some' : 'little'} momentum, but no clear trend yet.`,
    ],
    action: rose
      ? [
          '已有多头策略可继续持有，新开仓建议等待回踩。',
          'Long strategies can go on; for new ones, wait for a pullback.',
        ]
      : ['适当降低多头杠杆，等待企稳信号。', 'Take some leverage off long positions until price steadies.'],
  }
}

/** The stories and the reports, as they were when the world began, the latest first. */
export const newsOf = worldState<News[]>(() => {
  const now = nowSeconds()
  const total = STORIES.length + REPORTS.reduce((sum, report) => sum + report.coins.length, 0)
  // A copy, because shift empties the list while STORIES has to stay complete for the next world.
  const stories = [...STORIES]
  const reports = REPORTS.flatMap((report) => report.coins.map((coin) => ({ ...report, coin })))
  // Mixes the kinds, so that no two of the same follow each other.
  reports.sort((a, b) => a.coins.indexOf(a.coin) - b.coins.indexOf(b.coin))
  return Array.from({ length: total }, (_, i) => {
    // The first item is 11 minutes old and each further one 2.4 hours older. Rounding keeps whole
    // seconds, the shortest bars there are; barBetween can't split a second.
    const publishedAt = now - 11 * 60 - Math.round(i * 2.4 * HOUR)
    // Ids fall as items get older, and the oldest gets 6001.
    const id = String(6000 + total - i)
    // Every third place goes to a story while there are any, and all places do once the reports
    // have run out.
    const story = i % 3 === 2 || !reports.length ? stories.shift() : undefined
    if (story) return { ...story, id, publishedAt }
    // Never empty here: each round takes one item from either list, and `total` is the sum of
    // both.
    const { report, length, source, coin: name } = reports.shift()!
    const move = moveOf(findCoin(name)!, publishedAt, length)
    const article = { ...report(move), source, keywords: [[name, name] as const], reading: readingOf(move) }
    // Large falls count as well as large rises, since `change` has no sign. Exactly 6.00 is not
    // enough.
    return { ...article, id, publishedAt, important: Number(move.change) > 6 }
  })
})
