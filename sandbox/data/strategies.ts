/*
 * Holds the fixed, bilingual catalogue of trading strategies: how each method trades, the editions
 * it comes in, what users share, and the labels and categories that sort it all. Nothing is
 * computed here; the tables are plain data that point at each other by position or by code. A
 * shared strategy gives its method and edition as places in METHODS and EDITIONS, and a method
 * keeps the coin of an edition at that same edition's place. A method's category is a code in
 * CATEGORIES, whose parent leads on to the primary category. These links are plain numbers and
 * strings, so the compiler doesn't notice one that points at the wrong row.
 */
import type { Text } from '../call.ts'

/**
 * One way to trade, before an edition adds leverage and margin. The three places in coins follow
 * the order of EDITIONS, so Trend Breakout in its bold edition (place 2) trades SUI. A null leaves
 * out one edition without moving the others: both martingale methods have no steady edition, which
 * makes 23 × 3 − 2 = 67 editions in all. Leaving out exits is a statement too: it says that the
 * method has both a take profit and a stop loss, so a new method without both has to set it.
 */
export interface Method {
  /**
   * Only for display. SHARED refers to a method by its place and not by its name, so a new wording
   * here breaks no link, while moving the whole entry does.
   */
  name: Text
  /**
   * Each of these six values is also the code of a 'strategy_type' label in LABELS, so a new type
   * needs a label of the same code there. It says how the method reads the market and not how it
   * builds its position: Ladder Martingale is 'mean' here, and what makes it a martingale is its
   * ladder field.
   */
  type: 'momentum' | 'mean' | 'reverse' | 'trend' | 'breakout' | 'grid'
  /**
   * The candle length, written as a number and a unit, from '5m' to '4h' in the entries below. It
   * is an open string, so the compiler accepts a misspelt one. Some descriptions repeat it in
   * words, as Swing Catcher does with its four-hour chart, and have to change along with it.
   */
  timeframe: string
  /**
   * The code of a subcategory in CATEGORIES, never of a primary one; the primary one is found
   * through the parent there. It can't be worked out from type: Five-Minute Quick Hand has the
   * type 'momentum' but the category 'scalping_minutes', whose parent is 'scalping'. It is no key
   * for a method either, since Turtle Channel and Volatility Trail share 'trend_channel'. A code
   * that CATEGORIES doesn't have still compiles, because the field is a plain string.
   */
  category: string
  /** The coin of each edition; null if the method has no such edition. */
  coins: [steady: string | null, balanced: string | null, bold: string | null]
  /**
   * Prose for the reader, in both languages. Figures in it, such as the 2%, 5% and 9% steps of
   * Ladder Martingale, are held in no other field of this table, so editing them changes the
   * description alone. Where the text does repeat a field, for instance a way to exit, the two
   * have to be kept in step by hand, and so do the two languages.
   */
  about: Text
  /** How it exits, unless it has both a take profit and a stop loss. */
  exits?: 'signal' | 'stop_loss' | 'none'
  /** Adds to a position in steps instead of following single signals. */
  ladder?: 'martingale' | 'range_grid'
}

