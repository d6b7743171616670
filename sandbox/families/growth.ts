import { Refusal, type Call, type Text } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { limitOf } from '../paging.ts'
import { get, post } from '../router.ts'
import { ownStrategies } from '../strategies/own.ts'
import { allTrades, connectedAccount, dayName } from '../strategies/wallet.ts'
import { isSurveyDone } from '../surveys.ts'
import { worldState } from '../world.ts'

const TARGET_VOLUME = 10_000_000

/** By user, what he has looked at so far. */
const seen = worldState(() => new Map<string, Set<string>>())

const sawOf = (call: Call) => seen(call.world).get(call.user.id) ?? new Set<string>()

const saw = (what: string) => (call: Call) => {
  seen(call.world).set(call.user.id, sawOf(call).add(what))
  return { success: true }
}

const volumeOf = (call: Call) =>
  Math.round(
    allTrades(call).reduce((sum, trade) => sum + trade.size * (trade.entryPrice + trade.exitPrice), 0),
  )

const invited = (call: Call) => ({
  is_partner: Boolean(connectedAccount(call)),
  weex_invite_code: 'TORVANE',
  weex_register_url: 'https://sandbox.invalid/weex/register?code=TORVANE',
  invited_count: 2,
  valid_count: 1,
  target_count: 3,
  guide_message: call.say([
    '连接交易所账户后即可获得专属邀请链接',
    'Connect an exchange account to get your own link',
  ]),
})

interface Task {
  code: string
  title: Text
  about: Text
  reward: Text
  type?: string
  steps: Record<string, unknown>
}

function tasks(call: Call) {
  const looked = sawOf(call)
  const own = ownStrategies(call.world, call.user.id)
  const started = own.some((strategy) => strategy.runs.length > 0)
  const traded = allTrades(call).some((trade) => !trade.open)
  const { valid_count, target_count, is_partner } = invited(call)
  const list: Task[] = [
    {
      code: 'task1_onboarding',
      title: ['认识 Torvane', 'Meet Torvane'],
      about: ['完成测评并查看任意策略', 'Take the assessment and look at a strategy'],
      reward: ['新人头像框', 'Newcomer frame'],
      type: 'avatar_frame',
      steps: { survey: isSurveyDone(call.world, call.user.id), view_strategy: looked.has('strategy') },
    },
    {
      code: 'task2_bind_weex',
      title: ['连接交易所账户', 'Connect an exchange account'],
      about: ['扫码授权即可完成', 'Scan a code and confirm'],
      reward: ['5 USDT 抵扣券', '5 USDT voucher'],
      steps: { bound: Boolean(connectedAccount(call)) },
    },
    {
      code: 'task3_first_trade',
      title: ['完成第一笔策略交易', 'Your first automated trade'],
      about: ['启动策略并完成一次开平仓', 'Start a strategy and let it complete a trade'],
      reward: ['10 USDT 抵扣券', '10 USDT voucher'],
      steps: { started, traded },
    },
    {
      code: 'task4_ai_strategy',
      title: ['让 AI 帮你写策略', 'Let the AI write a strategy'],
      about: ['用 AI 助手生成策略并运行', 'Create one with the assistant and run it'],
      reward: ['AI 先锋头像框', 'AI pioneer frame'],
      type: 'avatar_frame',
      steps: {
        viewed_analysis: looked.has('analysis'),
        ai_created: own.some((strategy) => strategy.source === 'ai_generated'),
        started: own.some((strategy) => strategy.source === 'ai_generated' && strategy.runs.length > 0),
        traded: false,
      },
    },
    {
      code: 'task6_pioneer',
      title: ['先驱者挑战', 'Pioneer challenge'],
      about: ['策略累计成交额达到目标', 'Reach the volume target with your strategies'],
      reward: ['1,000 USDT 奖池', 'Share of 1,000 USDT'],
      steps: { volume: volumeOf(call), target: TARGET_VOLUME, reached: volumeOf(call) >= TARGET_VOLUME },
    },
    {
      code: 'task7_partner_invite',
      title: ['邀请好友', 'Invite friends'],
      about: ['邀请 3 位好友完成首次启动', 'Three friends who start a strategy'],
      reward: ['30 USDT 抵扣券', '30 USDT voucher'],
      steps: { is_partner, valid_count, target_count, reached: valid_count >= target_count },
    },
  ]
  const rows = list.map(({ code, title, about, reward, type, steps }, i) => ({
    code,
    title: call.say(title),
    description: call.say(about),
    status: Object.values(steps).every(Boolean) ? 'completed' : 'in_progress',
    reward_text: call.say(reward),
    reward_type: type ?? 'coupon',
    highlight: i === 4,
    steps,
    sort_order: i + 1,
    stage: i < 4 ? 1 : 2,
  }))
  return {
    tasks: rows,
    completed_count: rows.filter((row) => row.status === 'completed').length,
    total_count: rows.length,
  }
}

const FRAMES: Text[] = [
  ['晨曦', 'Dawn'],
  ['深海', 'Deep sea'],
  ['先锋', 'Pioneer'],
]

const frames = (call: Call) =>
  FRAMES.map((name, i) => ({
    id: i + 1,
    name: call.say(name),
    image_url: `/api/pictures/frames/${name[1].replace(' ', '-')}.svg`,
    owned: i < 2,
    is_wearing: call.user.wearing_frame_id === i + 1,
  }))

function wear(call: Call) {
  const id = call.body.frame_id
  const frame = frames(call).find((it) => String(it.id) === String(id))
  if (id !== null && !frame?.owned) throw new Refusal(['尚未获得该头像框', 'You do not own this frame'])
  const { user } = call
  user.wearing_frame_id = frame?.id ?? null
  user.wearing_frame_url = frame?.image_url ?? ''
  return { wearing_frame_id: user.wearing_frame_id, wearing_frame_url: user.wearing_frame_url }
}

function leaderboard(call: Call) {
  const names = ['Mika', '海风', 'Polaris', '阿泽', 'Lin', '小满', 'Otto', '北极星', 'June', 'Wang']
  const entries = names.map((nickname, i) => ({
    rank: i + 1,
    nickname,
    user_id: String(20001 + i),
    volume: Math.round(9_400_000 * 0.82 ** i),
  }))
  const mine = volumeOf(call)
  const now = nowSeconds()
  return {
    target_volume: TARGET_VOLUME,
    my_volume: mine,
    my_rank: entries.filter((entry) => entry.volume > mine).length + 1,
    activity_status: 'ongoing',
    start_date: dayName(now - 20 * DAY),
    end_date: dayName(now + 40 * DAY),
    entries: entries.slice(0, limitOf(call, 10, 50)),
  }
}

const V = '/api/v1/growth'

export const growthCalls = [
  get(`${V}/eligibility`, 'required', () => ({ eligible: true, message: '' })),
  get(`${V}/tasks`, 'required', tasks),
  get(`${V}/rewards`, 'required', (call) => ({
    items: tasks(call).tasks.filter((task) => task.status === 'completed'),
  })),
  get(`${V}/avatar-frames`, 'required', frames),
  post(`${V}/avatar-frames/wear`, 'required', wear),
  get(`${V}/invite`, 'required', invited),
  get(`${V}/leaderboard`, 'required', leaderboard),
  post(`${V}/events/strategy-viewed`, 'required', saw('strategy')),
  post(`${V}/events/ai-analysis-viewed`, 'required', saw('analysis')),
]
