import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import {
  ensureExchangeConnected,
  ensureStrategyGuide,
  ensureSurveyForStart,
  ensureTradableBalance,
  requireLogin,
} from '@/account/gates'
import { getTradableBalance } from '@/account/weexBalance'
import { BusinessError } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { strategyApi } from '@/api/strategy'
import { dialogs, toast } from '@/platform/dialogs'
import { open, switchTab } from '@/platform/pages'
import { emptyUserState } from '@/session/userState'
import { keepAiRecommendations } from '@/strategy/ai/aiCache'
import { buildAiDraftCards } from '@/strategy/ai/aiCard'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { followStrategyChanges, type StrategyChange } from '@/strategy/record/strategyChanges'
import { readStrategy } from '@/strategy/settings/form'
import { orderSum } from '@/strategy/settings/orderSum'
import { buildStartSettingRows } from '@/strategy/settings/shownSettings'
import { useStartPopups, type StartPopups } from './startPopups'
import { provideStrategyActions, type StrategyActions } from './useStrategyActions'

vi.mock('@/account/gates')
vi.mock('@/account/weexBalance')
vi.mock('@/api/analytics')
vi.mock('@/api/strategy')
vi.mock('@/platform/pages')

const api = vi.mocked(strategyApi)
const changes: StrategyChange[] = []
let page: ReturnType<typeof mount>
let actions: StrategyActions
let popups: StartPopups

/** The library strategy that the tests start. */
const row = {
  id: 15,
  name: 'Night trend',
  engine: 'pine',
  symbol: 'ETH/USDT',
  leverage: 20,
  order_quantity_percent: 25,
  risk_level_override: 'low',
}
const card = normalizeStrategyCard(row)
const own = normalizeStrategyCard({ id: 7, name: 'Mine', symbol: 'BTC/USDT', status: 'paused' })

const hasAvailable = (available: number) =>
  vi.mocked(getTradableBalance).mockResolvedValue({ available, total: available, accountRights: null })

const confirmation = () =>
  vi.waitUntil(() => popups.confirmation.open && popups.confirmation.plan, { timeout: 3000 })

/** Taps the button of the confirmation. If nothing has started, the user closes it. */
async function agree() {
  await confirmation()
  await choose()
  popups.confirmation.open = false
}

const choose = () =>
  quickly(async () => {
    popups.confirmation.choose('start')
    while (popups.confirmation.isActing) await new Promise((resolve) => setTimeout(resolve, 10))
  })

beforeEach(() => {
  vi.clearAllMocks()
  emptyUserState()
  toast('nothing')
  changes.length = 0
  for (const gate of [
    ensureStrategyGuide,
    ensureExchangeConnected,
    ensureSurveyForStart,
    ensureTradableBalance,
  ])
    vi.mocked(gate).mockResolvedValue(true)
  vi.mocked(requireLogin).mockReturnValue(true)
  hasAvailable(200)
  api.getDetail.mockResolvedValue({ code: 0, data: row })
  api.getMine.mockResolvedValue({ code: 0, data: [] })
  api.getPerformance.mockResolvedValue({ code: 0, data: { position: { items: [] } } })
  api.update.mockResolvedValue({ code: 0, data: { id: 812, forked_from_id: 15 } })

  const Below = defineComponent(() => {
    popups = useStartPopups()
    return () => null
  })
  page = mount(
    defineComponent({
      components: { Below },
      setup() {
        actions = provideStrategyActions()
        followStrategyChanges((change) => changes.push(change))
      },
      template: '<Below />',
    }),
  )
})
afterEach(() => page.unmount())

