/*
 * Plays the AI that recommends, configures and analyses strategies, without any model behind it:
 * the answers are put together from the strategy library, market quotes, the user's surveys and
 * fixed texts. Recommendations go through `suited`, which picks and ranks by risk level, and then
 * `card`, which shapes the reply. The configuration starts from the default settings and adapts
 * coin and leverage. The analysis fills a set report with the figures of a library strategy or one
 * of the user's own.
 */
import { Refusal, type Call } from '../call.ts'
import { textOf } from '../fields.ts'
import { findCoin, quoteOf } from '../market/coins.ts'
import { post } from '../router.ts'
import { advisedStrategies, aiReasonFor, type LibraryStrategy } from '../strategies/library.ts'
import { listed, namedLibraryStrategy } from '../strategies/listed.ts'
import { libraryRow, ownRow } from '../strategies/rows.ts'
import { libraryFigures, qualityOf } from '../strategies/tested.ts'
import { ownStrategy } from '../strategies/own.ts'
import { DEFAULT_SETTINGS } from '../strategies/settings.ts'
import { profileOf, riskLevelOf, surveysOf } from '../surveys.ts'

/**
 * The same script goes out with every generated card and every configuration, whatever the coin.
 * It goes long when the 20-bar average crosses above the 60-bar one, unless RSI is 70 or more, and
 * short on the opposite cross, unless RSI is 30 or less.
 */
const PINE = `//@version=5
strategy("Torvane AI", overlay=true)
fast = ta.ema(close, 20)
slow = ta.ema(close, 60)
if ta.crossover(fast, slow) and ta.rsi(close, 14) < 70
    strategy.entry("long", strategy.long)
if ta.crossunder(fast, slow) and ta.rsi(close, 14) > 30
    strategy.entry("short", strategy.short)
`

/**
 * Expects a number that is already in percent: 12.5 becomes "12.50%", not "1250.00%".
 */
const percent = (value: number) => `${value.toFixed(2)}%`

/**
 * `i` is the place within its own list and sets the score: 94, 88, 82 and so on. A generated card
 * is a library strategy under an "AI" name, with no id and with the script attached.
 */
function card(call: Call, strategy: LibraryStrategy, i: number, generated: boolean) {
  // `id` is taken out so that the spread below doesn't carry it: a generated card must not reveal
  // which library strategy it comes from by its number.
  const { id, name, description, tags, symbol, ...row } = libraryRow(call, strategy)
  const { monthly_return, win_rate, profit_factor, max_drawdown } = libraryFigures(strategy)
  return {
    ...row,
    strategy_id: generated ? null : Number(id),
    name: generated ? call.say([`AI ${strategy.name[0]}`, `AI ${strategy.name[1]}`]) : name,
    description,
    tags,
    symbol,
    match_score: 94 - i * 6,
    reason: call.say(aiReasonFor(strategy)),
    source: generated ? 'ai_generated' : 'system',
    estimated_monthly_return: percent(monthly_return),
    estimated_annual_return: percent(row.metrics.annualized_return),
    estimated_win_rate: percent(win_rate),
    estimated_profit_loss_ratio: String(profit_factor),
    estimated_max_drawdown: percent(max_drawdown),
    ...(generated && { pine_source: PINE, pine_version: 'v5' }),
  }
}

/** Strategies with the user's own risk level, the best return for its drawdown first. */
function suited(call: Call): LibraryStrategy[] {
  // Users without a risk level are treated as cautious and see low-risk strategies.
  const level = riskLevelOf(call.world, call.user.id) ?? 'low'
  return listed(call, advisedStrategies)
    .filter((it) => it.edition.risk === level)
    .sort((a, b) => qualityOf(b) - qualityOf(a))
}

function chatRecommend(call: Call) {
  // A missing count means 2, anything that isn't a number means 0, and the result stays between 0
  // and 5: 9 becomes 5 and -1 becomes 0.
  const count = (name: string) => Math.min(Math.max(Number(call.body[name] ?? 2) || 0, 0), 5)
  const found = suited(call)
  const system = found.slice(0, count('system_count'))
  // Starts where the system cards stop, so no strategy is shown in both roles. With three found
  // and two wanted of each kind, there are two system cards and one generated.
  const generated = found.slice(system.length, system.length + count('ai_count'))
  const cards = [
    ...system.map((strategy, i) => card(call, strategy, i, false)),
    ...generated.map((strategy, i) => card(call, strategy, i, true)),
  ]
  // The system cards come first, so a small limit cuts the generated ones. A limit that is
  // missing, 0 or not a number means 4.
  return { strategies: cards.slice(0, Number(call.body.limit) || 4) }
}

/** BNB moves too little for this AI: it proposes ether in its place, and only long. */
const BETTER: Record<string, { symbol: string; timeframe: string; position_mode: string }> = {
  BNB: { symbol: 'ETH', timeframe: '4h', position_mode: 'long' },
}

/**
 * A replacement from `BETTER` also overrules the timeframe and direction in the request. For other
 * coins the request decides, with '1H' and 'both' where it says nothing.
 */
