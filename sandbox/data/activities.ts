/*
 * Holds the sample activities, banners and campaign as fixed records, with each text in Chinese
 * and English. Activity dates are offsets in days from now, so the samples keep their state,
 * running, coming or over, whenever the sandbox is used. Handwritten activities and generated
 * quizzes are joined and sorted once, when the module loads. Banners point to activities by id,
 * while the campaign stands alone.
 */
import type { Text } from '../call.ts'

/**
 * The optional fields mark special cases, and a plain activity leaves them out. Both offsets are
 * whole days and may be negative: from -6 to 9 is running, 8 to 9 is still to come, -75 to -40 is
 * over.
 */
export interface Activity {
  id: string
  name: Text
  summary: Text
  /** Paragraphs. */
  body: Text[]
  /** Days from now. */
  from: number
  /**
   * Also in days from now, and not before `from`. An activity with 0 here still counts as current,
   * because rankOf puts only negative ends in the past.
   */
  to: number
  /**
   * Set for an event at a place, such as the meet-up 305, and absent for the others.
   */
  city?: Text
  reward: { type: string; amount: number; name: Text }
  /** Why none of the sample users can join. */
  refuses?: Text
  /** All seats are taken. */
  full?: boolean
  tags?: Text[]
  /** Where it leads, and the text of its button. */
  link?: string
  /**
   * Belongs together with `link`: activity 307 sets both, and the others set neither.
   */
  cta?: Text
  source?: string
}

/**
 * The records cover the cases that a client has to show: running (301), coming (305, 310), over
 * (306), refused (303, 308), full (309) and one with tags and a link (307). Keep at least one of
 * each when you edit them. Ids must stay unique, also against the quizzes, which take 351 to 366,
 * and BANNERS refers to some of them. A reward amount of 0 goes with things that have no sum, such
 * as the frame of 304 or the gift of 305, where the name tells what is given.
 */
