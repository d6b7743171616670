/*
 * Holds ready-written news stories in Chinese and English, each with a short reading of what it
 * means for the market. SOURCES lists the publishers by code, and a story points to one of them
 * through its source. A story is built in layers: title and summary for a list, paragraphs for the
 * full text, keywords as labels, and the reading with a verdict and a suggestion. All of it is
 * constant data, and the only import is a type, so loading it depends on no other module.
 */
import type { Text } from '../call.ts'

/**
 * One story without identifier or time of publication. Whoever publishes it has to add both, and
 * if the position in STORIES serves as identifier, a story inserted in the middle changes that of
 * all later ones. Only `important` may be left out; a list with nothing in it is still written, as
 * in `assets: []`, so code can loop over it without a check.
 */
export interface Article {
  /**
   * Has to be the first element of an entry in SOURCES, such as 'policy' for Policy Watch. The
   * type is a plain string, so the compiler accepts a misspelt code, and a search for its label
   * would then find nothing. The stories are spread evenly, three for each of the four sources, so
   * a list filtered by any source has something to show.
   */
  source: string
  /**
   * Plain text, Chinese at index 0 and English at index 1. The two are free translations, not word
   * for word, but they have to state the same facts. In the story on thin weekends, the title's
   * "almost a third" is a rounding of the 28% in its first paragraph, so a change to that figure
   * reaches the title as well.
   */
  title: Text
  /**
   * Has to make sense without the paragraphs. Its figures come back in the full text and have to
   * agree with it. In the first story, a loss of 50% takes a gain of 100%: 100 falls to 50, and
   * the missing 50 is the whole of what is left. A loss of 10% leaves 90, and 10 on 90 is the 11%
   * that the first paragraph gives.
   */
  summary: Text
  /**
   * The outer index is the paragraph and the inner one the language: `paragraphs[1][0]` is the
   * second paragraph in Chinese. Pairing them this way keeps both languages at the same number of
   * paragraphs. The array alone separates them, so the texts need neither tags nor line breaks.
   * Some figures are worked out: a funding rate of 0.01% every eight hours is 0.03% a day, and at
   * 20x leverage 0.6% of the margin. Change one of these and the others have to follow.
   */
  paragraphs: Text[]
  /**
   * Each keyword is a pair of its own, so a single one still needs two pairs of brackets, as in
   * the story on the cooling-off period. Where a term is the same in both languages it is written
   * twice, as 'ETH' is, because a reader picks the language by index and must find a value at
   * either place.
   */
  keywords: Text[]
  /**
   * Present only when true, which holds for the stories on custody reports and on options. In the
   * others it is undefined, so test it for truth: a comparison with false would match none of
   * them.
   */
  important?: boolean
  /** The AI's view of it. The score goes from -1 to 1. */
  reading: {
    /**
     * Written by hand next to the score; no code derives one from the other, so both have to be
     * changed together. In the stories below, 'bullish' goes with scores from 0.3 to 0.4,
     * 'bearish' with -0.2, and 'neutral' with anything from -0.1 to 0.1. A new story outside this
     * pattern would show a word and a number that seem to disagree.
     */
    sentiment: 'bullish' | 'bearish' | 'neutral'
    /**
     * The sign gives the direction and the size the strength. The type is a plain number, so
     * nothing stops a value outside the range. Neutral doesn't have to mean zero: the story on
     * thin weekends has -0.1 and the one on tax 0.1. Code that wants the verdict should therefore
     * read the sentiment and not compare the score with 0.
     */
    score: number
    /**
     * Symbols of the coins alone, 'BTC' and not the trading pair 'BTCUSDT', so they need the quote
     * currency added before they can be matched with a pair. The list is empty when a story
     * concerns no coin in particular, and in the stories below those are exactly the ones with a
     * score of 0. Code that takes the first coin gets undefined there.
     */
    assets: string[]
    /**
     * Gives the reason for the sentiment and the score, so it has to change when they do. The
     * staking story, for example, has 0.4 because faster redemptions make staked assets less risky
     * to hold. For a story without coins, it says that there is little or no effect on prices.
     */
    analysis: Text
    /**
     * A suggestion for somebody who runs strategies. It is only text: no setting is changed by it,
     * and the coins or strategies it speaks of aren't linked to any data. Each story has one, even
     * a neutral story without coins, so a display can count on it and needs no empty state.
     */
    action: Text
  }
}

