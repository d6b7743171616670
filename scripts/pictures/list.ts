/*
 * Lists what each picture of the manual shows: the address to open, what to do there, and which
 * controls get which number. `draw.ts` goes through the list once for each language, so a single
 * entry has to work in both, and a Screen made for the language looks up the names. Marks are
 * drawn after the last step and fail if their control isn't in sight, which is why many entries
 * end by scrolling to the part in question. Where several controls in sight share a name, `first`
 * or `second` has to choose.
 */
import { first, second, type Marks } from './marks.ts'
import { ask, scrollTo, type, type Step } from './steps.ts'

/**
 * For example, `ch04-01` opens the home page, taps 显示金额 and then draws number 1 at one control,
 * number 2 at three and number 3 at two. Fields left out mean a signed-in user, no scenario, no
 * steps and a hidden floating button.
 */
export interface Picture {
  /**
   * Both the title of the test and the name of the file: `ch01-01` becomes
   * `public/tutorial/zh/ch01-01.webp` and the same under `en`. It has to be unique, or two
   * pictures would claim one file. The chapter comes first so that `npm run pictures ch05` can
   * pick a chapter by its title.
   */
  name: string
  /** The page to open. The steps come after that. */
  at: string
  /**
   * Run in order, each after the page has settled. A plain string taps the first control found by
   * that name, and anything else is a function that gets the Screen. In `ch05-09`, 启动 has to come
   * before 确定, the button to be tapped next.
   */
  steps?: Step[]
  /**
   * Leaves out the sign-in that otherwise happens before the page opens, as the page for
   * registering needs.
   */
  visitor?: true
  /** The floating button stays. In other pictures it would cover something. */
  assistant?: true
  /** Scenarios of the sandbox. */
  scenario?: Record<string, string>
  /** In a chapter with steps, the numbers are those of the steps; 0 draws a ring that belongs to no step. */
  marks: Marks
}

/**
 * Paths without a host, which `page.goto` completes with the base address of Playwright's config.
 * Every picture opens its path anew, so entries repeat the steps they share: `ch09-01` to
 * `ch09-03` each begin with 创建策略.
 */
const HOME = '/'
const PLAZA = '/pages/strategy/index'
const MINE = '/pages/strategy/personal-strategy'
const ASSISTANT = '/pages/index/assistant'
const PROFILE = '/pages/mine/index'
/**
 * `detail(2004)` gives `/pages/strategy/detail?id=2004`. The marks of an entry depend on what that
 * strategy's page offers, so a different id may need different marks.
 */
const detail = (id: number) => `/pages/strategy/detail?id=${id}`

/**
 * Typed into the source field in `ch09-03` before the compatibility check is tapped. It goes long
 * when the average of 9 closes crosses above that of 21, and closes the position when it crosses
 * back below. Line breaks and indentation are part of the string, so indenting this to match the
 * code around it would change the script.
 */
const PINE = `//@version=5
strategy("Crossing", overlay=true)
fast = ta.sma(close, 9)
slow = ta.sma(close, 21)
if ta.crossover(fast, slow)
  strategy.entry("L", strategy.long)
if ta.crossunder(fast, slow)
  strategy.close("L")`