test('what the user has seen is what starts, once', async () => {
  const started = actions.handleStrategyAction('use-now', card)
  await actions.handleStrategyAction('use-now', card)
  expect(orderSum((await confirmation()).form!, null)).toBe('25% ≈ 50.00 USDT · 20x')
  expect(actions.isBusy(card)).toBe(true)
  hasAvailable(4000)
  await agree()
  await started

  expect(api.update.mock.calls).toMatchObject([['15', { initial_margin: 50, order_quantity_percent: 25 }]])
  expect(popups.summary.value).toMatchObject({ strategy_id: '812', strategy_name: 'Night trend' })
  expect([popups.succeeded.value, actions.isBusy(card)]).toEqual([true, false])
  expect(changes).toEqual([{ id: '15', status: 'active' }])
})

test.each<[string, object, unknown?: string[]]>([
  ['a library strategy that leaves most open', { take_profit_pct: 6, stop_loss_pct: 3 }],
  ['one that exits by signal', { tp_sl_mode: 'none', run_days: '[2,4]', max_orders_limit: 0 }],
  [
    "another user's, with a setting that he has locked and keeps to himself",
    { user_id: 9, locked_fields: ['trade_mode'], take_profit_pct: 6, stop_loss_pct: 3 },
    ['strategy_trade_mode_label'],
  ],
  ['a proposal of the AI', { source: 'ai_generated', symbol: 'SOLUSDT', run_days: null }],
])('each setting that the confirmation shows is sent: %s', async (_, settings, unknown = []) => {
  api.getDetail.mockResolvedValue({ code: 0, data: { ...row, ...settings } })
  api.create.mockResolvedValue({ code: 0, data: { id: 900 } })
  keepAiRecommendations([{ name: 'AI swing', risk_level_override: 'low', ...settings }])
  const isDraft = 'source' in settings
  const draft = { ...buildAiDraftCards()[0]!, riskLevel: 'low' as const }
  void actions.handleStrategyAction('use-now', isDraft ? draft : card)
  const { settings: shown } = (await confirmation())!
  await choose()
  const sent = readStrategy(isDraft ? api.create.mock.calls[0]![0] : api.update.mock.calls[0]![1])
  expect(shown).toEqual(buildStartSettingRows(sent.form, sent.tpSlMode))
  expect(shown.filter(({ value }) => value === '--').map(({ label }) => label)).toEqual(unknown)
})

test('a start whose answer got lost is not sent again', async () => {
  api.update.mockRejectedValue(new Error('no network'))
  const first = actions.handleStrategyAction('use-now', card)
  await agree()
  await first
  expect(popups.succeeded.value).toBe(false)

  api.getDetail.mockResolvedValue({ code: 0, data: { ...row, user_run_status: 'active' } })
  await actions.handleStrategyAction('use-now', card)
  expect([popups.succeeded.value, popups.confirmation.open]).toEqual([true, false])
  expect(api.update).toHaveBeenCalledOnce()
})

test.each(['quote', 'contracts'])('without a balance the share shows, not an amount in %s', async (unit) => {
  hasAvailable(0)
  const data = { ...row, initial_margin: 80, order_quantity_unit: unit, order_quantity_value: 80 }
  api.getDetail.mockResolvedValue({ code: 0, data })
  void actions.handleStrategyAction('use-now', card)
  expect(orderSum((await confirmation()).form!, null)).toBe('25% ≈ -- · 20x')
})

test.each([
  ['a martingale', {}, 'martingale-edit?id=15&name=Night+trend&mode=start'],
  ['a range grid', { execution_model: 'range_grid_v1' }, 'range-grid-edit?strategyId=15&mode=start'],
])('%s is started from its own editor', async (_, martingale_config, editor) => {
  api.getDetail.mockResolvedValue({ code: 0, data: { ...row, engine: 'martingale', martingale_config } })
  const started = actions.handleStrategyAction('use-now', card)
  await confirmation()
  popups.confirmation.choose('editor')
  await started
  expect(open).toHaveBeenCalledExactlyOnceWith(`/pages/strategy/${editor}`)
  expect(api.update).not.toHaveBeenCalled()
})

