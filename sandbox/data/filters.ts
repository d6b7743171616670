/*
 * Describes the conditions that can filter a strategy's entries, and gives sample groups and
 * templates built from them. FILTER_CATEGORIES is the schema: categories hold indicators, and
 * indicators hold parameters with a default and limits, mostly made by three small helpers. Groups
 * refer to an indicator by its code alone and may override some of its parameters. Nothing here
 * resolves those codes or merges the defaults, so a code must be spelt the same in both places.
 */
import type { Text } from '../call.ts'

/**
 * Describes one input of an indicator. The type decides which of the optional members are present:
 * numbers carry limits, a select carries options, and a time carries neither.
 */
export interface Parameter {
  key: string
  name: Text
  type: 'int' | 'float' | 'select' | 'time'
  /**
   * A number for 'int' and 'float', a string for 'select' and 'time'. Being unknown, it has to be
   * narrowed by the type before use.
   */
  default: unknown
  min?: number
  max?: number
  /**
   * Set by decimal() but not by whole(). With a step of 0.05, the value after 1.2 is 1.25.
   */
  step?: number
  /**
   * With '%', the number is already in percent: 0.3 means 0.3%, not 30%.
   */
  unit?: string
  /**
   * Only for a select, whose default has to be the value of one of them, as 'between' is for the
   * RSI.
   */
  options?: { label: Text; value: string }[]
}

/**
 * An indicator is one condition, and its place in FILTER_CATEGORIES decides its category.
 */
export interface Indicator {
  /**
   * Must be unique across all categories, because a group's item names the code without the
   * category.
   */
  code: string
  name: Text
  about: Text
  /**
   * Keys are unique only within one indicator: 'period' and 'max_pct' occur in several. The list
   * is empty where there is nothing to set, as for 'weekday_only'.
   */
  params: Parameter[]
}

/**
 * This array and the two below are shared by the parameters that use them, so a new wording shows
 * up in all of those.
 */
const PERIOD: Text = ['周期', 'Period']
const LOWEST: Text = ['最小值', 'At least']
const HIGHEST: Text = ['最大值', 'At most']

/**
 * The maximum comes before the minimum, which is 1 unless given. whole('period', PERIOD, 14, 100,
 * 2) starts at 14 and allows 2 to 100; whole('max_losses', HIGHEST, 3, 20) allows 1 to 20.
 */
const whole = (key: string, name: Text, value: number, max: number, min = 1): Parameter => ({
  key,
  name,
  type: 'int',
  default: value,
  min,
  max,
})

/**
 * The minimum is fixed at 0, so the arguments after the default are the maximum and the step.
 * decimal('min_pct', LOWEST, 0.3, 20, 0.1, '%') starts at 0.3 and allows 0 to 20 in steps of 0.1.
 * Without a unit the property is there but undefined, and JSON.stringify leaves it out.
 */
const decimal = (
  key: string,
  name: Text,
  value: number,
  max: number,
  step: number,
  unit?: string,
): Parameter => ({ key, name, type: 'float', default: value, min: 0, max, step, unit })

/**
 * The value is a 24-hour string such as '09:00', with the leading zero. No limits are set, and a
 * start may be later than the end: the sample from 22:00 to 02:00 runs over midnight.
 */
const time = (key: string, name: Text, value: string): Parameter => ({
  key,
  name,
  type: 'time',
  default: value,
})

/** The conditions that can be set for an entry, by category. */
export const FILTER_CATEGORIES: { code: string; indicators: Indicator[] }[] = [
  {
    code: 'trend',
    indicators: [
      {
        code: 'adx_strength',
        name: ['ADX 趋势强度', 'ADX trend strength'],
        about: ['只在趋势足够强时开仓', 'Entries only while the trend is strong enough'],
        params: [whole('period', PERIOD, 14, 100, 2), decimal('min_value', LOWEST, 20, 100, 1)],
      },
      {
        code: 'ema_side',
        name: ['EMA 方向', 'Side of the EMA'],
        about: ['开仓方向须与均线一致', 'Entries must go the way of the average'],
        params: [whole('period', PERIOD, 60, 400, 2)],
      },
    ],
  },
  {
    code: 'momentum',
    indicators: [
      {
        code: 'rsi_threshold',
        name: ['RSI 阈值', 'RSI threshold'],
        about: ['避免在超买或超卖区开仓', 'Keeps entries out of the overbought and oversold zones'],
        params: [
          whole('period', PERIOD, 14, 100, 2),
          {
            key: 'operator',
            name: ['条件', 'Condition'],
            type: 'select',
            default: 'between',
            options: [
              { label: ['介于两者之间', 'Between both'], value: 'between' },
              { label: ['低于最大值', 'Below the highest'], value: 'lt' },
              { label: ['高于最小值', 'Above the lowest'], value: 'gt' },
            ],
          },
          decimal('min_value', LOWEST, 30, 100, 1),
          decimal('max_value', HIGHEST, 70, 100, 1),
        ],
      },
    ],
  },
  {
    code: 'volatility',
    indicators: [
      {
        code: 'atr_range',
        name: ['ATR 波动区间', 'ATR range'],
        about: ['波动过小或过大时不开仓', 'No entries while the market sleeps or swings too much'],
        params: [decimal('min_pct', LOWEST, 0.3, 20, 0.1, '%'), decimal('max_pct', HIGHEST, 3, 20, 0.1, '%')],
      },
    ],
  },
  {
    code: 'volume',
    indicators: [
      {
        code: 'volume_ratio',
        name: ['量比', 'Volume ratio'],
        about: ['成交量须高于均量', 'Volume must be above its average'],
        params: [whole('period', PERIOD, 20, 200, 2), decimal('min_ratio', LOWEST, 1.2, 10, 0.05)],
      },
      {
        code: 'volume_spike',
        name: ['放量倍数', 'Volume spike'],
        about: ['信号须伴随放量', 'The signal must come with a burst of volume'],
        params: [decimal('min_multiplier', LOWEST, 2, 20, 0.5)],
      },
    ],
  },
  {
    code: 'price',
    indicators: [
      {
        code: 'bar_range_max',
        name: ['单根振幅上限', 'Largest candle'],
        about: ['大阳线或大阴线后不追单', 'Chases no trade after a very long candle'],
        params: [decimal('max_pct', HIGHEST, 2, 20, 0.1, '%')],
      },
    ],
  },
  {
    code: 'risk',
    indicators: [
      {
        code: 'daily_max',
        name: ['每日信号上限', 'Signals a day'],
        about: ['当日达到次数后不再开仓', 'No more entries once the day has had so many'],
        params: [whole('max_per_day', HIGHEST, 5, 100)],
      },
      {
        code: 'loss_streak',
        name: ['连亏上限', 'Losses in a row'],
        about: ['连续亏损后暂停开仓', 'Stops entries after so many losses in a row'],
        params: [whole('max_losses', HIGHEST, 3, 20)],
      },
    ],
  },
  {
    code: 'session',
    indicators: [
      {
        code: 'trade_session',
        name: ['交易时段', 'Trading hours'],
        about: ['只在时段内开仓，可跨午夜', 'Entries only within these hours, also over midnight'],
        params: [time('start_time', ['开始', 'From'], '09:00'), time('end_time', ['结束', 'To'], '23:00')],
      },
      {
        code: 'weekday_only',
        name: ['仅工作日', 'Working days only'],
        about: ['周末不开仓', 'No entries at the weekend'],
        params: [],
      },
    ],
  },
]