/** Ways to trade; most come in three editions. */
export const METHODS: Method[] = [
  {
    name: ['趋势突破', 'Trend Breakout'],
    type: 'breakout',
    timeframe: '15m',
    category: 'breakout_range',
    coins: ['BTC', 'SOL', 'SUI'],
    about: [
      '价格带量突破近 40 根 K 线的高点或低点时入场，回落到突破位以下立即离场。适合方向明确的行情，横盘时会主动减少交易。',
      'Enters when price breaks the range of the last 40 candles on rising volume, and leaves as soon as it falls back. Made for clear moves; it trades less while the market drifts sideways.',
    ],
  },
  {
    name: ['均线动量', 'Moving-Average Momentum'],
    type: 'momentum',
    timeframe: '1h',
    category: 'momentum_pullback',
    coins: ['ETH', 'BNB', 'AVAX'],
    about: [
      '以 20 与 60 周期均线判断方向，只在回踩均线后重新放量时跟进，避免追高。持仓通常数小时。',
      'Reads the direction from the 20- and 60-period averages and joins only after a pullback, never at the top of a spike. Usually holds for some hours.',
    ],
  },
  {
    name: ['震荡回归', 'Range Reversion'],
    type: 'mean',
    timeframe: '15m',
    category: 'reversion_band',
    coins: ['BTC', 'ETH', 'LINK'],
    about: [
      '价格偏离均值过远时反向入场，回到中轨止盈。单笔盈利不大，但胜率较高，适合没有明显趋势的市场。',
      'Trades back towards the average when price has strayed too far, and takes profit at the middle band. Small gains, but many of them, in markets without a trend.',
    ],
  },
  {
    name: ['波段捕手', 'Swing Catcher'],
    type: 'trend',
    timeframe: '4h',
    category: 'trend_swing',
    coins: ['ETH', 'SOL', 'INJ'],
    about: [
      '在 4 小时级别寻找更高的低点，分两档移动止损，让盈利的仓位多跑一段。每周只有几次交易。',
      'Looks for higher lows on the four-hour chart and trails its stop in two steps, so that good positions can run. Only a few trades a week.',
    ],
  },
  {
    name: ['逆势反转', 'Contrarian Turn'],
    type: 'reverse',
    timeframe: '1h',
    category: 'reversal_divergence',
    coins: ['BTC', 'XRP', 'DOGE'],
    about: [
      '连续急涨或急跌后出现背离时反向开仓，止损贴近极值点。行情单边时可能连续止损，请留意仓位。',
      'Takes the other side after a steep run once momentum diverges, with the stop close to the extreme. In a one-way market it can lose several times in a row, so mind the size.',
    ],
  },
  {
    name: ['网格守望', 'Grid Keeper'],
    type: 'grid',
    timeframe: '30m',
    category: 'grid_adaptive',
    coins: ['BTC', 'ETH', 'ARB'],
    about: [
      '在自动识别的区间内分层低买高卖，价格离开区间后停止加仓并等待回归。',
      'Buys low and sells high in layers inside a range that it finds by itself, and stops adding once price leaves it.',
    ],
  },
  {
    name: ['量价共振', 'Volume Confluence'],
    type: 'momentum',
    timeframe: '15m',
    category: 'momentum_volume',
    coins: ['BNB', 'SOL', 'NEAR'],
    about: [
      '成交量、主动买入占比与价格三项同时转强才入场，信号较少但质量稳定。',
      'Waits until volume, taker buying and price all turn up together. Fewer signals, of steady quality.',
    ],
  },
  {
    name: ['布林收口', 'Bollinger Squeeze'],
    type: 'breakout',
    timeframe: '30m',
    category: 'breakout_squeeze',
    coins: ['ETH', 'LTC', 'OP'],
    about: [
      '布林带收窄后往往迎来放量方向选择，策略在带宽重新张开时顺势进场，止损设在带宽中线。',
      'Narrow Bollinger bands tend to end in a strong move. The strategy goes along when they open again, with its stop at the middle band.',
    ],
  },
  {
    name: ['双均线追踪', 'Dual-Average Follower'],
    type: 'trend',
    timeframe: '1h',
    category: 'trend_average',
    coins: ['BTC', 'ADA', 'APT'],
    about: [
      '最经典的趋势跟随：快线上穿慢线做多，下穿做空，用波动率决定仓位大小。规则简单，便于理解和复盘。',
      'The classic trend follower: long when the fast average crosses above the slow one, short when it crosses below, sized by volatility. Simple rules that are easy to review.',
    ],
  },
  {
    name: ['晨星狙击', 'Morning Star'],
    type: 'reverse',
    timeframe: '30m',
    category: 'reversal_pattern',
    coins: ['ETH', 'AVAX', 'WIF'],
    about: [
      '识别晨星与黄昏星等反转形态，并要求下一根 K 线确认。持仓时间短，适合盘中波动较大的币种。',
      'Spots morning- and evening-star patterns and asks the next candle to confirm them. Short holds, for coins that swing during the day.',
    ],
  },
  {
    name: ['海龟通道', 'Turtle Channel'],
    type: 'trend',
    timeframe: '4h',
    category: 'trend_channel',
    coins: ['BTC', 'LINK', 'TIA'],
    exits: 'signal',
    about: [
      '突破 20 日高点后分批跟进，跌破 10 日低点离场。一年只抓住几段大行情，其余时间耐心等待。',
      'Joins in parts above the 20-day high and leaves below the 10-day low. Lives on a few large moves a year and waits through the rest.',
    ],
  },
  {
    name: ['超级趋势', 'Volatility Trail'],
    type: 'trend',
    timeframe: '1h',
    category: 'trend_channel',
    coins: ['ETH', 'DOT', 'SEI'],
    about: [
      '用平均真实波幅画出跟踪线，价格站上就持多、跌破就转空，始终只看一条线。',
      'Draws a trailing line from the average true range: long above it, short below it, and nothing else to watch.',
    ],
  },
  {
    name: ['超卖反弹', 'Oversold Bounce'],
    type: 'mean',
    timeframe: '30m',
    category: 'reversion_oversold',
    coins: ['BTC', 'LTC', 'ORDI'],
    about: [
      'RSI 低于 25 且成交量萎缩时分两笔买入，回到 50 即止盈。下跌趋势中会自动降低仓位。',
      'Buys in two parts when the RSI is below 25 and volume dries up, and takes profit at 50. Trades smaller in a falling market.',
    ],
  },
  {
    name: ['均价回归', 'Fair-Price Return'],
    type: 'mean',
    timeframe: '15m',
    category: 'reversion_average',
    coins: ['ETH', 'BCH', 'FET'],
    about: [
      '以当日成交量加权均价为锚，偏离过大时反向开仓，收盘前全部离场，不留过夜仓位。',
      "Anchored on the day's volume-weighted price: trades back towards it when the gap is wide, and never holds overnight.",
    ],
  },
  {
    name: ['假突破回收', 'False-Break Fade'],
    type: 'reverse',
    timeframe: '15m',
    category: 'reversal_trap',
    coins: ['BTC', 'UNI', 'PEPE'],
    exits: 'stop_loss',
    about: [
      '价格刺破前高或前低后迅速收回，说明突破失败。策略在收回的那根 K 线反向入场，止损很近。',
      'A break that is taken back at once has failed. Enters the other way on that candle, with a stop close by.',
    ],
  },
  {
    name: ['强弱轮动', 'Strength Rotation'],
    type: 'momentum',
    timeframe: '4h',
    category: 'momentum_strength',
    coins: ['ETH', 'NEAR', 'RUNE'],
    about: [
      '每天比较主流币的相对强弱，只在最强的时候持有本币种，转弱就回到 USDT。',
      'Compares the large coins every day, holds this one only while it leads them, and goes back to USDT when it no longer does.',
    ],
  },
  {
    name: ['阶梯马丁', 'Ladder Martingale'],
    type: 'mean',
    timeframe: '1h',
    category: 'martingale_ladder',
    coins: [null, 'BTC', 'SOL'],
    ladder: 'martingale',
    about: [
      '价格逆向移动时按 2%、5%、9% 分档加仓摊低成本，整体达到目标后一次止盈。单边行情中亏损会迅速放大，请预留足够资金。',
      'Adds at 2%, 5% and 9% against the position to bring its cost down, and closes everything at one target. Losses grow fast in a one-way market: keep funds in reserve.',
    ],
  },
  {
    name: ['信号马丁', 'Signal Martingale'],
    type: 'mean',
    timeframe: '30m',
    category: 'martingale_signal',
    coins: [null, 'ETH', 'DOGE'],
    ladder: 'martingale',
    about: [
      '先等指标给出方向再开首仓，逆势时有限次加仓，并以周期权益的 5% 作为硬止损。',
      'Waits for a signal before the first order, adds a limited number of times, and stops for good at 5% of the equity of its cycle.',
    ],
  },
  {
    name: ['双向区间网格', 'Two-Way Range Grid'],
    type: 'grid',
    timeframe: '15m',
    category: 'grid_range',
    coins: ['BTC', 'ETH', 'SOL'],
    ladder: 'range_grid',
    about: [
      '自动识别震荡区间，在上沿做空、下沿做多，多空共用一份保证金。价格走出区间后只减仓、不加仓。',
      'Finds the trading range by itself, sells at its top and buys at its bottom on one shared margin. Outside the range it only reduces.',
    ],
  },
  {
    name: ['五分钟快手', 'Five-Minute Quick Hand'],
    type: 'momentum',
    timeframe: '5m',
    category: 'scalping_minutes',
    coins: ['BTC', 'SOL', 'WIF'],
    about: [
      '盘口主动买盘突然放大时跟进，持仓通常不到一小时。交易次数多，对手续费比较敏感。',
      'Follows sudden bursts of taker orders and usually holds for less than an hour. Many trades, so fees matter.',
    ],
  },
  {
    name: ['开盘时段', 'Session Opener'],
    type: 'breakout',
    timeframe: '15m',
    category: 'scalping_session',
    coins: ['BTC', 'ETH', 'ARB'],
    about: [
      '只在亚洲、欧洲与美国时段开始后的一小时内交易，突破时段区间即入场，当日了结。',
      'Trades only in the first hour of the Asian, European and American sessions, on a break of their opening range, and is flat by the end of the day.',
    ],
  },
  {
    name: ['资金费率潮汐', 'Funding Tide'],
    type: 'reverse',
    timeframe: '4h',
    category: 'flow_funding',
    coins: ['BTC', 'AVAX', 'ENA'],
    exits: 'none',
    about: [
      '资金费率走到极端时，拥挤的一方往往先离场。策略站在另一侧，同时赚取费率。',
      'When funding is extreme, the crowded side tends to leave first. Takes the other side and collects the funding meanwhile.',
    ],
  },
  {
    name: ['恐惧与贪婪', 'Fear and Greed'],
    type: 'reverse',
    timeframe: '4h',
    category: 'flow_sentiment',
    coins: ['BTC', 'ETH', 'INJ'],
    about: [
      '市场情绪指数进入极度恐惧时分批买入，极度贪婪时分批减仓。适合愿意等待的用户。',
      'Buys in parts when the mood index shows extreme fear and sells in parts at extreme greed. For people who can wait.',
    ],
  },
]