test('a draft of the AI becomes one strategy, however often its start fails', async () => {
  keepAiRecommendations([{ name: 'AI swing', source: 'ai_generated', risk_level_override: 'low' }])
  const draft = { ...buildAiDraftCards()[0]!, riskLevel: 'low' as const }
  api.create.mockResolvedValue({ code: 0, data: { id: 900 } })
  api.getDetail.mockResolvedValue({ code: 0, data: { id: 900, user_run_status: 'draft' } })
  api.start.mockRejectedValueOnce(new Error('no network')).mockResolvedValue({ code: 0 })
  const started = actions.handleStrategyAction('use-now', draft)
  await confirmation()
  for (let tap = 0; tap < 2; tap++) await choose()
  await started
  expect(api.create).toHaveBeenCalledOnce()
  expect(api.start.mock.calls).toEqual([['900'], ['900']])
  expect(popups.succeeded.value).toBe(true)
  expect(buildAiDraftCards()[0]!.userRunStatus).toBe('active')

  // This taps the card with its old state, as in another window.
  await actions.handleStrategyAction('use-now', draft)
  expect(switchTab).toHaveBeenCalledExactlyOnceWith('/pages/strategy/personal-strategy')
  expect(popups.confirmation.open).toBe(false)
})

test('what another phone has made of it after a failed start shows before the next', async () => {
  keepAiRecommendations([{ name: 'AI swing', source: 'ai_generated', risk_level_override: 'low' }])
  const draft = { ...buildAiDraftCards()[0]!, riskLevel: 'low' as const }
  const stored = { id: 900, name: 'AI swing', symbol: 'BTC/USDT', status: 'draft', user_run_status: 'draft' }
  api.create.mockResolvedValue({ code: 0, data: { id: 900 } })
  api.getDetail.mockResolvedValue({ code: 0, data: { ...stored, order_quantity_value: 3000 } })
  api.start.mockRejectedValueOnce(new Error('no network')).mockResolvedValue({ code: 0 })
  void actions.handleStrategyAction('use-now', draft)
  expect(orderSum((await confirmation()).form!, null)).toBe('100 USDT · 10x')
  for (let tap = 0; tap < 2; tap++) await choose()
  expect(api.start).toHaveBeenCalledOnce()
  expect(orderSum((await confirmation()).form!, null)).toContain('3,000 USDT')
  await choose()
  expect(api.start).toHaveBeenCalledTimes(2)
})

test('a draft whose start went through without its answer runs', async () => {
  keepAiRecommendations([{ name: 'AI swing', source: 'ai_generated' }])
  api.create.mockResolvedValue({ code: 0, data: { id: 900 } })
  api.start.mockRejectedValueOnce(new Error('no network'))
  api.getDetail.mockResolvedValue({ code: 0, data: { id: 900, user_run_status: 'active' } })
  const started = actions.handleStrategyAction('use-now', {
    ...buildAiDraftCards()[0]!,
    riskLevel: 'low' as const,
  })
  await agree()
  await started
  expect(popups.succeeded.value).toBe(true)
  expect(buildAiDraftCards()[0]!.userRunStatus).toBe('active')
})

test('a draft that the user has found among his strategies and started there does not run twice', async () => {
  const settings = { name: 'AI swing', symbol: 'ETH/USDT', timeframe: '1h', leverage: 3 }
  keepAiRecommendations([{ ...settings, source: 'ai_generated' }])
  const run = { ...settings, id: 900, take_profit_pct: 2, user_run_status: 'active' }
  api.getMine.mockResolvedValue({ code: 0, data: [run] })
  const tapped = actions.handleStrategyAction('use-now', {
    ...buildAiDraftCards()[0]!,
    riskLevel: 'low' as const,
  })
  await agree()
  await tapped
  expect(api.create).not.toHaveBeenCalled()
  expect([popups.succeeded.value, dialogs.toast?.text]).toEqual([false, 'strategy_start_running'])
  expect(buildAiDraftCards()[0]).toMatchObject({ id: '900', userRunStatus: 'active' })
})

