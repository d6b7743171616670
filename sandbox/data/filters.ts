import type { Text } from '../call.ts'

interface Parameter {
  key: string
  name: Text
  type: string
  default: unknown
  min?: number
  max?: number
  step?: number
  unit?: string
  options?: { label: string; value: string }[]
}

export interface Indicator {
  code: string
  name: Text
  about: Text
  params: Parameter[]
}

const period = (value: number): Parameter => ({
  key: 'period',
  name: ['周期', 'Period'],
  type: 'int',
  default: value,
  min: 2,
  max: 200,
  step: 1,
})

const threshold = (value: number, max: number): Parameter => ({
  key: 'threshold',
  name: ['阈值', 'Threshold'],
  type: 'float',
  default: value,
  min: 0,
  max,
  step: 0.1,
})

/** The conditions that can stand before an entry, by category. */
export const FILTER_CATEGORIES: { code: string; indicators: Indicator[] }[] = [
  {
    code: 'trend',
    indicators: [
      {
        code: 'ema_above',
        name: ['价格在 EMA 上方', 'Price above EMA'],
        about: ['收盘价高于指数均线', 'The close is above the exponential average'],
        params: [period(60)],
      },
      {
        code: 'adx_strong',
        name: ['ADX 趋势强度', 'ADX trend strength'],
        about: ['ADX 高于阈值', 'ADX is above the threshold'],
        params: [period(14), threshold(20, 100)],
      },
    ],
  },
  {
    code: 'momentum',
    indicators: [
      {
        code: 'rsi_below',
        name: ['RSI 低于', 'RSI below'],
        about: ['避免在超买区开仓', 'Keeps entries out of the overbought zone'],
        params: [period(14), threshold(70, 100)],
      },
    ],
  },
  {
    code: 'volatility',
    indicators: [
      {
        code: 'atr_pct_below',
        name: ['ATR 百分比上限', 'ATR percent below'],
        about: ['波动过大时不开仓', 'No entries while the market swings too much'],
        params: [period(14), threshold(3, 20)],
      },
    ],
  },
  {
    code: 'volume',
    indicators: [
      {
        code: 'volume_ratio',
        name: ['量比', 'Volume ratio'],
        about: ['成交量高于均量', 'Volume is above its average'],
        params: [period(20), threshold(1.2, 10)],
      },
    ],
  },
  {
    code: 'risk',
    indicators: [
      {
        code: 'cooldown',
        name: ['亏损冷却', 'Cool-down after a loss'],
        about: ['亏损后等待若干分钟', 'Waits some minutes after a loss'],
        params: [
          {
            key: 'minutes',
            name: ['分钟', 'Minutes'],
            type: 'int',
            default: 30,
            min: 1,
            max: 1440,
            step: 1,
            unit: 'min',
          },
        ],
      },
    ],
  },
  {
    code: 'session',
    indicators: [
      {
        code: 'trading_hours',
        name: ['交易时段', 'Trading hours'],
        about: ['只在时段内开仓', 'Entries only within these hours'],
        params: [
          { key: 'start', name: ['开始', 'From'], type: 'time', default: '09:00' },
          { key: 'end', name: ['结束', 'To'], type: 'time', default: '23:00' },
          { key: 'weekdays_only', name: ['仅工作日', 'Working days only'], type: 'bool', default: false },
        ],
      },
    ],
  },
]

export const FILTER_TEMPLATES: {
  category: string
  name: Text
  about: Text
  logic: string
  items: string[]
  uses: number
}[] = [
  {
    category: 'general',
    name: ['稳健入场', 'Careful entries'],
    about: ['量能确认并避开剧烈波动', 'Volume confirms, and wild swings are left out'],
    logic: 'ALL',
    items: ['volume_ratio', 'atr_pct_below'],
    uses: 1284,
  },
  {
    category: 'trend',
    name: ['顺势而为', 'With the trend'],
    about: ['只在趋势明确时开仓', 'Only while there is a clear trend'],
    logic: 'ALL',
    items: ['ema_above', 'adx_strong'],
    uses: 976,
  },
  {
    category: 'reversion',
    name: ['避免追高', 'No chasing'],
    about: ['超买区不做多', 'No longs in the overbought zone'],
    logic: 'ALL',
    items: ['rsi_below'],
    uses: 655,
  },
  {
    category: 'breakout',
    name: ['放量突破', 'Breakouts on volume'],
    about: ['突破需要成交量配合', 'A breakout needs volume behind it'],
    logic: 'ANY',
    items: ['volume_ratio', 'adx_strong'],
    uses: 512,
  },
  {
    category: 'grid',
    name: ['夜间休息', 'Nights off'],
    about: ['网格只在活跃时段运行', 'The grid runs in busy hours only'],
    logic: 'ALL',
    items: ['trading_hours', 'cooldown'],
    uses: 208,
  },
]
