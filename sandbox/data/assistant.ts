/*
 * Supplies the assistant's prepared texts and picks among them by matching patterns against the
 * question. answerOn finds an answer by subject, and explanationFor handles a question that quotes
 * an earlier answer, recognising that answer by a phrase in it. Placeholders such as {coin} are
 * still in the returned texts, so the caller has to fill them in. OFF_TOPIC is a separate test
 * that answerOn doesn't make: a question about the weather alone would get the coin text, so check
 * it first.
 */
import type { Text } from '../call.ts'

/** Questions that the app offers, by topic. */
export const PROMPT_GROUPS: { name: Text; prompts: Text[] }[] = [
  {
    name: ['行情', 'Market'],
    prompts: [
      ['BTC 现在怎么看？', 'What about BTC now?'],
      ['今天市场情绪如何？适合哪类策略？', 'How is the mood today, and which kind of strategy suits it?'],
    ],
  },
  {
    name: ['策略', 'Strategies'],
    prompts: [
      ['根据我的风险偏好推荐一个策略', 'Recommend a strategy that suits my profile'],
      ['帮我生成一个 ETH 的稳健策略', 'Generate a steady ETH strategy for me'],
    ],
  },
  {
    name: ['风控', 'Risk'],
    prompts: [['我的账户适合多大的杠杆？', 'How much leverage suits my account?']],
  },
]

/** For users who want to know everything: some 4,000 letters. */
const inDetail = (part: (number: number) => string) =>
  Array.from({ length: 24 }, (_, i) => part(i + 1)).join('\n\n')

/**
 * Shared by two entries of ANSWERS: the one for market words such as support or resistance, and
 * the last one, which takes whatever nothing else matched. The words "上方压力" and "Resistance:" are
 * also what EXPLANATIONS recognises this answer by. If you reword them, change the pattern there
 * too, or a user who quotes this text gets only the general explanation.
 */
const COIN: Text = [
  '## {coin}\n\n**{coin}** 现在报 **{price} USDT**，24 小时变化 **{change}%**。\n\n- 上方压力：{high}\n- 下方支撑：{low}\n\n价格仍在区间内运行，没有明显的单边信号。若放量站上压力位，突破类策略的机会更大；在此之前，均值回归更占优势。\n\n> 以上内容由 AI 生成，仅供参考。',
  '## {coin}\n\n**{coin}** trades at **{price} USDT**, **{change}%** over 24 hours.\n\n- Resistance: {high}\n- Support: {low}\n\nIt is still inside its range, without a clear direction. A break above the resistance on volume would favour breakout strategies; until then, mean reversion has the edge.\n\n> Written by an AI, for reference only.',
]

/**
 * Also used twice: for a plain request to recommend or pick a strategy, and further down for a
 * question that merely mentions strategies. Both entries set `recommend`. EXPLANATIONS knows this
 * answer by the name "震荡回归" or "Range Reversion", so the name has to stay in both places.
 */
const RECOMMENDED: Text = [
  '根据你的风险类型（{profile}）和最近的行情，我会优先考虑：\n\n- **震荡回归**：胜率高，适合当前区间\n- **趋势突破 · 稳健版**：回撤小，行情启动时能跟上\n\n建议先用小仓位运行一周，再决定是否加大投入。',
  'With your risk profile ({profile}) and the recent market, I would look at these first:\n\n- **Range Reversion** wins often and suits the current range\n- **Trend Breakout · Steady** has small drawdowns and joins when a move begins\n\nRun one with little money for a week before you add more.',
]

/**
 * What the assistant says, by the topic of the question. The first that fits counts, so the subject comes before what a
 * question mentions in passing. `{price}` and the like are the current values.
 */