const HANDWRITTEN: Activity[] = [
  {
    id: '301',
    name: ['首次启动礼', 'First-Start Gift'],
    summary: [
      '启动任意策略满 24 小时，领取 10 USDT 手续费抵扣',
      'Run any strategy for 24 hours and get 10 USDT off your fees',
    ],
    body: [
      [
        '活动期间首次启动策略并连续运行满 24 小时，即可领取 10 USDT 手续费抵扣券。',
        'Start your first strategy during the event, let it run for 24 hours without a break, and a voucher for 10 USDT of fees is yours.',
      ],
      [
        '抵扣券自领取起 30 天内有效，仅可用于合约交易手续费。',
        'The voucher is valid for 30 days and covers futures fees only.',
      ],
    ],
    from: -6,
    to: 9,
    reward: { type: 'FEE_COUPON', amount: 10, name: ['手续费抵扣券', 'Fee voucher'] },
  },
  {
    id: '302',
    name: ['稳健周挑战', 'Steady Week Challenge'],
    summary: [
      '一周内回撤不超过 3%，瓜分 5,000 USDT',
      'Keep your drawdown below 3% for a week and share 5,000 USDT',
    ],
    body: [
      [
        '报名后的 7 天内，账户最大回撤不超过 3% 即视为挑战成功。奖池由全部成功者平分。',
        'Whoever keeps the drawdown of the account below 3% for seven days after joining has made it. All winners share the pool equally.',
      ],
      ['至少需要有一个策略处于运行状态。', 'At least one strategy must be running.'],
    ],
    from: -2,
    to: 5,
    reward: { type: 'CREDIT', amount: 25, name: ['挑战奖金', 'Challenge bonus'] },
  },
  {
    id: '303',
    name: ['老用户回馈', 'Thank You for Staying'],
    summary: ['注册满 180 天的用户专享体验金', 'Trial funds for everybody who has been here for 180 days'],
    body: [
      [
        '注册满 180 天且完成过测评的用户可领取 20 USDT 体验金。',
        'Users who registered at least 180 days ago and took the assessment receive 20 USDT of trial funds.',
      ],
    ],
    from: -12,
    to: 3,
    reward: { type: 'CREDIT', amount: 20, name: ['体验金', 'Trial funds'] },
    refuses: ['注册时间不足 180 天', 'You registered less than 180 days ago'],
  },
  {
    id: '304',
    name: ['AI 助手提问有礼', 'Ask and Win'],
    summary: [
      '向 AI 助手提出 3 个问题，抽取头像框',
      'Ask the AI assistant three questions for a chance to win an avatar frame',
    ],
    body: [
      [
        '每天前三个问题计入活动，活动结束后统一抽奖。',
        'The first three questions of each day count. Winners are drawn after the event.',
      ],
    ],
    from: -4,
    to: 12,
    reward: { type: 'AVATAR_FRAME', amount: 0, name: ['限定头像框', 'Limited avatar frame'] },
  },
  {
    id: '305',
    name: ['上海线下沙龙', 'Shanghai Meet-Up'],
    summary: ['与策略作者面对面，聊聊回撤与心态', 'Meet the authors and talk about drawdowns and nerves'],
    body: [
      [
        '三位策略作者将分享他们的回测方法和风控习惯，现场可以提问。名额 60 人，报名后短信确认。',
        'Three authors show how they test and how they limit risk, and answer your questions. There are 60 seats; you will get a text message.',
      ],
    ],
    from: 8,
    to: 9,
    city: ['上海', 'Shanghai'],
    reward: { type: 'SOUVENIR', amount: 0, name: ['伴手礼', 'Small gift'] },
  },
  {
    id: '306',
    name: ['秋季交易赛', 'Autumn Trading Cup'],
    summary: ['活动已结束，感谢 2,381 位参赛者', 'The cup is over. Thank you, all 2,381 of you'],
    body: [
      [
        '获奖名单已通过站内消息公布，奖励已全部发放。',
        'The winners have been told by message, and all prizes are paid.',
      ],
    ],
    from: -75,
    to: -40,
    reward: { type: 'CREDIT', amount: 100, name: ['赛事奖金', 'Cup prize'] },
  },
  {
    id: '307',
    name: ['邀请好友双重礼', 'Bring a Friend'],
    summary: [
      '好友首次启动策略，双方各得 15 USDT 赠金',
      'When a friend starts a first strategy, you both get 15 USDT',
    ],
    body: [
      [
        '活动期间，每位好友仅计一次，最多可邀请 10 位。',
        'Each friend counts once during the event, ten friends at most.',
      ],
      [
        '赠金于好友策略运行满 72 小时后发放。',
        "The bonus is paid once your friend's strategy has run for 72 hours.",
      ],
    ],
    from: -1,
    to: 20,
    reward: { type: 'CREDIT', amount: 0, name: ['邀请赠金', 'Friend bonus'] },
    tags: [
      ['邀请', 'Friends'],
      ['可叠加', 'Stacks'],
    ],
    link: '/pages/growth/index',
    cta: ['去邀请', 'Invite now'],
  },
  {
    id: '308',
    name: ['百万交易量俱乐部', 'Million Volume Club'],
    summary: [
      '近 30 天交易量满 1,000,000 USDT，手续费再减 20%',
      'Trade 1,000,000 USDT in 30 days and pay 20% less in fees',
    ],
    body: [
      [
        '交易量按报名前 30 天的合约成交额计算。',
        'What counts is the futures volume of the 30 days before you join.',
      ],
    ],
    from: -20,
    to: 40,
    reward: { type: 'FEE_COUPON', amount: 50, name: ['手续费抵扣券', 'Fee voucher'] },
    refuses: [
      '近 30 天交易量不足 1,000,000 USDT，目前为 182,400 USDT',
      'You need a 30-day volume of 1,000,000 USDT; yours is 182,400 USDT',
    ],
  },
  {
    id: '309',
    name: ['策略作者直播间', 'Live With an Author'],
    summary: ['现场拆解一个网格策略，名额 200 人', 'A grid strategy taken apart on air, for 200 guests'],
    body: [
      ['直播时长 60 分钟，结束后提供回放。', 'The show takes an hour and can be watched again afterwards.'],
    ],
    from: -1,
    to: 1,
    reward: { type: 'SOUVENIR', amount: 0, name: ['伴手礼', 'Small gift'] },
    full: true,
    source: 'https://example.com/live',
  },
  {
    id: '310',
    name: ['春节不打烊', 'Open All Holidays'],
    summary: [
      '假期运行策略，手续费返还 30%',
      'Keep strategies running over the holidays, get 30% of the fees back',
    ],
    body: [
      [
        '返还金额于假期结束后 5 个工作日内发放。',
        'The refund is paid within five working days after the holidays.',
      ],
    ],
    from: 12,
    to: 26,
    reward: { type: 'FEE_COUPON', amount: 0, name: ['手续费返还', 'Fee refund'] },
  },
]

/** The weekly quizzes of the last months. With them, the list has several pages. */
const QUIZZES = Array.from({ length: 16 }, (_, at): Activity => {
  // Counts down while `at` counts up, so the newest quiz comes first: at 0 gives week 16 with id
  // 366, and at 15 gives week 1 with id 351.
  const week = 16 - at
  // Each quiz lies seven days before the one ahead of it, and the windows don't overlap: number 16
  // runs from -14 to -8, number 15 from -21 to -15. Even the newest has ended, so all of them rank
  // as past.
  return {
    id: String(350 + week),
    name: [`每周问答第 ${week} 期`, `Weekly Quiz No. ${week}`],
    summary: ['答对 5 题，抽取 5 USDT 抵扣券', 'Five right answers and a chance of a 5 USDT voucher'],
    body: [['题目与答案已在消息中心公布。', 'Questions and answers are in the message centre.']],
    from: -14 - at * 7,
    to: -8 - at * 7,
    reward: { type: 'FEE_COUPON', amount: 5, name: ['手续费抵扣券', 'Fee voucher'] },
  }
})

