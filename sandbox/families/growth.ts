/*
 * Works out a user's growth tasks, rewards, invitation, avatar frames and place on the
 * leaderboard. Almost nothing is stored: `tasksOf` derives the progress on each call from
 * strategies, trades, survey, feedback and invited friends, and `tasks` turns it into rows. The
 * one state of its own is `seen`, which the two event calls fill and the tasks read. `invitation`
 * and `leaderboard` answer calls of their own and also supply figures to `tasksOf`.
 */
import { Refusal, type Call, type Text } from '../call.ts'
import { friendsOf } from '../invitations.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { limitOf } from '../paging.ts'
import { get, post } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'
import { hasTraded, ownStrategies, type OwnStrategy } from '../strategies/own.ts'
import { allTrades, connectedAccount, dayName } from '../strategies/wallet.ts'
import { isSurveyDone } from '../surveys.ts'
import { worldState } from '../world.ts'
import { hasSentFeedback } from './help.ts'

const TARGET_VOLUME = 10_000_000
/** The challenge began so many days ago. */
const CHALLENGE_AGE = 30

/** By user, what they have looked at so far. */
const seen = worldState(() => new Map<string, Set<string>>())

/**
 * The empty set for a new user isn't stored here, so merely reading the tasks leaves `seen`
 * unchanged.
 */
const sawOf = (call: Call) => seen(call.world).get(call.user.id) ?? new Set<string>()

/**
 * Makes the handler for one kind of event. The set must be put back into the map, since `sawOf`
 * may just have created it. Reporting the same event again changes nothing.
 */
const saw = (what: string) => (call: Call) => {
  seen(call.world).set(call.user.id, sawOf(call).add(what))
  return { success: true }
}

/**
 * Counts both sides of a trade: size 2, bought at 100 and sold at 110, adds 2 * (100 + 110) = 420.
 * Only trades entered within the last `CHALLENGE_AGE` days count, so the volume can also fall as
 * time passes.
 */
const volumeOf = (call: Call) =>
  Math.round(
    allTrades(call)
      .filter((trade) => trade.entryTime >= nowSeconds() - CHALLENGE_AGE * DAY)
      .reduce((sum, trade) => sum + trade.size * (trade.entryPrice + trade.exitPrice), 0),
  )

/** Users who aren't partners yet have no invitation code. */
function invitation(call: Call) {
  const { invited, valid } = friendsOf(call)
  const isPartner = Boolean(connectedAccount(call))
  // An empty code also makes the register URL empty, because `code && ...` then yields the code
  // itself.
  const code = isPartner ? call.user.invite_code : ''
  return {
    is_partner: isPartner,
    weex_invite_code: code,
    weex_register_url: code && `https://sandbox.invalid/weex/register?code=${code}`,
    invited_count: invited,
    valid_count: valid,
    target_count: 3,
    guide_message: isPartner
      ? ''
      : call.say([
          '连接交易所账户后即可获得专属推广码',
          'Connect an exchange account to get a referral code of your own',
        ]),
  }
}

/**
 * `done` alone decides the status. `steps` only shows the client how far the user has come, and
 * `type` becomes 'credit' when it is left out.
 */
interface Task {
  code: string
  title: Text
  about: Text
  reward: Text
  type?: string
  highlight?: boolean
  steps?: Record<string, unknown>
  done: boolean
  /** Its reward is paid as soon as it is done. Other rewards are reviewed first. */
  paid?: boolean
}

/**
 * Goes by the runs and not by the current status, so a strategy needn't be active at the moment to
 * count.
 */
const hasStarted = (strategies: OwnStrategy[]) => strategies.some((strategy) => strategy.runs.length > 0)

/**
 * Nothing records that a task was completed, so a task is open again once its condition no longer
 * holds, for example when the volume drops back below the target.
 */
