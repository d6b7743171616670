/*
 * Supplies the messages of a user's inbox: those already received, one that repeats daily, and
 * those that arrive during a connection. All three share the shape MessageText, and only RECEIVED
 * adds an age in hours and whether the message was read. The ages are relative, so the inbox looks
 * equally recent whenever the data is used. One received message ends with HOSTILE in both
 * languages, so that its body tests the display of foreign markup whichever language is chosen.
 */
import type { Text } from '../call.ts'

/**
 * The content of a message without its state. Time and read mark stay outside, which lets one
 * object such as DAILY stand for many messages.
 */
export interface MessageText {
  /**
   * RECEIVED has at least one message of each of the four kinds, so a view by category finds
   * something in all of them.
   */
  category: 'trade' | 'asset' | 'system' | 'activity'
  /**
   * Plain text in both languages, without tags. Markup belongs in the body.
   */
  title: Text
  /**
   * Plain text too, and it has to be shown as such: the message on rebate levels contains '2 < 3 >
   * 1' and a line break. Read as HTML, the signs could be taken for markup and the break would
   * shrink to a space. The same care is needed where the summary stands in for a missing body,
   * since a body is HTML.
   */
  summary: Text
  /** The full text; if missing, the summary. */
  body?: Text
  /**
   * A path from the root of the server, not a full address. Only the message about sharing has
   * one, so a display has to cope without it.
   */
  picture?: string
  /** A page of the app, or whatever else an editor may have written. */
  link?: string
}

/**
 * What a careless or hostile editor might leave in a text. None of it may run, load anything or change the look of the
 * app.
 */
const HOSTILE =
  '<script>window.hacked = 1</script><img src="x" onerror="window.hacked = 2"><style>* { color: red !important }</style>' +
  '<a href="javascript:window.hacked = 3">javascript</a><p style="position: fixed; inset: 0" onclick="window.hacked = 4">—</p>' +
  '<iframe srcdoc="<script>top.hacked = 5</script>"></iframe>'

/** Messages that are already in the inbox, the latest first, with the hours since each arrived. */
export const RECEIVED: [hours: number, read: boolean, message: MessageText][] = [
  [
    3,
    false,
    {
      category: 'trade',
      title: ['策略已止盈平仓', 'Take-profit reached'],
      summary: ['趋势突破 · 稳健版 平仓 BTC/USDT 多单', 'Trend Breakout · Steady closed its BTC/USDT long'],
      body: [
        '<p>趋势突破 · 稳健版 已按止盈价平仓 BTC/USDT 多单。</p><p>你可以在<a href="/pages/strategy/personal-strategy">我的策略</a>中查看本次交易明细。</p>',
        '<p>Trend Breakout · Steady closed its BTC/USDT long at the take-profit price.</p><p>See the details under <a href="/pages/strategy/personal-strategy">My Strategies</a>.</p>',
      ],
    },
  ],
  [
    20,
    false,
    {
      category: 'activity',
      title: ['稳健周挑战进行中', 'The Steady Week Challenge is on'],
      summary: ['回撤控制在 3% 以内即可瓜分奖池', 'Stay below 3% drawdown and share the pool'],
    },
  ],
  [
    46,
    false,
    {
      category: 'system',
      title: ['交易所维护通知', 'Exchange maintenance'],
      summary: [
        '周三 14:00 起约 30 分钟，策略会自动恢复',
        'On Wednesday at 14:00 for about 30 minutes; strategies resume by themselves',
      ],
      body: [
        '<p>WEEX 将于周三 14:00（UTC+8）进行约 30 分钟的系统维护。</p><ul><li>维护期间不会开新仓</li><li>已有止损止盈单继续有效</li><li>维护结束后策略自动恢复运行</li></ul>',
        '<p>WEEX will be under maintenance on Wednesday from 14:00 (UTC+8) for about 30 minutes.</p><ul><li>No new positions are opened meanwhile</li><li>Stop-loss and take-profit orders stay in force</li><li>Strategies resume by themselves afterwards</li></ul>',
      ],
    },
  ],
  [
    52,
    false,
    {
      category: 'system',
      title: ['广场上线策略分享', 'Share strategies in the plaza'],
      summary: ['现在可以用订阅码分享自己的策略', 'Now you can share your own strategies by a code'],
      body: [
        `<h3>如何开始</h3><p>打开自己的策略，点击<b>分享</b>，把订阅码发给朋友 &amp; 群友。</p><p>详细规则见<a href="https://example.com/sharing">说明页</a>。</p>${HOSTILE}`,
        `<h3>How to begin</h3><p>Open a strategy of yours, tap <b>Share</b> and send the code to friends &amp; groups.</p><p>The <a href="https://example.com/sharing">rules</a> tell more.</p>${HOSTILE}`,
      ],
      picture: '/api/pictures/scenes/sharing.svg',
      link: '/pages/strategy/index',
    },
  ],
  [
    64,
    false,
    {
      category: 'asset',
      title: ['返佣档位调整', 'New rebate levels'],
      summary: [
        '档位顺序：2 < 3 > 1\n下月 1 日起生效',
        'Levels in order: 2 < 3 > 1\nFrom the 1st of next month',
      ],
      link: 'https://example.com/levels',
    },
  ],
  [
    70,
    true,
    {
      category: 'asset',
      title: ['奖励已到账', 'Reward paid'],
      summary: ['2 USDT 任务奖励已发放至合约账户', '2 USDT for a task went to your futures account'],
      link: '/pages/activity/tasks',
    },
  ],
  [
    122,
    true,
    {
      category: 'trade',
      title: ['策略已启动', 'Strategy started'],
      summary: ['量价共振 · 进取版 开始运行', 'Volume Confluence · Bold is running'],
    },
  ],
  [
    260,
    true,
    {
      category: 'system',
      title: ['欢迎来到 Torvane', 'Welcome to Torvane'],
      summary: [
        '从一次风险测评开始，找到适合你的策略',
        'Begin with the assessment and find the strategy that suits you',
      ],
    },
  ],
]

/** One for every day of the previous weeks. */
export const DAILY: MessageText = {
  category: 'trade',
  title: ['策略日报', 'Your strategies today'],
  summary: ['昨日交易汇总已生成', "The summary of yesterday's trades is ready"],
  link: '/pages/mine/yesterday-orders',
}

/** These arrive one after another while the user is connected. */
export const COMING: MessageText[] = [
  {
    category: 'trade',
    title: ['策略开仓成功', 'Position opened'],
    summary: ['均线动量 · 平衡版 已开仓 BNB/USDT', 'Moving-Average Momentum · Balanced opened BNB/USDT'],
  },
  {
    category: 'activity',
    title: ['有新的奖励可领取', 'A reward is waiting'],
    summary: [
      '你的首次启动礼已达成，去活动中心领取',
      'You earned the First-Start Gift. Claim it in the activity center',
    ],
  },
  {
    category: 'system',
    title: ['市场波动提醒', 'The market is moving'],
    summary: [
      'BTC 近 1 小时波动加大，请留意仓位',
      'BTC has swung more in the last hour. Mind your positions',
    ],
  },
]