test('contracts are not shown as money', async () => {
  const size = { order_input_mode: 'quantity', order_quantity_unit: 'contracts', order_quantity_value: 30 }
  api.getDetail.mockResolvedValue({ code: 0, data: { ...row, ...size, order_quantity_percent: 0 } })
  void actions.handleStrategyAction('use-now', card)
  expect(orderSum((await confirmation()).form!, null)).toBe('30 张 ≈ -- · 20x')
})

const grid = { engine: 'martingale', martingale_config: { execution_model: 'range_grid_v1' } }

test.each([
  ['a strategy', {}, ['start']],
  ['a martingale', { engine: 'martingale' }, ['start']],
  ['a range grid', grid, ['startRangeGrid']],
  ['what could not be read', null, []],
])('two taps on START start %s in its own way, once', async (_, data, calls) => {
  if (data) api.getDetail.mockResolvedValue({ code: 0, data: { ...own.row, ...data } })
  else api.getDetail.mockRejectedValue(new Error('no answer'))
  await Promise.all([
    actions.handleStrategyAction('start', own),
    actions.handleStrategyAction('start', own),
    actions.handleStrategyAction('pause', own),
  ])
  const made = (['start', 'startRangeGrid', 'pause'] as const).flatMap((name) =>
    api[name].mock.calls.map(() => name),
  )
  expect(made).toEqual(calls)
  expect(changes).toEqual(data ? [{ id: '7', status: 'active' }] : [])
  expect(dialogs.toast?.text).toBe(data ? 'strategy_index_pages_text94' : '启动失败')
})

test.each([
  [{ engine: 'pine' }, 'start'],
  [{ engine: 'martingale', martingale_config: { batch_values: [50, 30] } }, 'start'],
  [grid, 'startRangeGrid'],
] as const)(
  'before its first run, %j shows its settings, and is then started as it is',
  async (data, call) => {
    api.getDetail.mockResolvedValue({ code: 0, data: { ...row, ...data, id: 7 } })
    const draft = normalizeStrategyCard({ id: 7, name: 'Mine', status: 'draft' })
    const started = actions.handleStrategyAction('start', draft)
    await confirmation()
    expect(api[call]).not.toHaveBeenCalled()
    await agree()
    await started
    expect(api[call]).toHaveBeenCalledExactlyOnceWith('7')
    expect(api.update).not.toHaveBeenCalled()
  },
)

test.each([
  ['draft', false],
  ['paused', true],
])('a %s martingale whose limit allows no position starts: %s', async (status, starts) => {
  const martingale_config = { batch_generation: { costs: [100, 300] }, max_total_cost_usdt: 120 }
  const data = { ...row, id: 7, engine: 'martingale', martingale_config, status }
  api.getDetail.mockResolvedValue({ code: 0, data })
  const card = normalizeStrategyCard({ id: 7, name: 'Mine', leverage: 3, status })
  void actions.handleStrategyAction('start', card)
  const plan = await confirmation()
  expect([plan.sum?.note, plan.start !== undefined]).toEqual([expect.stringContaining('不会开仓'), starts])
})

test('where a copy starts, the leverage of the original’s test counts', async () => {
  const original = { ...row, id: 99, backtest_config: { leverage: 3 } }
  api.getDetail.mockImplementation(async (id) => ({
    code: 0,
    data: id === '99' ? original : { ...row, id: 7, template_id: 99 },
  }))
  void actions.handleStrategyAction('start', normalizeStrategyCard({ id: 7, status: 'draft' }))
  expect((await confirmation()).testedLeverage).toBe('3x')
})

test('a draft that another phone has started meanwhile is told as running, not started again', async () => {
  api.getDetail.mockResolvedValue({ code: 0, data: { ...row, id: 7, user_run_status: 'active' } })
  await actions.handleStrategyAction('start', normalizeStrategyCard({ id: 7, status: 'draft' }))
  expect(changes).toEqual([{ id: '7', status: 'active' }])
  expect(api.start).not.toHaveBeenCalled()
})

