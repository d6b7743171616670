/*
 * Serves the promotional popups that a signed-in user sees and remembers which of them were
 * dismissed. Both readers rank the strategies that suit the caller by a gain and build a key that
 * contains the current day. Dismissing stores such a key under the user's id in state kept per
 * world, and the readers look it up to set `show`. As the day is part of the key, a dismissal
 * stops working once the day name changes.
 */
import type { Call, Text } from '../call.ts'
import { textOf } from '../fields.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { get, post } from '../router.ts'
import { advisedStrategies, type LibraryStrategy } from '../strategies/library.ts'
import { suitedFirst } from '../strategies/listed.ts'
import { libraryFigures, libraryTrades, testOf } from '../strategies/tested.ts'
import { dayName, dayStart } from '../strategies/wallet.ts'
import { pnlOf } from '../trading/figures.ts'
import { worldState } from '../world.ts'

/**
 * These texts are fixed, each with Chinese first and English second. The briefing uses them twice,
 * as one text joined by line breaks and as a list with tones, so an entry added here appears in
 * both.
 */
const POINTS: { label: Text; text: Text; tone: string }[] = [
  {
    label: ['大盘', 'Market'],
    text: [
      'BTC 站稳区间上沿，成交量较昨日回升',
      'BTC holds the top of its range on more volume than yesterday',
    ],
    tone: 'up',
  },
  {
    label: ['资金', 'Funding'],
    text: [
      '资金费率转正但仍温和，多空较为均衡',
      'Funding has turned positive but stays mild; both sides are in balance',
    ],
    tone: 'neutral',
  },
  {
    label: ['风险', 'Risk'],
    text: ['山寨币波动放大，注意高杠杆仓位', 'Smaller coins swing more: mind highly leveraged positions'],
    tone: 'down',
  },
]

/**
 * `toFixed` writes the minus itself, so only the plus is added: 1.5 with '%' gives +1.50%, -1.5
 * gives -1.50%, and 0 gives 0.00% without a sign.
 */
const signed = (value: number, unit: string) => `${value > 0 ? '+' : ''}${value.toFixed(2)}${unit}`

const today = () => dayName(nowSeconds())

/** By user, the keys of the promotions that they don't want to see again. */
const dismissed = worldState(() => new Map<string, Set<string>>())

/**
 * A user who has dismissed nothing yet has no set in the map, which counts as not dismissed.
 */
const isDismissed = (call: Call, key: string) => dismissed(call.world).get(call.user.id)?.has(key) ?? false

const gainOfDay = (strategy: LibraryStrategy) => libraryFigures(strategy).return_24h

/** In percent of what there was when the day began. */
function gainOfYesterday(strategy: LibraryStrategy): number {
  // Compares the balance at the start of today with the one a day earlier, counting only trades
  // that had closed by then. With cash of 1000, profits of 100 before yesterday and 55 during it,
  // that is 1155 / 1100 - 1, or 5 percent.
  const end = dayStart(nowSeconds())
  const until = (time: number) =>
    testOf(strategy).cash + pnlOf(libraryTrades(strategy).filter((trade) => trade.exitTime < time))
  return (until(end) / until(end - DAY) - 1) * 100
}

/** Of the strategies that suit the user. */
function bestBy(call: Call, gainOf: (strategy: LibraryStrategy) => number) {
  const [suited] = suitedFirst(call, advisedStrategies)
  // Sorts by falling gain and takes the head, so at least one suited strategy must exist.
  const [strategy] = suited.sort((a, b) => gainOf(b) - gainOf(a))
  const gain = gainOf(strategy)
  // The gain is a percentage and is applied to the test's cash: 5 on a cash of 1000 gives 50.
  return { strategy, gain, earned: (gain * testOf(strategy).cash) / 100 }
}

/** The popups that greet a user once a day: one of each kind. */
function popups(call: Call) {
  const key = `startup-${today()}`
  const { strategy, gain, earned } = bestBy(call, gainOfYesterday)
  const name = call.say(strategy.name)
  const tone = gain >= 0 ? 'up' : 'down'
  // Chosen by its fixed place in the list, not by figures. Reordering the advised strategies
  // changes this popup, and fewer than seven would leave it without one.
  const steady = advisedStrategies[6]
  return {
    show: !isDismissed(call, key),
    dismiss_key: key,
    items: [
      {
        jump_type: 1,
        title: call.say(['昨日最佳 · 适合你的策略', "Yesterday's best that suits you"]),
        subtitle: `${name}·${call.say(['昨日', 'yesterday'])} ${signed(gain, '%')} ${signed(earned, ' USDT')}`,
        strategy_name: name,
        stats: [
          { value: signed(gain, '%'), tone },
          { value: signed(earned, ' USDT'), tone },
        ],
        cta_strategy_id: strategy.id,
        cta_text: call.say(['查看策略', 'View strategy']),
      },
      {
        jump_type: 2,
        title: call.say(['加密市场早报', 'Crypto market briefing']),
        subtitle: call.say(['三分钟了解今天的市场', "Today's market in three minutes"]),
        briefing_date: today(),
        briefing_content: POINTS.map((point) => `${call.say(point.label)}: ${call.say(point.text)}`).join(
          '\n',
        ),
        points: POINTS.map(({ label, text, tone }) => ({
          label: call.say(label),
          text: call.say(text),
          tone,
        })),
        cta_text: call.say(['听听 AI 怎么看', 'Ask the AI about it']),
      },
      { jump_type: 3, title: call.say(['新手指引', 'Guide']), cta_text: call.say(['开始学习', 'Begin']) },
      {
        jump_type: 4,
        title: call.say(['更适合现在的策略', 'A strategy that fits the moment']),
        subtitle: call.say(['震荡行情下胜率更高', 'Wins more often in a ranging market']),
        strategy_name: call.say(steady.name),
        cta_strategy_id: steady.id,
        cta_text: call.say(['去看看', 'Have a look']),
      },
    ],
  }
}

function popup(call: Call) {
  // The prefix differs from that of the startup popups, so dismissing one kind leaves the other
  // visible on the same day.
  const key = `plaza-${today()}`
  const { strategy, gain } = bestBy(call, gainOfDay)
  return {
    show: !isDismissed(call, key),
    dismiss_key: key,
    title: call.say(strategy.name),
    subtitle: call.say([`近 24 小时收益 ${signed(gain, '%')}`, `${signed(gain, '%')} in the last 24 hours`]),
    cta_text: call.say(['立即查看', 'View now']),
    cta_strategy_id: strategy.id,
  }
}

function dismiss(call: Call) {
  const all = dismissed(call.world)
  const keys = all.get(call.user.id) ?? new Set<string>()
  // `add` returns the set itself, so a user's first set is stored in the same step. Sending a key
  // twice changes nothing. The key must be the `dismiss_key` handed out earlier, or it matches no
  // popup.
  all.set(call.user.id, keys.add(textOf(call.body, 'dismiss_key')))
  return { success: true }
}

export const promotionCalls = [
  get('/api/v1/strategies/popups', 'required', popups),
  get('/api/v1/strategies/popup', 'required', popup),
  post('/api/v1/strategies/popup/dismiss', 'required', dismiss),
]