/**
 * The settings that turn a method into something of a given risk. They are held once per edition
 * and not per method, so a change to one row reaches every method that comes in that edition. What
 * differs from method to method, the coin, stays in the method's coins.
 */
export interface Edition {
  name: Text
  /**
   * Uses the same three words as the level of the survey's profiles, so the two can be compared
   * directly. The matching codes in LABELS carry a prefix: 'low' here is 'risk_low' there.
   */
  risk: 'low' | 'medium' | 'high'
  /**
   * Multiplies the margin into the size of the position: 5 × 100 = 500 USDT in the steady edition,
   * 10 × 100 = 1000 in the balanced one and 20 × 60 = 1200 in the bold one. It also sets how far
   * price can go the wrong way before the loss equals the margin, fees aside: 100 / 5 = 20% for
   * steady, but only 100 / 20 = 5% for bold.
   */
  leverage: number
  /** USDT per trade, with a capital of 1000. */
  margin: number
  /**
   * A fraction between 0 and 1 in the rows below, not a percentage. It goes down a little as the
   * leverage goes up: 0.67, 0.65, 0.64.
   */
  skill: number
  /**
   * A figure for the edition as a whole; a method has no count of its own in METHODS. It falls
   * from the steady edition to the bold one.
   */
  users: number
}