/** Current activities come first, then future ones, then past ones. */
export const ACTIVITIES = [...HANDWRITTEN, ...QUIZZES].sort((one, other) => rankOf(one) - rankOf(other))

/**
 * Gives 0 for current, 1 for future and 2 for past: 301 (-6 to 9) gets 0, 305 (8 to 9) gets 1 and
 * 306 (-75 to -40) gets 2. The sort is stable, so activities of equal rank keep their written
 * order, and 306 stays ahead of the quizzes. This has to remain a function declaration, which is
 * hoisted: ACTIVITIES calls it above, while the module loads, and a const would not be initialised
 * yet.
 */
function rankOf({ from, to }: Activity): number {
  if (to < 0) return 2
  return from > 0 ? 1 : 0
}

/**
 * A banner takes its dates from one of two places: the activity it names, or its own `from` and
 * `to`. Set one or the other.
 */
export interface Banner {
  id: string
  /**
   * The id of an entry in ACTIVITIES. It is a plain string that the compiler doesn't check, so
   * change it along with the activity's id.
   */
  activityId?: string
  name: Text
  about: Text
  /** Days from now, for a banner without an activity. */
  from?: number
  to?: number
}

/**
 * The first four lead to activities 301, 302, 303 and 305 and repeat their names, so rename both
 * together. The last has no activity and therefore brings its own window, from 30 days ago to 60
 * days ahead.
 */
export const BANNERS: Banner[] = [
  {
    id: '401',
    activityId: '301',
    name: ['首次启动礼', 'First-Start Gift'],
    about: ['运行满 24 小时立减 10 USDT', '10 USDT off after 24 hours'],
  },
  {
    id: '402',
    activityId: '302',
    name: ['稳健周挑战', 'Steady Week Challenge'],
    about: ['瓜分 5,000 USDT', 'Share 5,000 USDT'],
  },
  {
    id: '403',
    activityId: '303',
    name: ['老用户回馈', 'Thank You for Staying'],
    about: ['体验金限时领取', 'Trial funds for a short time'],
  },
  {
    id: '404',
    activityId: '305',
    name: ['上海线下沙龙', 'Shanghai Meet-Up'],
    about: ['与策略作者面对面', 'Meet the authors'],
  },
  {
    id: '405',
    name: ['新手三步启动策略', 'Your First Strategy in Three Steps'],
    about: [
      '连接账户、完成测评、一键启动。三分钟看懂流程。',
      'Connect, take the assessment, start. Three minutes to see how it works.',
    ],
    from: -30,
    to: 60,
  },
]

interface Campaign {
  code: string
  name: Text
  about: Text
  popupTitle: Text
  popupBody: Text
  entryTitle: Text
  /**
   * Shown as text only: no field of the record expresses these conditions, so a changed rule has
   * to be changed wherever it is applied as well.
   */
  rules: Text[]
  /** In the library. */
  strategies: string[]
  /** USDT to give away. */
  pool: number
  /** Left to its end. */
  days: number
}

/**
 * The 25 USDT are 10 after 5 days plus 15 after 10 more, so 15 days in all. These numbers stand
 * only in the texts, and `about`, both popup texts and `entryTitle` have to agree on them. At 25
 * per user, the pool of 20,000 lasts for 800 full rewards.
 */
export const CAMPAIGN: Campaign = {
  code: 'first-run',
  name: ['首跑计划', 'First-Run Programme'],
  about: ['累计运行活动策略，最高领取 25U', 'Run the listed strategies and earn up to 25 USDT'],
  popupTitle: ['首跑计划，最高领 25U', 'Earn up to 25 USDT'],
  popupBody: [
    '运行任意一个活动策略满 5 天领 10U，再坚持 10 天再领 15U。',
    'Run one of the listed strategies for 5 days and get 10 USDT, keep it up for 10 more and get another 15 USDT.',
  ],
  entryTitle: ['首跑领 25U', 'Earn 25 USDT'],
  rules: [
    [
      '每位用户限参加一次，需已连接交易所账户。',
      'Each user can join once, with a connected exchange account.',
    ],
    [
      '策略暂停或停止期间不计时，已累计的时长不会清零。',
      'Time does not count while the strategies are paused; hours once counted stay.',
    ],
    [
      '手续费只统计参与活动后由活动策略产生的部分。',
      'Only fees of the listed strategies after you join count.',
    ],
  ],
  strategies: ['2046', '2059', '2035', '2037'],
  pool: 20_000,
  days: 45,
}