function tasksOf(call: Call): Task[] {
  const looked = sawOf(call)
  const own = ownStrategies(call.world, call.user.id)
  const byAi = own.filter((strategy) => strategy.source === 'ai_generated')
  const survey = isSurveyDone(call.world, call.user.id)
  // Taken from the same handler that answers the invite call, so the task and the invitation page
  // agree on the target of friends.
  const { valid_count, target_count } = invitation(call)
  // The rank is found before the leaderboard is cut to its limit, so it is right here whatever
  // limit the request has.
  const { my_volume, my_rank } = leaderboard(call)
  // The order matters: `tasks` derives `sort_order` and `stage` from the position, and the first
  // five tasks form stage 1. Inserting a task among them pushes the fifth into stage 2.
  return [
    {
      code: 'task1_onboarding',
      title: ['认识 Torvane', 'Meet Torvane'],
      about: ['完成测评并查看任意策略', 'Take the assessment and look at a strategy'],
      reward: ['新人头像框', 'Newcomer frame'],
      type: 'avatar_frame',
      steps: { survey, view_strategy: looked.has('strategy') },
      done: survey && looked.has('strategy'),
    },
    {
      code: 'task2_bind_weex',
      title: ['绑定 WEEX 账户', 'Bind your WEEX account'],
      about: [
        '扫码授权即可完成，资金始终在你的账户里',
        'Scan a code and confirm. Your money stays in your account',
      ],
      reward: ['WEEX 账户等级提升', 'Higher WEEX account level'],
      done: Boolean(connectedAccount(call)),
      paid: true,
    },
    {
      code: 'task3_first_trade',
      title: ['完成第一笔策略交易', 'Your first automated trade'],
      about: ['启动策略并完成一次开仓和平仓', 'Start a strategy and let it open and close a trade'],
      reward: ['5 USDT 赠金', '5 USDT bonus credit'],
      steps: { started: hasStarted(own), traded: hasTraded(own) },
      done: hasTraded(own),
    },
    {
      code: 'task4_ai_strategy',
      title: ['让 AI 帮你写策略', 'Let the AI write a strategy'],
      about: [
        '用 AI 助手生成策略，启动并完成一笔交易',
        'Create one with the assistant, start it and complete a trade',
      ],
      reward: ['5 USDT 赠金', '5 USDT bonus credit'],
      steps: {
        viewed_analysis: looked.has('analysis'),
        ai_created: byAi.length > 0,
        started: hasStarted(byAi),
        traded: hasTraded(byAi),
      },
      done: looked.has('analysis') && hasTraded(byAi),
    },
    {
      code: 'task5_feedback',
      title: ['说说你的想法', 'Tell us what you think'],
      about: ['提交一条使用反馈', 'Send us a note about the app'],
      reward: ['2 USDT', '2 USDT'],
      done: hasSentFeedback(call),
    },
    {
      code: 'task6_pioneer',
      title: ['先驱者挑战', 'Pioneer challenge'],
      about: [
        '策略交易量超过目标，并在结算时排名前十',
        'Trade more than the target with strategies and finish in the top ten',
      ],
      reward: ['1,000 USDT', '1,000 USDT'],
      highlight: true,
      steps: { my_volume, target_volume: TARGET_VOLUME },
      done: my_volume > TARGET_VOLUME && my_rank <= 10,
    },
    {
      code: 'task7_partner_invite',
      title: ['邀请好友', 'Invite friends'],
      about: [
        '邀请 3 位好友完成测评、绑定 WEEX 和一笔策略交易',
        'Three friends who take the assessment, link WEEX and complete a trade',
      ],
      reward: ['30 USDT', '30 USDT'],
      done: valid_count >= target_count,
    },
    {
      code: 'task8_annual',
      title: ['年度双榜', 'Both annual boards'],
      about: [
        '同时进入年度推广榜和交易榜前十',
        'Finish the year in the top ten for invitations and for volume',
      ],
      reward: ['年度实物大奖', 'Prize of the year'],
      highlight: true,
      steps: { promotion_rank: 7, trade_rank: my_rank },
      done: false,
    },
  ]
}

function tasks(call: Call) {
  // A finished task is 'rewarded' if it is marked `paid` and 'completed' if not; `paid` has no
  // effect while the task is open.
  const rows = tasksOf(call).map(({ code, title, about, reward, type, highlight, steps, done, paid }, i) => ({
    code,
    title: call.say(title),
    description: call.say(about),
    status: !done ? 'in_progress' : paid ? 'rewarded' : 'completed',
    reward_text: call.say(reward),
    reward_type: type ?? 'credit',
    highlight: Boolean(highlight),
    steps: steps ?? {},
    sort_order: i + 1,
    stage: i < 5 ? 1 : 2,
  }))
  // Both finished states count as completed, just as the rewards call lists both.
  return {
    tasks: rows,
    completed_count: rows.filter((row) => row.status !== 'in_progress').length,
    total_count: rows.length,
  }
}

/**
 * The position of a frame gives its id, which users keep in `wearing_frame_id`, and the first two
 * are the owned ones. Add new frames at the end, or users would wear another frame than they
 * chose.
 */