describe('a strategy that is resumed by one tap', () => {
  const seen = { id: 7, symbol: 'BTC/USDT', leverage: 3, stop_loss_pct: 2, order_quantity_value: 100 }
  const resume = (news: object) => {
    api.getDetail.mockResolvedValue({ code: 0, data: { ...seen, ...news, status: 'paused' } })
    return actions.handleStrategyAction('start', normalizeStrategyCard({ ...seen, status: 'paused' }))
  }

  test.each([
    ['another leverage', { leverage: 50 }, '杠杆'],
    ['no stop-loss any more', { stop_loss_pct: null }, '止损ROE'],
    ['ten times the amount', { order_quantity_value: 1000 }, '下单数量'],
  ])('shows first that it has %s', async (_, news, label) => {
    const resumed = resume(news)
    expect(await confirmation()).toMatchObject({
      news: expect.stringMatching(`^${label}已在别处被修改`),
      lead: expect.stringContaining('将恢复运行'),
    })
    expect(api.start).not.toHaveBeenCalled()
    await agree()
    await resumed
    expect(api.start).toHaveBeenCalledOnce()
  })

  test('shows what has changed until the user agrees, and then asks no more, even if the start is refused', async () => {
    const news = { order_quantity_value: 1000 }
    for (const agrees of [false, true]) {
      const resumed = resume(news)
      expect((await confirmation()).news).toContain('下单数量')
      if (agrees) {
        api.start.mockRejectedValueOnce(new BusinessError({ statusCode: 200, data: { code: 1 } }))
        await agree()
      } else popups.confirmation.open = false
      await resumed
    }
    // The card is still the one from before.
    await resume(news)
    expect([popups.confirmation.open, api.start.mock.calls.length]).toEqual([false, 2])
    const later = resume({ order_quantity_value: 5000 })
    expect((await confirmation()).news).toContain('下单数量')
    popups.confirmation.open = false
    await later
  })

  test('runs again at once if only its name, profit and date are new', async () => {
    await resume({ name: 'New', total_realized_pnl: 12, updated_at: 'now' })
    expect(api.start).toHaveBeenCalledOnce()
  })
})

test.each([
  ['what a share of the balance came to when it was set', { initial_margin: 80 }, '80'],
  ['what it comes to now, where nobody has worked it out', {}, '50'],
])('a first run, which saves nothing, shows %s', async (_, data, amount) => {
  api.getDetail.mockResolvedValue({ code: 0, data: { ...row, ...data, id: 7 } })
  void actions.handleStrategyAction('start', normalizeStrategyCard({ id: 7, status: 'draft' }))
  expect((await confirmation()).form?.order).toMatchObject({ amount })
})

test.each([
  [{}, 'edit-strategy'],
  [{ engine: 'martingale' }, 'martingale-edit'],
  [grid, 'range-grid-edit'],
])('%j is edited in its own editor', async (data, editor) => {
  api.getDetail.mockResolvedValue({ code: 0, data })
  await actions.handleStrategyAction('edit', own)
  expect(open).toHaveBeenCalledExactlyOnceWith(`/pages/strategy/${editor}`, { id: '7', name: 'Mine' })
})

test('a running strategy is not deleted, another one after a question', async () => {
  const running = normalizeStrategyCard({ id: 8, status: 'active' })
  for (const [strategy, title] of [
    [running, 'assessment_question_pages_text10'],
    [own, 'strategy_index_pages_text100'],
  ] as const) {
    const done = actions.handleStrategyAction('delete', strategy)
    const asked = await vi.waitUntil(() => dialogs.questions[0])
    expect(asked.options.title).toBe(title)
    asked.answer(true)
    await done
  }
  expect(api.remove.mock.calls).toEqual([['7']])
  expect(changes).toEqual([{ id: '7', status: 'deleted' }])
})