const ANSWERS: { topic: string; about: RegExp; answer: Text; recommend?: boolean }[] = [
  {
    topic: 'tutorial',
    about: /使用教程「|APP tutorial "/,
    answer: [
      '## {chapter}\n\n{summary}\n\n- 照教程从第一步做起，做完一步再看下一步\n- 涉及资金的步骤，先用小金额试一遍\n- 哪一步走不通，把页面上的提示发给我',
      '## {chapter}\n\n{summary}\n\n- Begin with the first step of the tutorial, and finish each before the next\n- Where money is involved, try it with a small amount first\n- If a step fails, send me what the page says',
    ],
  },
  {
    topic: 'detail',
    about: /详细|in detail/i,
    answer: [
      inDetail(
        (number) =>
          `### 第 ${number} 步\n\n先看**趋势**，再看成交量：价格在均线上方且量能放大时，突破更可信；反之，多数突破会在几根 K 线内回落。\n\n- 记下最近的高点与低点，它们就是止损与止盈的参照\n- 单笔亏损控制在账户的 1% 以内，连续三次亏损后先停下来复盘\n\n> 规则越少，越容易坚持。`,
      ),
      inDetail(
        (number) =>
          `### Step ${number}\n\nLook at the **trend** first, then at the volume: a break is worth more above the average.\n\n- Note the latest high and low\n- Risk 1% of the account at most`,
      ),
    ],
  },
  {
    topic: 'script',
    about: /pine|代码|脚本|script/i,
    answer: [
      '一个最简单的均线交叉：\n\n```pine\nfast = ta.ema(close, 12)\nslow = ta.ema(close, 26)\nif ta.crossover(fast, slow)\n    strategy.entry("L", strategy.long)\n```\n\n把 `12` 和 `26` 调大，信号会更少、更稳。',
      'The simplest crossing of two averages:\n\n```pine\nfast = ta.ema(close, 12)\nslow = ta.ema(close, 26)\nif ta.crossover(fast, slow)\n    strategy.entry("L", strategy.long)\n```\n\nWith more than `12` and `26` it trades less often, and more steadily.',
    ],
  },
  {
    topic: 'generate',
    about: /(生成|写).*策略|(generate|write).*strateg/i,
    answer: [
      '好的，我会按你的风险类型（{profile}）来写：\n\n- 用均线判断方向，只在回踩后跟进\n- 每笔都带止损\n- 信号反转时平仓，不反手\n\n写好的策略就在下方。启动前先回测一次。',
      'I write it for your risk profile ({profile}):\n\n- Averages give the direction, and it joins only after a pullback\n- Each trade has a stop-loss\n- It closes when the signal turns, and never reverses\n\nYou find the result below. Run a backtest before you start it.',
    ],
    recommend: true,
  },
  {
    topic: 'coin',
    about: /支撑|压力|行情|量价|support|resistance|volume-price/i,
    answer: COIN,
  },
  {
    topic: 'mood',
    about: /情绪|mood/i,
    answer: [
      '市场情绪指数现在是 **{mood}**（0 为极度恐惧，100 为极度贪婪），{coin} 24 小时变化 **{change}%**。\n\n- 低于 40：多数人观望，**均值回归**类策略更占优势\n- 40 到 60：方向不明，适合**区间与网格**\n- 高于 60：追涨的人多，**趋势与突破**类更合适，但要收紧止损',
      'The mood index stands at **{mood}** (0 is extreme fear, 100 extreme greed), and {coin} has moved **{change}%** in 24 hours.\n\n- Below 40, most people wait: **mean reversion** has the edge\n- From 40 to 60, there is no direction: **ranges and grids** fit\n- Above 60, many chase the price: **trends and breakouts** fit, with a closer stop',
    ],
  },
  {
    topic: 'recommend',
    about: /(推荐|挑).*策略|(recommend|pick).*strateg/i,
    answer: RECOMMENDED,
    recommend: true,
  },
  {
    topic: 'leverage',
    about: /杠杆|leverage|风险|risk|回撤|drawdown/i,
    answer: [
      '杠杆没有标准答案，可以按**能承受的最大回撤**倒推：\n\n1. 先定下单周最多亏多少，例如账户的 5%\n2. 看策略历史最大回撤，留出一倍余量\n3. 两者相除，就是比较稳妥的仓位\n\n刚开始时，**5 倍以内**更合适。',
      'There is no right leverage for everybody. Work back from **the drawdown that you can bear**:\n\n1. Decide what you may lose in a week, say 5% of the account\n2. Take the largest past drawdown of the strategy, and double it\n3. Divide the first by the second: that is a sound size\n\nTo begin with, **up to 5x** looks right.',
    ],
  },
  {
    topic: 'recommend',
    about: /策略|strategy|strategies/i,
    answer: RECOMMENDED,
    recommend: true,
  },
  {
    topic: 'coin',
    about: /./,
    answer: COIN,
  },
]