/**
 * The order is part of the data. A row's place is the index into each method's coins and the value
 * of edition in SHARED, so swapping two rows would silently give methods other coins and shared
 * strategies another leverage. A fourth edition also needs a fourth place in the coins tuple. The
 * bold row has a smaller margin than the others, which keeps its position at 1200 USDT where 100
 * would make it 2000. A move of 1% against the position therefore costs 5, 10 and 12 USDT in the
 * three editions, or 0.5%, 1% and 1.2% of the capital of 1000.
 */
export const EDITIONS: Edition[] = [
  { name: ['稳健版', 'Steady'], risk: 'low', leverage: 5, margin: 100, skill: 0.67, users: 1200 },
  { name: ['平衡版', 'Balanced'], risk: 'medium', leverage: 10, margin: 100, skill: 0.65, users: 760 },
  { name: ['进取版', 'Bold'], risk: 'high', leverage: 20, margin: 60, skill: 0.64, users: 340 },
]

/** Strategies that other users share: owner, method, edition, coin and how to get access. */
export const SHARED: {
  /**
   * Plain text to show, not a reference: no table here lists the owners. A name that reads the
   * same in both languages is still written twice, because the value has to be a pair.
   */
  owner: Text
  /**
   * The title that the owner gave the strategy, apart from the name of the method behind it:
   * 'Night Fawn' is a Range Reversion. To show which method it follows, go through the method
   * field.
   */
  name: Text
  /**
   * The place in METHODS, counted from 0: 2 is Range Reversion and 20 is Session Opener. Add new
   * methods at the end of that list; one put in the middle moves all later places by one, and the
   * strategies here would then follow another method without any error.
   */
  method: number
  /**
   * The place in EDITIONS, counted from 0, so 0 is steady, 1 balanced and 2 bold. Pick an edition
   * that the method really has: for the two martingale methods, at places 16 and 17, place 0 of
   * coins is null. No entry below uses either of them.
   */
  edition: number
  /**
   * The owner's own choice, which takes the place of the coin that the method has for this
   * edition. 'Three Strokes' uses method 0 in edition 2, where coins gives SUI, yet it trades
   * DOGE. Others, such as 'Night Fawn' with BTC, happen to agree with the method. It can't be left
   * out and looked up instead.
   */
  coin: string
  /**
   * Either 'public_free' or 'public_invite' in the entries below. The type is an open string, so
   * the compiler doesn't hold a new entry to these two.
   */
  access: string
  /** Settings that its author doesn't let anybody change. */
  locked?: string[]
  /** What closes its positions, if that isn't its exits and its signals. */
  closes?: 'exits' | 'nothing'
}[] = [
  {
    owner: ['海风', 'Seabreeze'],
    name: ['夜盘小鹿', 'Night Fawn'],
    method: 2,
    edition: 0,
    coin: 'BTC',
    access: 'public_free',
  },
  {
    owner: ['阿泽', 'Azel'],
    name: ['阿泽的以太节奏', "Azel's Ether Rhythm"],
    method: 1,
    edition: 1,
    coin: 'ETH',
    access: 'public_free',
  },
  {
    owner: ['量化老王', 'Old Wang'],
    name: ['老王三板斧', 'Three Strokes'],
    method: 0,
    edition: 2,
    coin: 'DOGE',
    access: 'public_invite',
  },
  {
    owner: ['Mika', 'Mika'],
    name: ['慢慢来', 'Slow and Steady'],
    method: 8,
    edition: 0,
    coin: 'BNB',
    access: 'public_free',
    locked: ['symbol', 'timeframe', 'trade_mode', 'leverage'],
  },
  {
    owner: ['北极星', 'Polaris'],
    name: ['北极星内测', 'Polaris Beta'],
    method: 3,
    edition: 1,
    coin: 'SOL',
    access: 'public_invite',
  },
  {
    owner: ['小满', 'Grain Bud'],
    name: ['短线清风', 'Light Wind'],
    method: 6,
    edition: 1,
    coin: 'XRP',
    access: 'public_free',
    closes: 'exits',
  },
  {
    owner: ['慢牛阿姨', 'Auntie Bull'],
    name: ['买菜钱计划', 'Grocery Money'],
    method: 2,
    edition: 0,
    coin: 'ETH',
    access: 'public_free',
  },
  {
    owner: ['Theo', 'Theo'],
    name: ['柏林早班', 'Berlin Early Shift'],
    method: 20,
    edition: 1,
    coin: 'BTC',
    access: 'public_invite',
  },
  {
    owner: ['链上渔夫', 'Chain Fisher'],
    name: ['低吸不追', 'Buy the Quiet'],
    method: 12,
    edition: 0,
    coin: 'LTC',
    access: 'public_free',
  },
  {
    owner: ['夜猫', 'Night Owl'],
    name: ['深夜短打', 'After-Midnight Scalps'],
    method: 19,
    edition: 2,
    coin: 'WIF',
    access: 'public_free',
    closes: 'nothing',
  },
  {
    owner: ['南山', 'Southhill'],
    name: ['南山四季', 'Four Seasons'],
    method: 10,
    edition: 0,
    coin: 'BTC',
    access: 'public_invite',
  },
  {
    owner: ['Ines', 'Ines'],
    name: ['耐心网格', 'Patient Grid'],
    method: 5,
    edition: 1,
    coin: 'ARB',
    access: 'public_free',
  },
]