const FRAMES: Text[] = [
  ['晨曦', 'Dawn'],
  ['深海', 'Deep sea'],
  ['先锋', 'Pioneer'],
]

/**
 * The file name comes from the English name in any language, with its first space replaced: "Deep
 * sea" becomes "Deep-sea".
 */
const frames = (call: Call) =>
  FRAMES.map((name, i) => ({
    id: i + 1,
    name: call.say(name),
    image_url: `/api/pictures/frames/${name[1].replace(' ', '-')}.svg`,
    owned: i < 2,
    is_wearing: call.user.wearing_frame_id === i + 1,
  }))

/**
 * A `frame_id` of null takes the frame off: no frame matches, so the id becomes null and the URL
 * empty. A missing `frame_id` is undefined rather than null and is refused.
 */
function wear(call: Call) {
  const id = call.body.frame_id
  // Compared as strings, so that both 2 and "2" find the second frame.
  const frame = frames(call).find((it) => String(it.id) === String(id))
  // Must come before the assignments below, so that a refused request leaves the user's frame as
  // it was.
  if (id !== null && !frame?.owned) throw new Refusal(['尚未获得该头像框', 'You do not own this frame'])
  const { user } = call
  user.wearing_frame_id = frame?.id ?? null
  user.wearing_frame_url = frame?.image_url ?? ''
  return { wearing_frame_id: user.wearing_frame_id, wearing_frame_url: user.wearing_frame_url }
}

const TRADERS = ['Mika', '海风', 'Polaris', '阿泽', '', '小满', 'Otto', '北极星', 'June', 'Wang']

/**
 * Ranks the user among ten made-up traders whose volumes shrink by a quarter each: 21,400,000,
 * then 16,050,000, 12,037,500 and 9,028,125. Three of them are above the target, so a user just
 * over it is fourth.
 */
function leaderboard(call: Call) {
  const mine = { nickname: call.user.nickname, user_id: call.user.id, volume: volumeOf(call) }
  const others = TRADERS.map((nickname, i) => ({
    nickname,
    user_id: String(20004 + i),
    volume: Math.round(21_400_000 * 0.75 ** i),
  }))
  // `mine` comes last before the stable sort, so a user with the same volume as another trader is
  // placed after them.
  const ranked = [...others, mine].sort((a, b) => b.volume - a.volume)
  const now = nowSeconds()
  // `indexOf` finds `mine` by identity, which works because `ranked` has the same object. Both
  // dates are relative to now, so the challenge has begun 30 days ago and has 40 days left
  // whenever it is asked for.
  return {
    target_volume: TARGET_VOLUME,
    my_volume: mine.volume,
    my_rank: ranked.indexOf(mine) + 1,
    activity_status: 'ongoing',
    start_date: dayName(now - CHALLENGE_AGE * DAY),
    end_date: dayName(now + 40 * DAY),
    entries: ranked.map((row, i) => ({ rank: i + 1, ...row })).slice(0, limitOf(call, 10, 50)),
  }
}

const BARRED: Text = [
  '你的账户不是通过 Torvane 代理线注册的，不能参加先驱者挑战、邀请好友和年度双榜。如需参加，请联系平台客服。',
  'Your account was not registered through a Torvane agent, so the pioneer challenge, invitations and the annual boards are closed to it. Our support can help you.',
]

/**
 * Depends on the scenario of the world and not on the user. The message is empty for those who may
 * take part.
 */
function eligibility(call: Call) {
  const eligible = scenarioOf(call.world).events === 'open'
  return { eligible, message: eligible ? '' : call.say(BARRED) }
}

const V = '/api/v1/growth'

/**
 * The rewards are the finished rows of `tasks`, so both calls show the same status and text.
 */
export const growthCalls = [
  get(`${V}/eligibility`, 'required', eligibility),
  get(`${V}/tasks`, 'required', tasks),
  get(`${V}/rewards`, 'required', (call) => ({
    items: tasks(call).tasks.filter((task) => task.status !== 'in_progress'),
  })),
  get(`${V}/avatar-frames`, 'required', frames),
  post(`${V}/avatar-frames/wear`, 'required', wear),
  get(`${V}/invite`, 'required', invitation),
  get(`${V}/leaderboard`, 'required', leaderboard),
  post(`${V}/events/strategy-viewed`, 'required', saw('strategy')),
  post(`${V}/events/ai-analysis-viewed`, 'required', saw('analysis')),
]
