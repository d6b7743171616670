/*
 * Holds the texts of the help section: questions with answers, videos with their categories, and
 * pages of the site such as the one about the operator. Titles and summaries are plain text, while
 * the contents of articles and pages are HTML. Both languages stand side by side in each pair,
 * Chinese first, so a change to one needs the same change in the other. The videos refer to their
 * categories by position, which is the only link between the tables.
 */
import type { Text } from '../call.ts'

/**
 * An article has no identifier, so only its position or title can tell it from the others, and
 * moving one changes the positions of those after it. Each language carries its whole markup: a
 * list or paragraph added to the Chinese text doesn't appear in the English one.
 */
export const HELP_ARTICLES: { title: Text; content: Text }[] = [
  {
    title: ['如何连接交易所账户？', 'How do I connect an exchange account?'],
    content: [
      '<p>进入“个人中心”，点击“连接账户”，用交易所 App 扫描二维码并确认授权即可。</p><p>资金始终保留在你的交易所账户中，Torvane 只获得交易权限，无法提现。</p>',
      "<p>Open Profile, tap Connect, scan the QR code with the exchange's app and confirm.</p><p>Your money stays in your account there. Torvane may trade, but never withdraw.</p>",
    ],
  },
  {
    title: ['启动策略前需要准备什么？', 'What do I need before I start a strategy?'],
    content: [
      '<ol><li>已连接的交易所账户</li><li>完成风险测评</li><li>合约账户中有可用 USDT</li></ol>',
      '<ol><li>A connected exchange account</li><li>The completed assessment</li><li>USDT available in your futures account</li></ol>',
    ],
  },
  {
    title: ['暂停和停止有什么区别？', 'What is the difference between pausing and stopping?'],
    content: [
      '<p>暂停后不再开新仓，已有持仓继续按止盈止损管理；停止会同时平掉该策略的全部持仓。</p>',
      '<p>A paused strategy opens nothing new, and its positions keep their stops. Stopping it also closes everything it holds.</p>',
    ],
  },
  {
    title: ['为什么实盘收益与回测不同？', 'Why do live results differ from the backtest?'],
    content: [
      '<p>回测使用历史数据，实盘会受到滑点、手续费、资金费率和启动时间的影响。建议至少运行两周后再比较。</p>',
      '<p>A backtest looks at the past. Live trading adds slippage, fees, funding and the moment you started. Compare after two weeks at the earliest.</p>',
    ],
  },
  {
    title: ['杠杆应该设置多少？', 'How much leverage should I use?'],
    content: [
      '<p>新手建议不超过 5 倍。杠杆放大收益的同时也放大亏损，高杠杆下较小的波动就可能触发强制平仓。</p>',
      '<p>No more than 5x to begin with. Leverage enlarges losses as well as gains, and with a lot of it a small move can liquidate you.</p>',
    ],
  },
  {
    title: ['授权过期了怎么办？', 'My authorisation has expired. What now?'],
    content: [
      '<p>出于安全考虑，交易所授权会定期过期。在“个人中心”重新扫码即可恢复，运行中的策略会自动继续。</p><p>在那之前，策略不能交易或平仓，已挂在交易所的止盈止损单仍然有效。</p>',
      '<p>For your safety the exchange ends authorisations from time to time. Scan the code in Profile again, and your strategies go on by themselves.</p><p>Until then they can neither trade nor close. Take-profit and stop-loss orders that wait at the exchange stay in force.</p>',
    ],
  },
  {
    title: ['如何修改绑定的手机号或邮箱？', 'How do I change my phone number or e-mail address?'],
    content: [
      '<p>在“个人资料”中选择对应项目，输入新的号码或邮箱并完成验证码校验。</p>',
      '<p>Choose it in your profile, enter the new one and confirm it with the code that we send.</p>',
    ],
  },
]

/**
 * The position is the identifier: a video with category 1 belongs to the second entry. Add new
 * ones at the end, because an entry put in front would shift the existing videos to the wrong
 * heading.
 */
export const VIDEO_CATEGORIES: Text[] = [
  ['新手入门', 'Getting started'],
  ['策略进阶', 'Better strategies'],
]

/** `scripts/videos.js` makes them. */
export const VIDEOS: {
  /**
   * A short name without folder or extension. It has to stay in step with the script that makes
   * the videos.
   */
  name: string
  /**
   * An index into VIDEO_CATEGORIES, counted from 0. The type is a plain number, so the compiler
   * doesn't notice an index beyond the end.
   */
  category: number
  title: Text
  summary: Text
  /**
   * Minutes and seconds as text, so '00:12' is twelve seconds. It is written by hand and needs an
   * update when a video gets longer or shorter.
   */
  duration: string
  /**
   * Either 'vertical' or 'horizontal' in the entries below, though the type would take any string.
   */
  orientation: string
}[] = [
  {
    name: 'first-strategy',
    category: 0,
    title: ['启动第一个策略', 'Start your first strategy'],
    summary: ['从策略广场到启动成功', 'From the plaza to a running strategy'],
    duration: '00:12',
    orientation: 'vertical',
  },
  {
    name: 'strategy-cards',
    category: 0,
    title: ['看懂策略的数据', 'Reading what a strategy shows'],
    summary: ['收益、胜率与回撤分别在哪里看', 'Where to find return, win rate and drawdown'],
    duration: '00:12',
    orientation: 'vertical',
  },
  {
    name: 'own-strategy',
    category: 1,
    title: ['创建自己的策略', 'Create a strategy of your own'],
    summary: ['用模板、AI 或 Pine 源码', 'From a template, by AI or from Pine code'],
    duration: '00:09',
    orientation: 'horizontal',
  },
]

/**
 * The key selects the page. The type accepts any string as a key, but one without an entry gives
 * undefined.
 */
export const SITE_CONTENTS: Record<string, { title: Text; content: Text }> = {
  about_us: {
    title: ['关于我们', 'About us'],
    content: [
      '<p>Torvane 帮助普通交易者使用经过检验的量化策略。</p><p>我们相信，透明的数据和清晰的风险提示，比漂亮的收益截图更重要。</p>',
      '<p>Torvane brings tested quantitative strategies to everyday traders.</p><p>We believe that open figures and plain words about risk matter more than pretty screenshots.</p>',
    ],
  },
}