function recommendConfig(call: Call) {
  const wanted = findCoin(textOf(call.body, 'symbol') || 'BTC')
  // An unknown symbol has no entry under '' and so no replacement; `coin` then stays undefined and
  // the request is refused below.
  const better = BETTER[wanted?.symbol ?? '']
  const coin = better ? findCoin(better.symbol) : wanted
  if (!coin) throw new Refusal(['不支持的交易对', 'Unknown trading pair'])
  // The snapshot's volatility is the day's range relative to its low: a high of 105 over a low of
  // 100 gives 5.
  const quote = quoteOf(coin)
  const latest = surveysOf(call.world, call.user.id).at(-1)
  const profile = latest ? profileOf(latest) : null
  // A missing profile counts as careful too. Just the level 'high' leads to 10x; the rest get 5x,
  // and the reasoning text has to name the same figure as the configuration.
  const careful = profile?.level !== 'high'
  const name = call.say([`AI ${coin.symbol} 顺势策略`, `AI ${coin.symbol} trend strategy`])
  return {
    config: {
      ...DEFAULT_SETTINGS,
      name,
      description: call.say([
        '均线确认方向，RSI 过滤追高，适合中等波动的行情。',
        'Averages give the direction and RSI keeps it from chasing. For markets that move at a medium pace.',
      ]),
      tags: call.say(['趋势跟踪', 'Trend following']),
      symbol: `${coin.symbol}/USDT`,
      timeframe: better?.timeframe ?? (textOf(call.body, 'timeframe') || '1H'),
      position_mode: better?.position_mode ?? (textOf(call.body, 'direction') || 'both'),
      leverage: careful ? 5 : 10,
      take_profit_pct: 4,
      stop_loss_pct: 2,
      pine_source: PINE,
      pine_version: 'v5',
    },
    market_snapshot: {
      last_price: quote.last_price,
      change_pct_24h: quote.change_pct_24h,
      volatility_pct_recent: Number(((quote.high_24h / quote.low_24h - 1) * 100).toFixed(2)),
    },
    user_profile: {
      risk_level: profile?.level ?? '',
      risk_personality: profile ? call.say(profile.name) : '',
    },
    reasoning: call.say([
      `${better ? `${wanted!.symbol} 近期波动太小，改用 ${coin.symbol}。` : ''}${coin.symbol} 近期波动适中，趋势信号的质量较好；结合你的风险偏好，杠杆控制在 ${careful ? 5 : 10} 倍。`,
      `${better ? `${wanted!.symbol} has hardly moved lately, so this is for ${coin.symbol}. ` : ''}${coin.symbol} has moved at a medium pace lately, which suits trend signals. Your profile keeps the leverage at ${careful ? 5 : 10}x.`,
    ]),
    risk_warning: call.say([
      '合约交易可能损失全部本金。',
      'Futures trading can cost you everything you put in.',
    ]),
  }
}

function analyze(call: Call) {
  const id = textOf(call.body, 'strategy_id')
  // The library is asked first. An id that it doesn't know is looked up among the user's own
  // strategies, and both paths give a row with `metrics`.
  const library = namedLibraryStrategy(call, id)
  const row = library ? libraryRow(call, library) : ownRow(call, ownStrategy(call, id))
  // Figures may be missing from a row; the zeros keep "undefined" out of the sentences below.
  const { win_rate = 0, max_drawdown = 0, return_30d = 0, total_trades = 0 } = row.metrics
  return {
    report: {
      summary: call.say([
        `${row.name} 近 30 日收益 ${return_30d}%，至今共 ${total_trades} 笔交易。`,
        `${row.name} returned ${return_30d}% in the last 30 days. It has made ${total_trades} trades so far.`,
      ]),
      risk_level: row.risk_level_override ?? 'medium',
      expected_scenarios: call.say([
        '适合成交活跃、方向逐步明确的行情。',
        'Busy markets in which a direction takes shape.',
      ]),
      pros: [
        call.say([`胜率 ${win_rate}%，信号规则清晰`, `Wins ${win_rate}% of its trades by clear rules`]),
        call.say(['手续费占比低', 'Spends little on fees']),
      ],
      cons: [call.say([`最大回撤 ${max_drawdown}%`, `A drawdown of up to ${max_drawdown}%`])],
      suggestions: [
        call.say(['首周使用一半仓位运行', 'Run it at half size for the first week']),
        call.say(['避开重大数据公布前后', 'Leave out the hours around major data']),
      ],
      disclaimer: call.say(['AI 生成内容，仅供参考。', 'Written by an AI, for reference only.']),
    },
    raw_text: '',
  }
}

const V = '/api/v1/ai'

/**
 * `recommend` returns system cards alone, three unless the body gives another limit, while
 * `chat-recommend` mixes in generated ones.
 */
export const aiStrategyCalls = [
  post(`${V}/analyze`, 'required', analyze),
  post(`${V}/recommend`, 'required', (call) => ({
    strategies: suited(call)
      .slice(0, Number(call.body.limit) || 3)
      .map((strategy, i) => card(call, strategy, i, false)),
  })),
  post(`${V}/recommend-config`, 'required', recommendConfig),
  post(`${V}/chat-recommend`, 'required', chatRecommend),
]