/**
 * The order of ANSWERS decides. "How is the mood today, and which kind of strategy suits it?" gets
 * the mood answer, because that entry stands before the general one for strategies. "根据最近的行情生成策略"
 * contains a market word, but the generate entry comes earlier and wins. "And ETH?" fits no
 * subject and falls through to the last pattern, which accepts any character. An empty question
 * doesn't match even that one, so the fallback after `??` returns the same last entry. The
 * patterns have no g flag; with it, `test` would remember its position between calls.
 */
export const answerOn = (question: string) =>
  ANSWERS.find(({ about }) => about.test(question)) ?? ANSWERS[ANSWERS.length - 1]

/** What an answer means, by its topic, for users who quote it. `said` is something that only such an answer says. */
const EXPLANATIONS: { said: RegExp; answer: Text }[] = [
  {
    said: /单周最多亏多少|lose in a week/,
    answer: [
      '意思是先想好能亏多少，再定投入。举个例子：\n\n- 账户有 1,000 USDT，单周最多亏 5%，也就是 **50 USDT**\n- 策略历史最大回撤是 10%，留出一倍余量，按 **20%** 算\n- 50 ÷ 20% = **250 USDT**，这就是比较稳妥的仓位',
      'Decide what you can lose first, then what you put in. An example:\n\n- With 1,000 USDT and 5% a week, you may lose **50 USDT**\n- The largest past drawdown is 10%. Doubled, that is **20%**\n- 50 ÷ 20% = **250 USDT**: that is a sound size',
    ],
  },
  {
    said: /上方压力|Resistance:/,
    answer: [
      '**压力位**是价格多次涨到后回落的地方，**支撑位**是多次跌到后回升的地方。\n\n- 价格在两者之间来回，就是区间震荡\n- 成交量放大、站上压力位，才算突破\n\n所以这段话是说：方向还没出来，不必急着追。',
      'The **resistance** is where the price has often turned down, the **support** where it has often turned up.\n\n- Between the two, it moves in a range\n- Only a move above the resistance on high volume is a breakout\n\nSo there is no direction yet, and no hurry.',
    ],
  },
  {
    said: /情绪指数|mood index/,
    answer: [
      '指数越低，害怕亏损的人越多；越高，追涨的人越多。\n\n- 恐惧时价格常常跌过头，容易回到均值\n- 贪婪时趋势能走得更远，但回头也更快，所以止损要近一些',
      'The lower the index, the more people fear a loss; the higher, the more chase the price.\n\n- In fear, prices often fall too far, and come back\n- In greed, trends go further but turn faster, so the stop has to be closer',
    ],
  },
  {
    said: /震荡回归|Range Reversion/,
    answer: [
      '两个策略的思路正好相反：\n\n- **震荡回归**在价格偏离均值时反向开仓，等它回来\n- **趋势突破**在价格冲出区间时顺势跟进\n\n先用小仓位，是为了看看它在现在的行情里表现如何。',
      'The two work in opposite ways:\n\n- **Range Reversion** trades against a price that has left its average, and waits until it comes back\n- **Trend Breakout** follows a price that leaves its range\n\nA small size at first shows how it does in this market.',
    ],
  },
  {
    said: /./,
    answer: [
      '简单来说，就是先看清方向，再决定投入多少，并且每笔都带止损。哪一句不明白，直接把那句发给我。',
      'In short: look at the direction first, then decide how much to put in, and always with a stop-loss. If a sentence is unclear, send me just that one.',
    ],
  },
]

/** What the app sends when the user has an answer explained: "请解释一下以下内容：「…」". */
const QUOTED = /^(?:请.{1,8}以下内容|Please .{1,12} the content below)[：:]\s*[「"]([^]+)[」"]$/