/**
 * The codes are unique, so `new Map(SOURCES)` gives a lookup from code to label, while the array
 * keeps a fixed order for a list of sources. Add a source here before a story uses its code, and
 * keep a code when only its label changes, because the stories refer to the code. The stories that
 * follow use relative times such as "next quarter" or "in three weeks"; a calendar date in one of
 * them would tie it to a day, and it could no longer be published on any other.
 */
export const SOURCES: [source: string, label: Text][] = [
  ['chainwire', ['链上快讯', 'Chainwire']],
  ['deskview', ['交易台视角', 'Desk View']],
  ['policy', ['政策观察', 'Policy Watch']],
  ['academy', ['策略学院', 'Strategy Academy']],
]

/** Stories that fit any day. The reports about the market are written from its prices. */
export const STORIES: Article[] = [
  {
    source: 'academy',
    title: ['为什么回撤比收益率更值得先看', 'Why to look at the drawdown before the return'],
    summary: [
      '亏损 50% 需要翻倍才能回本，控制回撤就是在保护复利。',
      'A loss of 50% takes a gain of 100% to make good. Whoever limits drawdowns protects his compounding.',
    ],
    paragraphs: [
      [
        '很多人挑选策略时先看月收益，却忽略了这个收益是冒着多大的回撤换来的。账户亏损 10%，需要盈利 11% 才能回本；亏损 50%，则需要盈利 100%。回撤越深，回本越难。',
        'Many people choose a strategy by its monthly return and never ask what it risked on the way. An account that loses 10% needs 11% to recover; one that loses half needs to double. The deeper the fall, the steeper the way back.',
      ],
      [
        '一个实用的办法是看收益与最大回撤之比。月收益 6%、回撤 3% 的策略，往往比月收益 20%、回撤 25% 的策略更容易长期坚持。',
        'A handy measure is the return divided by the largest drawdown. A strategy that earns 6% a month with a drawdown of 3% is usually easier to live with than one that earns 20% with a drawdown of 25%.',
      ],
      [
        '同时要留意样本长度。只运行了两周的漂亮曲线，说明不了太多问题；至少覆盖一次急跌行情，数据才有参考价值。',
        'Mind the length of the record, too. A pretty curve of two weeks says little. It should have been through at least one sharp fall before you trust it.',
      ],
    ],
    keywords: [
      ['风险', 'Risk'],
      ['回撤', 'Drawdown'],
    ],
    reading: {
      sentiment: 'neutral',
      score: 0,
      assets: [],
      analysis: [
        '文章讨论风险控制方法，对价格没有直接影响。',
        'The article is about limiting risk and has no direct bearing on prices.',
      ],
      action: [
        '检查正在运行的策略的最大回撤，确认它在你的承受范围内。',
        'Check the largest drawdown of what you run, and whether you can bear it.',
      ],
    },
  },
  {
    source: 'policy',
    title: ['多地拟统一加密资产托管披露标准', 'Several markets plan one standard for custody reports'],
    summary: [
      '草案要求托管机构按季度披露储备与负债，市场普遍视为中性偏多。',
      'A draft asks custodians to report reserves and liabilities every quarter. Most of the market takes it as mildly good news.',
    ],
    paragraphs: [
      [
        '据参与讨论的人士介绍，草案要求托管机构每季度公布经审计的储备与负债数据，并说明客户资产的隔离方式。过渡期预计为一年。',
        'People who took part in the talks say that custodians would publish audited reserves and liabilities each quarter and explain how they keep client assets apart. The transition is expected to take a year.',
      ],
      [
        '业内人士认为，统一标准会增加合规成本，但有助于机构资金入场。规模较小的平台可能选择合并或外包托管业务。',
        'The industry expects higher costs, but also an easier way in for institutional money. Smaller platforms may merge or hand custody to others.',
      ],
      [
        '意见征集将持续六周，最终文本最早在下个季度公布。',
        'Comments are open for six weeks. The final text may come next quarter at the earliest.',
      ],
    ],
    keywords: [
      ['监管', 'Regulation'],
      ['托管', 'Custody'],
    ],
    important: true,
    reading: {
      sentiment: 'bullish',
      score: 0.35,
      assets: ['BTC', 'ETH'],
      analysis: [
        '更透明的托管有利于机构配置主流资产，影响偏长期。',
        'More open custody helps institutions to hold the main coins. The effect is slow.',
      ],
      action: [
        '无需立即调整仓位，可关注最终文本公布的时间。',
        'No need to change positions now; watch for the final text.',
      ],
    },
  },
  {
    source: 'deskview',
    title: [
      '周末流动性变薄，挂单深度下降近三成',
      'Thin weekend: order books lose almost a third of their depth',
    ],
    summary: [
      '做市商缩减报价，同样大小的市价单会带来更大滑点。',
      'Market makers quote less, so that the same market order slips further.',
    ],
    paragraphs: [
      [
        '过去四个周末的数据显示，主流合约前十档的挂单量平均比工作日少 28%。深度最薄的时段通常出现在周日凌晨。',
        'Over the last four weekends the ten best price levels of the main contracts held 28% less on average than on working days. The books are thinnest early on Sunday.',
      ],
      [
        '这意味着止损单更容易在偏离触发价的位置成交。对于高杠杆策略，可以考虑在周末降低单笔仓位，或限制运行时段。',
        'Stop orders are therefore more likely to fill away from their trigger. With high leverage it can pay to trade smaller on weekends, or not at all.',
      ],
    ],
    keywords: [
      ['流动性', 'Liquidity'],
      ['滑点', 'Slippage'],
    ],
    reading: {
      sentiment: 'neutral',
      score: -0.1,
      assets: ['BTC', 'ETH', 'SOL'],
      analysis: [
        '流动性下降会放大波动，但没有明确方向。',
        'Less depth makes moves larger, but in no particular direction.',
      ],
      action: [
        '周末适当降低杠杆，或在策略中设置工作日运行。',
        'Lower your leverage at the weekend, or let strategies run on working days only.',
      ],
    },
  },
  {
    source: 'chainwire',
    title: [
      '主流质押协议升级完成，退出队列缩短至两天',
      'Staking upgrade done: the exit queue shrinks to two days',
    ],
    summary: [
      '升级后赎回效率提高，质押资产的折价明显收窄。',
      'Redemptions are faster, and the discount on staked assets has narrowed.',
    ],
    paragraphs: [
      [
        '本次升级调整了验证者退出的排队规则，预计等待时间由原来的九天缩短至两天左右。升级过程中没有出现出块中断。',
        'The upgrade changes how validators queue to leave. The wait falls from about nine days to two. No blocks were missed on the way.',
      ],
      [
        '受此影响，质押凭证相对现货的折价从 0.6% 收窄至 0.1%。套利资金的参与也让借贷利率小幅上行。',
        'The discount of staking receipts against the coin went from 0.6% to 0.1%, and lending rates rose a little as arbitrage money moved in.',
      ],
      [
        '开发团队表示，下一阶段将重点改进节点同步速度。',
        'The developers want to speed up how nodes synchronise next.',
      ],
    ],
    keywords: [
      ['质押', 'Staking'],
      ['ETH', 'ETH'],
    ],
    reading: {
      sentiment: 'bullish',
      score: 0.4,
      assets: ['ETH', 'LDO'],
      analysis: [
        '赎回更快会降低持有质押资产的风险，对 ETH 偏正面。',
        'Faster redemptions make staked assets safer to hold, which is good for ETH.',
      ],
      action: [
        '持有 ETH 多头策略的用户可以维持现有设置。',
        'Strategies that are long on ETH can stay as they are.',
      ],
    },
  },
  {
    source: 'academy',
    title: ['读懂资金费率：谁在为杠杆买单', 'Funding rates explained: who pays for the leverage'],
    summary: [
      '费率为正时多头付给空头。它既是成本，也是情绪的温度计。',
      'When the rate is positive, longs pay shorts. It is a cost and a thermometer at once.',
    ],
    paragraphs: [
      [
        '永续合约没有到期日，交易所通过资金费率让合约价格贴近现货。费率为正，多头每八小时向空头支付一次；费率为负则相反。',
        'A perpetual contract never expires. The funding rate keeps its price near the spot price: when it is positive, longs pay shorts every eight hours, and the other way round when it is negative.',
      ],
      [
        '0.01% 看起来不多，但在 20 倍杠杆下，相当于每天付出保证金的 0.6%。长期持仓的策略需要把这笔成本算进去。',
        '0.01% looks like nothing. With 20x leverage it is 0.6% of your margin every day, and a strategy that holds for long must earn that first.',
      ],
      [
        '费率持续走高往往说明多头拥挤。它不是反转信号，但提醒你留意仓位。',
        'A rate that keeps rising says that the long side is crowded. That is no signal to turn, but a reason to mind your size.',
      ],
    ],
    keywords: [
      ['资金费率', 'Funding rate'],
      ['合约', 'Futures'],
    ],
    reading: {
      sentiment: 'neutral',
      score: 0,
      assets: [],
      analysis: ['属于知识类内容，不影响行情。', 'This is background and does not move the market.'],
      action: [
        '查看持仓的资金费用，必要时缩短持仓时间。',
        'Look at the funding that your positions pay, and hold for less time if it adds up.',
      ],
    },
  },
  {
    source: 'policy',
    title: ['税务部门发布数字资产申报问答', 'Tax office answers questions on digital assets'],
    summary: [
      '明确合约盈亏可以相互抵扣，手续费计入成本。',
      'Gains and losses on futures can be set off against each other, and fees count as costs.',
    ],
    paragraphs: [
      [
        '问答共 32 条，涵盖现货、合约与质押收入。其中明确，同一年度内合约盈亏可以相互抵扣，交易手续费可计入成本。',
        'The 32 answers cover spot trades, futures and staking. Futures gains and losses of one year may be set off, and trading fees count as costs.',
      ],
      [
        '使用自动化策略的用户需要保留完整的成交记录。多数平台已支持按年度导出。',
        'Users of automated strategies have to keep complete records of their trades. Most platforms can export them by year.',
      ],
    ],
    keywords: [
      ['税务', 'Tax'],
      ['合规', 'Compliance'],
    ],
    reading: {
      sentiment: 'neutral',
      score: 0.1,
      assets: ['BTC'],
      analysis: ['规则更清晰，短期对价格影响有限。', 'Clearer rules, with little effect on prices for now.'],
      action: [
        '定期导出成交记录，方便年底申报。',
        'Export your trades from time to time, and the yearly return will be easy.',
      ],
    },
  },
  {
    source: 'chainwire',
    title: ['跨链桥暂停服务四小时，资产未受影响', 'A bridge pauses for four hours; assets are safe'],
    summary: [
      '团队在例行检查中发现签名延迟，主动暂停后恢复。',
      'The team noticed slow signatures in a routine check and stopped the bridge until they were fixed.',
    ],
    paragraphs: [
      [
        '凌晨两点左右，监控系统发现部分签名节点响应变慢。团队随即暂停桥接服务，排查后确认是一次网络配置变更所致。',
        'Around two in the morning some signing nodes answered late. The team paused the bridge and traced the delay to a change in its network.',
      ],
      [
        '服务在四小时后恢复，期间未发生资产损失。积压的 1,200 笔转账已全部处理完毕。',
        'Service came back after four hours. Nothing was lost, and the 1,200 waiting transfers have gone through.',
      ],
    ],
    keywords: [
      ['跨链', 'Cross-chain'],
      ['安全', 'Security'],
    ],
    reading: {
      sentiment: 'bearish',
      score: -0.2,
      assets: ['ARB', 'OP'],
      analysis: [
        '事件已解决，但可能短暂影响二层网络代币的情绪。',
        'It is solved, but may weigh on the mood around layer-two coins for a while.',
      ],
      action: [
        '相关币种的短线策略可适当收紧止损。',
        'Tighten the stops of short-term strategies on these coins a little.',
      ],
    },
  },
  {
    source: 'deskview',
    title: ['期权市场预计月底波动加大', 'Options expect a livelier end of the month'],
    summary: [
      '大额到期集中在月末，隐含波动率已提前回升。',
      'Large expiries fall on the last days, and implied volatility is already rising.',
    ],
    paragraphs: [
      [
        '月底将有一批大额期权到期，最大痛点略低于现价。隐含波动率在过去一周上升了约六个百分点。',
        'A batch of large options expires at the end of the month, with the level of most pain just below the current price. Implied volatility has risen by some six points in a week.',
      ],
      [
        '历史数据显示，到期前 48 小时价格往往被牵制在行权价附近，到期后才选择方向。突破类策略在这段时间的假信号较多。',
        'In the past, price has often clung to the strikes for the last 48 hours and chosen its way only afterwards. Breakout strategies meet more false signals then.',
      ],
      [
        '交易员建议把注意力放在到期之后的第一个四小时收盘。',
        'Traders suggest to wait for the first four-hour close after the expiry.',
      ],
    ],
    keywords: [
      ['期权', 'Options'],
      ['波动率', 'Volatility'],
    ],
    important: true,
    reading: {
      sentiment: 'neutral',
      score: -0.05,
      assets: ['BTC', 'ETH'],
      analysis: [
        '波动率上升但方向不明，均值回归类策略在到期前更有优势。',
        'More volatility without a direction: until the expiry, mean reversion has the edge.',
      ],
      action: ['到期前降低突破类策略的仓位。', 'Trade breakouts smaller until then.'],
    },
  },
  {
    source: 'academy',
    title: ['回测里的“未来函数”是怎么混进来的', 'How a backtest comes to know the future'],
    summary: [
      '用收盘价触发、又按同一根 K 线的开盘价成交，是最常见的错误。',
      'Deciding on the close and buying at the open of the same candle is the classic mistake.',
    ],
    paragraphs: [
      [
        '如果策略用当前 K 线的收盘价判断信号，却假设自己能在这根 K 线内以更好的价格成交，回测就“看见”了未来。结果往往是一条过于平滑的收益曲线。',
        'When a strategy decides on the close of a candle but is allowed to trade inside that same candle, the test has seen the future. The result is a curve that is too smooth to be true.',
      ],
      [
        '避免的方法很简单：信号在 K 线收盘后确认，下一根 K 线开盘成交，并计入手续费与滑点。Torvane 的回测默认采用这一规则。',
        'The cure is simple: confirm the signal at the close, trade at the next open, and count fees and slippage. That is how backtests in Torvane work.',
      ],
    ],
    keywords: [
      ['回测', 'Backtest'],
      ['策略', 'Strategies'],
    ],
    reading: {
      sentiment: 'neutral',
      score: 0,
      assets: [],
      analysis: ['方法类文章，对行情没有影响。', 'An article on method, without effect on the market.'],
      action: [
        '重新检查自己编写的策略是否存在同根 K 线成交。',
        'Check your own strategies for trades inside the signal candle.',
      ],
    },
  },
  {
    source: 'chainwire',
    title: ['稳定币供应连续三周增加', 'Stablecoin supply grows for the third week'],
    summary: [
      '场外资金缓慢回流，但增速低于上一轮行情。',
      'Money is coming back from the sidelines, if more slowly than in the last cycle.',
    ],
    paragraphs: [
      [
        '链上数据显示，主要稳定币的总供应量在三周内增加了约 2.1%。新增部分多数流入交易平台，而不是借贷协议。',
        'The supply of the main stablecoins has grown by 2.1% in three weeks. Most of the new coins went to trading platforms rather than to lending.',
      ],
      [
        '分析人士提醒，供应增加只说明购买力上升，并不代表资金会立刻入场。',
        'Analysts point out that more supply means more buying power, not that it will be used at once.',
      ],
    ],
    keywords: [
      ['稳定币', 'Stablecoins'],
      ['资金流', 'Flows'],
    ],
    reading: {
      sentiment: 'bullish',
      score: 0.3,
      assets: ['BTC', 'ETH', 'SOL'],
      analysis: [
        '购买力增加对主流币偏正面，影响可能在数周内体现。',
        'More buying power is good for the main coins, over some weeks.',
      ],
      action: [
        '趋势类策略可以保持运行，不必追涨。',
        'Keep trend strategies running; no need to chase the price.',
      ],
    },
  },
  {
    source: 'policy',
    title: ['交易平台需提供“冷静期”选项', 'Platforms must offer a cooling-off period'],
    summary: [
      '用户可自愿锁定合约交易 24 小时至 30 天。',
      'Users can lock themselves out of futures for 24 hours up to 30 days.',
    ],
    paragraphs: [
      [
        '新规要求交易平台在显眼位置提供自愿冷静期功能。用户开启后，平台不得提前解除，也不得推送相关营销信息。',
        'Platforms have to show the option in a prominent place. Once it is on, they may neither lift it early nor send advertising for futures.',
      ],
      [
        '自动化策略在冷静期内会停止开仓，已有仓位仍可平仓。',
        'Automated strategies open nothing during that time; positions can still be closed.',
      ],
    ],
    keywords: [['用户保护', 'User protection']],
    reading: {
      sentiment: 'neutral',
      score: 0,
      assets: [],
      analysis: ['规则面向用户保护，对价格影响很小。', 'The rule protects users and hardly touches prices.'],
      action: [
        '如果近期交易情绪化，可以考虑使用该功能。',
        'If you have traded on impulse lately, think about using it.',
      ],
    },
  },
  {
    source: 'deskview',
    title: ['三种常见的止损方式，各自适合谁', 'Three kinds of stop, and whom they suit'],
    summary: [
      '固定比例、波动率与时间止损的取舍。',
      'By percentage, by volatility or by time: what each gives up.',
    ],
    paragraphs: [
      [
        '固定比例止损最容易理解，但在波动剧烈的币种上容易被扫掉。波动率止损会随行情自动放宽或收紧，代价是单笔亏损不固定。',
        'A stop at a fixed percentage is easy to grasp, but restless coins run it over. A volatility stop widens and tightens with the market, so that no two losses are alike.',
      ],
      [
        '时间止损则不看价格：到了预定时间仍没有按预期运动，就离场。它适合短线信号，也能减少占用保证金的时间。',
        'A time stop ignores the price: if nothing happened as expected by then, it leaves. It suits short-term signals and frees your margin sooner.',
      ],
      ['很多稳健策略会同时使用其中两种。', 'Many steady strategies use two of them together.'],
    ],
    keywords: [
      ['止损', 'Stop-loss'],
      ['风控', 'Risk control'],
    ],
    reading: {
      sentiment: 'neutral',
      score: 0,
      assets: [],
      analysis: ['交易方法介绍，无直接行情影响。', 'On trading methods, without direct effect on prices.'],
      action: ['为高波动币种改用波动率止损。', 'Give restless coins a stop that follows their volatility.'],
    },
  },
]