/** Why the AI picks a strategy. */
export const AI_REASONS = {
  steady: [
    '近 30 日回撤较小，适合看重本金安全的用户。',
    'Small drawdowns in the last 30 days: for users who put safety first.',
  ],
  breakout: [
    '当前波动率回升，突破类信号的胜率正在提高。',
    'Volatility is picking up, and breakouts are winning more often.',
  ],
  balanced: [
    '收益与风险较为均衡，适合有一定经验的用户。',
    'Gains and risks in balance, for users with some experience.',
  ],
} satisfies Record<string, Text>

/**
 * Not exported, so other modules can reach this shape only through the type of LABELS. Apart from
 * the texts the fields are open strings: neither the group nor the colour is checked against a
 * list.
 */
interface LabelRow {
  /**
   * A key of LABEL_GROUPS, which has the heading for it, except for 'risk', which has no heading
   * there.
   */
  group: string
  /**
   * Unique over the whole list and not just within its group, so a code alone is enough to find a
   * label. Codes of LABELS and CATEGORIES are separate sets even where they look alike: 'trend' is
   * in both, but mean reversion is 'mean' here and 'reversion' there.
   */
  code: string
  name: Text
  about: Text
  /**
   * One colour for a whole group where its labels are just different kinds, as with the strategy
   * types. In 'risk' and 'difficulty' the colour tells the labels apart instead: low risk and
   * beginner share one, and so do medium risk and advanced.
   */
  color: string
}