/** The explanation of an answer that the question quotes; undefined if it quotes none. */
export function explanationFor(question: string): Text | undefined {
  // The pattern has to fit the whole question, so text after the closing quotation mark means that
  // nothing counts as quoted. The group also takes line breaks, which the answers contain, and it
  // is greedy: quotation marks inside the quoted text stay part of it. Both kinds of colon and of
  // quotation mark are accepted.
  const quoted = QUOTED.exec(question)?.[1]
  // Looks at the quoted answer, not at the request around it. A quoted leverage answer contains
  // "lose in a week" and gets the worked example: 5% of 1,000 is 50, a drawdown of 10% doubled is
  // 20%, and 50 ÷ 20% is 250. The last pattern catches other quotes, so specific phrases must stay
  // above it. Undefined tells the caller that this is an ordinary question, to be passed to
  // answerOn.
  return quoted === undefined ? undefined : EXPLANATIONS.find(({ said }) => said.test(quoted))?.answer
}

/** What the assistant won't talk about. */
export const OFF_TOPIC = /天气|诗|菜谱|weather|poem|recipe/i

/**
 * Each wording has to reach a fitting topic through answerOn: the first gives leverage, the second
 * recommend, and the third, which has no keyword, the coin text of the last entry. The test picks
 * them by index, so a new order has to be followed there.
 */
export const FOLLOW_UPS: Text[] = [
  ['适合用多大杠杆？', 'How much leverage would suit this?'],
  ['推荐一个对应的策略', 'Recommend a strategy for it'],
  ['ETH 呢？', 'And ETH?'],
]

/**
 * These are separate from ANSWERS, and answerOn doesn't search them. The category is repeated on
 * each record and must be spelled alike to group them. Records of one category aren't always
 * neighbours: the last one belongs to Account again, so grouping has to look at the whole list.
 * Most answers are plain text, but the one about a strategy that doesn't trade contains HTML
 * paragraphs, so whatever shows them must cope with both.
 */
export const SUPPORT_FAQS: { category: Text; question: Text; answer: Text }[] = [
  {
    category: ['账户', 'Account'],
    question: ['收不到验证码怎么办？', 'I get no verification code'],
    answer: [
      '请检查手机信号和短信拦截设置，60 秒后可以重新获取。仍未收到时，可改用邮箱登录。',
      'Check your signal and your message filter, and ask for another code after 60 seconds. You can also sign in by e-mail.',
    ],
  },
  {
    category: ['账户', 'Account'],
    question: ['如何注销账户？', 'How do I close my account?'],
    answer: [
      '请先停止全部策略并解绑交易所账户，然后联系人工客服处理。',
      'Stop all strategies, disconnect the exchange account, then ask an agent to close it.',
    ],
  },
  {
    category: ['策略', 'Strategies'],
    question: ['策略为什么没有开仓？', 'Why does my strategy not trade?'],
    answer: [
      '<p>策略只在信号出现时开仓。</p><p>可在运行日志中查看最近的信号，以及是否被过滤器拦截。</p>',
      '<p>It trades on signals only.</p><p>The log shows the latest ones, and whether a filter held them back.</p>',
    ],
  },
  {
    category: ['策略', 'Strategies'],
    question: ['可以同时运行多个策略吗？', 'Can I run several strategies at once?'],
    answer: [
      '可以。同一交易对请使用相同杠杆，避免冲突。',
      'Yes. Use the same leverage for strategies on the same pair.',
    ],
  },
  {
    category: ['资金', 'Funds'],
    question: ['奖励什么时候到账？', 'When will my reward arrive?'],
    answer: [
      '审核通过后 3 个工作日内发放到合约账户。',
      'Within three working days after the review, to your futures account.',
    ],
  },
  {
    category: ['账户', 'Account'],
    question: ['怎么绑定交易所账户？', 'How do I connect my exchange account?'],
    answer: [
      '在「个人中心」的交易所卡片中按提示授权。资金始终在你自己的交易所账户里。',
      'Follow the steps on the exchange card in Profile. Your funds always stay in your own exchange account.',
    ],
  },
]
