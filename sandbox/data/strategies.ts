import type { Text } from '../call.ts'

export interface Method {
  name: Text
  type: 'momentum' | 'mean' | 'reverse' | 'trend' | 'breakout' | 'grid'
  timeframe: string
  category: string
  coins: [steady: string, balanced: string, bold: string]
  about: Text
}

/** Ways to trade; each comes in three editions. */
export const METHODS: Method[] = [
  {
    name: ['趋势突破', 'Trend Breakout'],
    type: 'breakout',
    timeframe: '15m',
    category: 'breakout',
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
    category: 'momentum',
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
    category: 'reversion',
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
    category: 'trend',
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
    category: 'reversal',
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
    category: 'grid',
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
    category: 'momentum',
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
    category: 'breakout',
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
    category: 'trend',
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
    category: 'reversal',
    coins: ['ETH', 'AVAX', 'WIF'],
    about: [
      '识别晨星与黄昏星等反转形态，并要求下一根 K 线确认。持仓时间短，适合盘中波动较大的币种。',
      'Spots morning- and evening-star patterns and asks the next candle to confirm them. Short holds, for coins that swing during the day.',
    ],
  },
]

export interface Edition {
  name: Text
  risk: 'low' | 'medium' | 'high'
  leverage: number
  /** USDT a trade, of a capital of 1000. */
  margin: number
  skill: number
  users: number
}

export const EDITIONS: Edition[] = [
  { name: ['稳健版', 'Steady'], risk: 'low', leverage: 5, margin: 100, skill: 0.67, users: 1200 },
  { name: ['平衡版', 'Balanced'], risk: 'medium', leverage: 10, margin: 100, skill: 0.65, users: 760 },
  { name: ['进取版', 'Bold'], risk: 'high', leverage: 20, margin: 60, skill: 0.64, users: 340 },
]

/** Strategies that other users have shared: owner, method, edition, coin and how one gets at them. */
export const SHARED: {
  owner: Text
  name: Text
  method: number
  edition: number
  coin: string
  access: string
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
  },
]

export const AI_REASONS: Text[] = [
  [
    '近 30 日回撤最小，与你的稳健偏好一致。',
    'Smallest drawdown of the last 30 days, in line with your steady profile.',
  ],
  [
    '当前波动率回升，突破类信号的胜率正在提高。',
    'Volatility is picking up, and breakouts are winning more often.',
  ],
  [
    '与你正在运行的策略相关性低，可以分散风险。',
    'Moves little with what you already run, so it spreads your risk.',
  ],
]

interface LabelRow {
  group: string
  code: string
  name: Text
  about: Text
  color: string
}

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
]

export const LABEL_GROUPS: Record<string, Text> = {
  strategy_type: ['策略类型', 'Strategy type'],
  market_condition: ['适用行情', 'Market condition'],
  holding_period: ['持仓周期', 'Holding period'],
  difficulty: ['上手难度', 'Difficulty'],
}

/** The categories of the square: two primary ones with what belongs to them. */
export const CATEGORIES: { code: string; parent?: string; name: Text; about: Text }[] = [
  {
    code: 'directional',
    name: ['方向类', 'Directional'],
    about: ['跟随或预判价格方向', 'Follow or foresee where price goes'],
  },
  {
    code: 'trend',
    parent: 'directional',
    name: ['趋势', 'Trend'],
    about: ['跟随已经形成的方向', 'Follow a direction that has formed'],
  },
  {
    code: 'breakout',
    parent: 'directional',
    name: ['突破', 'Breakout'],
    about: ['离开区间时入场', 'Enter when price leaves its range'],
  },
  {
    code: 'momentum',
    parent: 'directional',
    name: ['动量', 'Momentum'],
    about: ['跟随加速的行情', 'Follow moves that gather speed'],
  },
  {
    code: 'oscillating',
    name: ['震荡类', 'Oscillating'],
    about: ['从来回波动中获利', 'Earn from going back and forth'],
  },
  {
    code: 'reversion',
    parent: 'oscillating',
    name: ['均值回归', 'Mean reversion'],
    about: ['押注价格回到均值', 'Bet on the way back to the average'],
  },
  {
    code: 'reversal',
    parent: 'oscillating',
    name: ['反转', 'Reversal'],
    about: ['在走势衰竭处反向', 'Trade against a move that runs out'],
  },
  {
    code: 'grid',
    parent: 'oscillating',
    name: ['网格', 'Grid'],
    about: ['区间内分层交易', 'Trade in layers inside a range'],
  },
]