/**
 * Collect the labels of a group by their group field and not by taking a run of neighbours:
 * 'martingale' belongs to 'strategy_type' but stands at the very end, after the 'difficulty'
 * labels. It is also the one strategy type here that isn't a type of Method; it goes with the
 * ladder value 'martingale'. The other six match the method types one to one, and the three risk
 * codes are the risk of an edition with 'risk_' in front.
 */
export const LABELS: LabelRow[] = [
  {
    group: 'risk',
    code: 'risk_low',
    name: ['低风险', 'Low risk'],
    about: [
      '历史最大回撤较小，杠杆较低。仍可能亏损。',
      'Small past drawdowns and little leverage. Losses remain possible.',
    ],
    color: '#2fb380',
  },
  {
    group: 'risk',
    code: 'risk_medium',
    name: ['中风险', 'Medium risk'],
    about: [
      '收益与回撤较为均衡，适合有一定经验的用户。',
      'Gains and drawdowns in balance, for users with some experience.',
    ],
    color: '#e0a53a',
  },
  {
    group: 'risk',
    code: 'risk_high',
    name: ['高风险', 'High risk'],
    about: ['杠杆较高，短时间内可能出现较大亏损。', 'High leverage: losses can be large and fast.'],
    color: '#e2574c',
  },
  {
    group: 'strategy_type',
    code: 'trend',
    name: ['趋势跟踪', 'Trend following'],
    about: ['顺着已经形成的方向交易。', 'Trades along a direction that has formed.'],
    color: '#4f7cff',
  },
  {
    group: 'strategy_type',
    code: 'momentum',
    name: ['动量', 'Momentum'],
    about: ['跟随正在加速的行情。', 'Follows moves that gather speed.'],
    color: '#4f7cff',
  },
  {
    group: 'strategy_type',
    code: 'mean',
    name: ['均值回归', 'Mean reversion'],
    about: ['价格偏离均值后押注其回归。', 'Bets on the way back to the average.'],
    color: '#4f7cff',
  },
  {
    group: 'strategy_type',
    code: 'reverse',
    name: ['反转', 'Reversal'],
    about: ['在走势衰竭处反向交易。', 'Trades against a move that runs out.'],
    color: '#4f7cff',
  },
  {
    group: 'strategy_type',
    code: 'breakout',
    name: ['突破', 'Breakout'],
    about: ['价格离开区间时入场。', 'Enters when price leaves its range.'],
    color: '#4f7cff',
  },
  {
    group: 'strategy_type',
    code: 'grid',
    name: ['网格', 'Grid'],
    about: ['在区间内分层低买高卖。', 'Buys low and sells high in layers.'],
    color: '#4f7cff',
  },
  {
    group: 'market_condition',
    code: 'trending',
    name: ['单边行情', 'Trending market'],
    about: ['在方向明确的市场里表现更好。', 'Does better in markets with a direction.'],
    color: '#8b6cf0',
  },
  {
    group: 'market_condition',
    code: 'ranging',
    name: ['震荡行情', 'Ranging market'],
    about: ['在来回波动的市场里表现更好。', 'Does better in markets that go back and forth.'],
    color: '#8b6cf0',
  },
  {
    group: 'holding_period',
    code: 'intraday',
    name: ['日内', 'Intraday'],
    about: ['通常当天平仓。', 'Usually closes within the day.'],
    color: '#1fa7c4',
  },
  {
    group: 'holding_period',
    code: 'swing',
    name: ['波段', 'Swing'],
    about: ['持仓可能跨越数日。', 'May hold for some days.'],
    color: '#1fa7c4',
  },
  {
    group: 'difficulty',
    code: 'beginner',
    name: ['适合新手', 'For beginners'],
    about: ['默认参数即可运行，不需要额外设置。', 'Runs with its defaults; nothing to set up.'],
    color: '#2fb380',
  },
  {
    group: 'difficulty',
    code: 'advanced',
    name: ['需要经验', 'Takes experience'],
    about: ['建议先理解参数并回测后再启动。', 'Learn the settings and run a backtest first.'],
    color: '#e0a53a',
  },
  {
    group: 'strategy_type',
    code: 'martingale',
    name: ['马丁加仓', 'Martingale'],
    about: [
      '亏损时加仓摊低成本，单边行情中亏损会迅速放大。',
      'Adds to a losing position; losses grow fast in a one-way market.',
    ],
    color: '#4f7cff',
  },
]