/** The pictures of the manual, in its order. */
export const PICTURES: Picture[] = [
  {
    name: 'ch01-01',
    at: '/pages/register/index',
    visitor: true,
    steps: [type('手机号', '13900139000')],
    marks: { 2: '发送验证码', 3: '验证码', 4: '立即注册' },
  },
  {
    name: 'ch02-01',
    at: PROFILE,
    scenario: { exchange: 'missing', binding: 'unscanned' },
    steps: ['登录 WEEX'],
    marks: { 3: '保存二维码', 5: '刷新二维码' },
  },
  {
    name: 'ch03-01',
    at: '/pages/assessment/question',
    scenario: { survey: 'open' },
    marks: { 2: ['18-30 岁|18 to 30', '下一题'] },
  },
  { name: 'ch03-02', at: '/pages/assessment/result', marks: { 4: '平衡型|Balanced', 5: '重新测评' } },
  {
    name: 'ch04-01',
    at: HOME,
    steps: ['显示金额'],
    marks: { 1: '搜索…', 2: [first('个人中心'), 'AI客服', '消息中心'], 3: ['显示金额', '今日盈亏…'] },
  },
  {
    name: 'ch04-02',
    at: HOME,
    steps: [scrollTo('推荐')],
    marks: { 1: first('低风险'), 2: first('立即使用'), 3: first('更多策略') },
  },
  {
    name: 'ch04-03',
    at: HOME,
    steps: [scrollTo('热门活动')],
    marks: { 1: '一键报名', 2: '一键领取', 3: '更多活动' },
  },
  { name: 'ch04-04', at: '/pages/market/detail?pair=BTC%2FUSDT', marks: { 1: 'BTC/USDT', 2: '15分' } },
  {
    name: 'ch04-05',
    at: HOME,
    steps: [scrollTo('市场快讯')],
    marks: { 1: '恐惧和贪婪指数', 2: '更多资讯' },
  },
  { name: 'ch05-01', at: PLAZA, marks: { 1: ['推荐', '明星'], 3: first('低风险') } },
  { name: 'ch05-02', at: PLAZA, steps: ['广场'], marks: { 2: ['搜索策略', '用户分享', '综合排序'] } },
  { name: 'ch05-03', at: PLAZA, steps: ['榜单'], marks: { 1: ['榜单', '低回撤'] } },
  {
    name: 'ch05-04',
    at: detail(2004),
    marks: { 3: '低风险', 4: '基础数据', 6: ['AI分析', '收藏'], 7: ['新手引导', '启动'] },
  },
  {
    name: 'ch05-05',
    at: detail(2004),
    steps: ['回测数据', scrollTo('收益曲线', 200)],
    marks: { 5: ['回测数据', first('收益曲线'), '近期成交'], 6: '历史' },
  },
  { name: 'ch05-06', at: detail(2049), steps: ['启动'], marks: { 8: '我已理解并确认启用' } },
  {
    name: 'ch05-07',
    at: detail(7001),
    steps: ['回测数据', scrollTo('AI 智能优化', 150)],
    marks: { 5: ['回测数据', '使用此配置'] },
  },
  { name: 'ch05-08', at: detail(2004), steps: ['启动'], marks: { 9: ['确定', '手动配置'] } },
  { name: 'ch05-09', at: detail(2004), steps: ['启动', '确定'], marks: { 9: '查看我的策略' } },
  {
    name: 'ch06-01',
    at: MINE,
    marks: { 1: '今日盈亏…', 2: '官方', 3: [second('全部'), '搜索策略名称或币种'] },
  },
  { name: 'ch06-02', at: MINE, marks: { 4: [first('详情'), first('日志'), first('更多操作')] } },
  {
    name: 'ch07-01',
    at: MINE,
    steps: ['详情', scrollTo('当前持仓', 300)],
    marks: { 1: '收益', 2: '核心数据', 3: '当前持仓', 4: '全部平仓' },
  },
  { name: 'ch07-02', at: MINE, steps: ['详情', scrollTo('近期成交'), '查看全部'], marks: { 0: '筛选日期…' } },
  { name: 'ch07-03', at: MINE, steps: ['日志'], marks: { 1: '近3天', 2: '操作日志', 3: '交易订单' } },
  {
    name: 'ch08-01',
    at: MINE,
    steps: ['暂停', '先不平仓', scrollTo('查看持仓', 60)],
    marks: { 1: first('暂停'), 2: first('更多操作'), 4: '启动' },
  },
  {
    name: 'ch08-02',
    at: MINE,
    // It is paused and holds nothing, so that it can be deleted at once.
    steps: [type('搜索策略名称或币种', 'ATOM'), '更多操作', '删除'],
    marks: { 5: '删除' },
  },
  {
    name: 'ch09-01',
    at: MINE,
    steps: ['创建策略'],
    marks: { 1: '策略重构', 2: 'AI创建', 3: 'Pine', 4: '区间网格' },
  },
  {
    name: 'ch09-02',
    at: MINE,
    steps: ['创建策略', 'AI创建', 'AI生成'],
    marks: { 2: ['AI创建', '重新生成'] },
  },
  {
    name: 'ch09-03',
    at: MINE,
    steps: ['创建策略', 'Pine', type('Pine 源码', PINE), '兼容性校验'],
    marks: { 3: '兼容性校验' },
  },
  {
    name: 'ch10-01',
    at: ASSISTANT,
    steps: [ask('分析 BTC 最近 4 小时的走势', 'Analyse the last 4 hours of BTC')],
    marks: {
      1: '发送消息...',
      2: '分析 BTC 最近 4 小时的走势|Analyse the last 4 hours of BTC',
      5: '历史对话',
    },
  },
  {
    name: 'ch10-02',
    at: ASSISTANT,
    steps: [ask('推荐一个策略', 'Recommend a strategy'), '推荐策略', '回到最新消息'],
    marks: { 4: second('立即使用') },
  },
  {
    name: 'ch11-01',
    at: '/pages/mine/profile',
    marks: { 2: ['更换头像', '昵称', '保存资料'], 3: first('更换') },
  },
  {
    name: 'ch12-01',
    at: PROFILE,
    steps: [scrollTo('…消息中心', 200)],
    marks: { 2: '…消息中心', 3: '我的收藏', 4: '意见反馈' },
  },
  {
    name: 'ch12-02',
    at: '/pages/mine/help-center',
    marks: { 0: '联系客服' },
  },
  { name: 'ch12-03', at: '/pages/mine/feedback', marks: { 4: ['反馈标题', '反馈内容', '提交反馈'] } },
  {
    name: 'ch13-01',
    at: '/pages/mine/settings',
    marks: { 2: '提醒设置…', 3: '设置密码', 4: ['主题模式…', '语言…'], 5: '清除缓存…' },
  },
  { name: 'ch14-01', at: PROFILE, marks: { 2: '查看持仓', 3: '解绑账户' } },
  { name: 'ch15-01', at: '/pages/market/index', assistant: true, marks: { 1: 'AI助手' } },
  { name: 'ch15-02', at: detail(2004), marks: { 3: '新手引导', 4: '收藏' } },
  { name: 'ch15-03', at: '/pages/mine/favorites', marks: { 4: first('取消收藏') } },
]