/**
 * A named set of conditions, used for the samples of a strategy and, with three more members, for
 * the templates.
 */
export interface SampleGroup {
  name: Text
  /**
   * How the items combine: with 'ALL' each condition has to hold, with 'ANY' one is enough.
   */
  logic: 'ALL' | 'ANY'
  /**
   * Given only where a group is switched off. Elsewhere it is undefined, so a plain test for truth
   * would treat those groups like the one set to false.
   */
  active?: boolean
  /**
   * The params may be missing, as for 'atr_range', or name only some keys. They are typed as a
   * bare object, so the compiler doesn't compare them with the indicator's schema. Negate turns
   * the condition round: the sample with 22:00 to 02:00 asks for a time outside those hours.
   */
  items: { code: string; params?: object; negate?: boolean }[]
}

/** The filters of the demo user's strategies, by the library strategy that they copy. */
export const SAMPLE_FILTERS: Record<string, SampleGroup[]> = {
  2001: [
    {
      name: ['日间稳定过滤', 'Calm daytime'],
      logic: 'ALL',
      items: [
        // An earlier version of the service has left a parameter that isn't in any schema.
        { code: 'volume_ratio', params: { period: 20, min_ratio: 1.2, smoothing: 'ema' } },
        { code: 'atr_range' },
        { code: 'trade_session', params: { start_time: '22:00', end_time: '02:00' }, negate: true },
      ],
    },
    {
      name: ['亏损保护', 'Loss protection'],
      logic: 'ANY',
      active: false,
      items: [{ code: 'loss_streak' }],
    },
  ],
}

/** Categories that an author has switched off for copies of the strategy. */
export const SAMPLE_RESTRICTIONS: Record<string, string[]> = { 2005: ['volume'] }

/**
 * The category here is a style of trading, not a code from FILTER_CATEGORIES, even though 'trend'
 * occurs in both. The items give no params, so a template relies on the defaults of its
 * indicators. The entries stand in falling order of uses, from 1284 down to 208.
 */
export const FILTER_TEMPLATES: (SampleGroup & { category: string; about: Text; uses: number })[] = [
  {
    category: 'general',
    name: ['稳健入场', 'Careful entries'],
    about: ['量能确认并避开剧烈波动', 'Volume confirms, and wild swings are left out'],
    logic: 'ALL',
    items: [{ code: 'volume_ratio' }, { code: 'atr_range' }],
    uses: 1284,
  },
  {
    category: 'trend',
    name: ['顺势而为', 'With the trend'],
    about: ['只在趋势明确时开仓', 'Only while there is a clear trend'],
    logic: 'ALL',
    items: [{ code: 'ema_side' }, { code: 'adx_strength' }],
    uses: 976,
  },
  {
    category: 'reversion',
    name: ['避免追高', 'No chasing'],
    about: ['大幅波动后等待回落', 'Waits for prices to come back after a big move'],
    logic: 'ALL',
    items: [{ code: 'rsi_threshold' }, { code: 'bar_range_max' }],
    uses: 655,
  },
  {
    category: 'breakout',
    name: ['放量突破', 'Breakouts on volume'],
    about: ['突破需要成交量配合', 'A breakout needs volume behind it'],
    logic: 'ANY',
    items: [{ code: 'volume_spike' }, { code: 'adx_strength' }],
    uses: 512,
  },
  {
    category: 'grid',
    name: ['夜间休息', 'Nights off'],
    about: ['网格只在活跃时段运行', 'The grid runs in busy hours only'],
    logic: 'ALL',
    items: [{ code: 'trade_session' }, { code: 'weekday_only' }],
    uses: 208,
  },
]