/**
 * Headings for the groups of LABELS, keyed by their group value. There is none for 'risk', so a
 * lookup with the group of a risk label gives undefined, although the declared type promises a
 * text for any string. Code that goes through these keys therefore passes over the risk labels,
 * while code that starts from LABELS has to handle the gap.
 */
export const LABEL_GROUPS: Record<string, Text> = {
  strategy_type: ['策略类型', 'Strategy type'],
  market_condition: ['适用行情', 'Market condition'],
  holding_period: ['持仓周期', 'Holding period'],
  difficulty: ['上手难度', 'Difficulty'],
}

/** The categories of the square: the primary ones, each with its subcategories. */
export const CATEGORIES: { code: string; parent?: string; name: Text; about: Text }[] = [
  {
    code: 'trend',
    name: ['趋势', 'Trend'],
    about: ['跟随已经形成的方向', 'Follow a direction that has formed'],
  },
  {
    code: 'trend_average',
    parent: 'trend',
    name: ['均线跟随', 'Moving averages'],
    about: ['均线交叉与排列', 'Crossings and order of averages'],
  },
  {
    code: 'trend_swing',
    parent: 'trend',
    name: ['波段', 'Swings'],
    about: ['数日的上下波段', 'Ups and downs of some days'],
  },
  {
    code: 'trend_channel',
    parent: 'trend',
    name: ['通道', 'Channels'],
    about: ['沿通道或跟踪线持仓', 'Hold along a channel or trailing line'],
  },
  {
    code: 'breakout',
    name: ['突破', 'Breakout'],
    about: ['价格离开区间时入场', 'Enter when price leaves its range'],
  },
  {
    code: 'breakout_range',
    parent: 'breakout',
    name: ['区间突破', 'Range breaks'],
    about: ['突破近期高低点', 'Beyond recent highs and lows'],
  },
  {
    code: 'breakout_squeeze',
    parent: 'breakout',
    name: ['蓄势突破', 'Squeezes'],
    about: ['波动收窄后的方向选择', 'The move after a narrow market'],
  },
  {
    code: 'momentum',
    name: ['动量', 'Momentum'],
    about: ['跟随正在加速的行情', 'Follow moves that gather speed'],
  },
  {
    code: 'momentum_pullback',
    parent: 'momentum',
    name: ['回踩跟进', 'Pullbacks'],
    about: ['回踩后顺势加入', 'Join after a step back'],
  },
  {
    code: 'momentum_volume',
    parent: 'momentum',
    name: ['量价', 'Volume'],
    about: ['成交量确认的行情', 'Moves that volume confirms'],
  },
  {
    code: 'momentum_strength',
    parent: 'momentum',
    name: ['相对强弱', 'Relative strength'],
    about: ['只做最强的币种', 'Only the coins that lead'],
  },
  {
    code: 'reversion',
    name: ['均值回归', 'Mean reversion'],
    about: ['押注价格回到均值', 'Bet on the way back to the average'],
  },
  {
    code: 'reversion_band',
    parent: 'reversion',
    name: ['震荡区间', 'Bands'],
    about: ['触及区间边缘后回归', 'Back from the edge of a band'],
  },
  {
    code: 'reversion_oversold',
    parent: 'reversion',
    name: ['超买超卖', 'Overbought and oversold'],
    about: ['指标极端后的反弹', 'The bounce after an extreme reading'],
  },
  {
    code: 'reversion_average',
    parent: 'reversion',
    name: ['成交均价', 'Fair price'],
    about: ['回到成交量加权均价', 'Back to the volume-weighted price'],
  },
  {
    code: 'reversal',
    name: ['反转', 'Reversal'],
    about: ['在走势衰竭处反向', 'Trade against a move that runs out'],
  },
  {
    code: 'reversal_divergence',
    parent: 'reversal',
    name: ['背离', 'Divergence'],
    about: ['价格与动能不再一致', 'Price and momentum disagree'],
  },
  {
    code: 'reversal_pattern',
    parent: 'reversal',
    name: ['K线形态', 'Candle patterns'],
    about: ['晨星、吞没等形态', 'Morning stars and the like'],
  },
  {
    code: 'reversal_trap',
    parent: 'reversal',
    name: ['假突破', 'False breaks'],
    about: ['突破失败后的反向', 'The way back from a failed break'],
  },
  { code: 'grid', name: ['网格', 'Grid'], about: ['区间内分层低买高卖', 'Buy low and sell high in layers'] },
  {
    code: 'grid_adaptive',
    parent: 'grid',
    name: ['自适应网格', 'Adaptive grids'],
    about: ['自动调整间距', 'Layers that adjust themselves'],
  },
  {
    code: 'grid_range',
    parent: 'grid',
    name: ['双向区间', 'Two-way ranges'],
    about: ['多空共用保证金', 'Long and short on one margin'],
  },
  {
    code: 'martingale',
    name: ['马丁', 'Martingale'],
    about: ['逆势加仓，风险较高', 'Adds to losing positions: high risk'],
  },
  {
    code: 'martingale_ladder',
    parent: 'martingale',
    name: ['阶梯加仓', 'Ladders'],
    about: ['固定档位加仓', 'Adds at fixed steps'],
  },
  {
    code: 'martingale_signal',
    parent: 'martingale',
    name: ['信号首仓', 'By signal'],
    about: ['由信号决定首仓', 'A signal opens the cycle'],
  },
  {
    code: 'scalping',
    name: ['短线', 'Scalping'],
    about: ['数分钟到数小时的交易', 'Trades of minutes to hours'],
  },
  {
    code: 'scalping_minutes',
    parent: 'scalping',
    name: ['分钟级', 'Minutes'],
    about: ['持仓不到一小时', 'Holds for less than an hour'],
  },
  {
    code: 'scalping_session',
    parent: 'scalping',
    name: ['时段', 'Sessions'],
    about: ['只在固定时段交易', 'Trades at set hours'],
  },
  {
    code: 'flow',
    name: ['资金与情绪', 'Funding and mood'],
    about: ['看资金费率与市场情绪', 'Reads funding rates and the mood'],
  },
  {
    code: 'flow_funding',
    parent: 'flow',
    name: ['资金费率', 'Funding rate'],
    about: ['费率极端时反向', 'Against an extreme funding rate'],
  },
  {
    code: 'flow_sentiment',
    parent: 'flow',
    name: ['情绪指数', 'Mood index'],
    about: ['恐惧时买、贪婪时卖', 'Buys fear and sells greed'],
  },
]
