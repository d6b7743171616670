import { beforeEach, describe, expect, test, vi } from 'vitest'
import { readSurveyStartContext } from '@/account/survey'
import { emptyUserState } from '@/account/userState'
import { BusinessError } from '@/api/failure'
import { openLoginPage } from '@/api/loginPage'
import { clearTokens, storeTokens } from '@/api/session'
import { dialogs, toast } from '@/platform/dialogs'
import { open, switchTab } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { ensureSurveyCompleted } from '@/account/gates'
import { quickStartStrategy, startStrategyAfterSurvey } from './quickStart'

vi.mock('@/platform/pages', async (original) => ({
  ...(await original<typeof import('@/platform/pages')>()),
  open: vi.fn<typeof open>(),
  switchTab: vi.fn<typeof switchTab>(),
}))
vi.mock('@/api/loginPage', async (original) => ({
  ...(await original<typeof import('@/api/loginPage')>()),
  openLoginPage: vi.fn<typeof openLoginPage>(),
}))

/** The service: what it answers to each call, and what has been asked of it. */
const service = vi.hoisted(() => ({
  answers: {} as Record<string, unknown>,
  calls: [] as string[],
  bodies: [] as unknown[],
  serve: (method: string) => async (path: string, body: unknown) => {
    const call = `${method} ${path.replace('/api/v1/', '')}`
    service.calls.push(call)
    if (method !== 'GET') service.bodies.push(body)
    const data = service.answers[call]
    if (data === undefined || data instanceof Error) throw data ?? new Error(`no answer to ${call}`)
    return { code: 0, data }
  },
}))
vi.mock('@/api/client', async (original) => ({
  ...(await original<typeof import('@/api/client')>()),
  client: { get: service.serve('GET'), post: service.serve('POST'), put: service.serve('PUT') },
}))

const ACCOUNTS = 'GET exchange/accounts'
const SURVEY = 'GET survey/status'
const BALANCE = 'GET exchange/weex/usdt-balance'
const DETAIL = 'GET strategies/15'
const SAVE = 'PUT strategies/15'
const START = 'POST strategies/15/start'
const MINE = 'GET strategies/'

const strategy = {
  id: 15,
  name: 'Night trend',
  engine: 'pine',
  symbol: 'ETH/USDT',
  timeframe: '1h',
  leverage: 20,
  order_input_mode: 'quantity',
  order_quantity_unit: 'quote',
  order_quantity_percent: 25,
  take_profit_pct: 0,
  run_days: '[2,4]',
  labels: [{ id: '4', name: 'Steady' }],
}

/** The titles of the questions that came up, each answered as given. */
function answerQuestions(...answers: boolean[]): Promise<string[]> {
  return vi
    .waitUntil(() => dialogs.questions[0])
    .then(async ({ options, answer }) => {
      answer(answers[0] ?? false)
      const others = answers.length > 1 ? await answerQuestions(...answers.slice(1)) : []
      return [String(options.title), ...others]
    })
}

beforeEach(() => {
  vi.clearAllMocks()
  emptyUserState()
  storeTokens('token', 'refresh')
  toast('nothing')
  service.calls = []
  service.bodies = []
  service.answers = {
    [ACCOUNTS]: [{ id: 1, exchange: 'WEEX', is_active: true }],
    [SURVEY]: { can_start_strategy: true },
    [BALANCE]: { available: '200', total_usdt: '200' },
    [DETAIL]: strategy,
    [SAVE]: { id: 812, forked_from_id: 15, follow_summary: { win_rate_7d: 61.2 } },
    [START]: { id: 15 },
    [MINE]: [],
  }
})

test('a start passes every gate and saves the strategy with its own settings', async () => {
  const onSuccessData = vi.fn<(summary: object) => void>()
  expect(await quickStartStrategy({ strategyId: ' 15 ', onSuccessData })).toBe('ok')
  expect(service.calls).toEqual([ACCOUNTS, BALANCE, SURVEY, BALANCE, DETAIL, SAVE])
  expect(service.bodies).toMatchObject([
    {
      name: 'Night trend',
      engine: 'pine',
      symbol: 'ETH/USDT',
      leverage: 20,
      order_quantity_unit: 'quote',
      order_quantity_percent: 25,
      initial_margin: 50,
      take_profit_pct: 0,
      stop_loss_pct: 3,
      run_days: '[2,4]',
      label_ids: [4],
      accept_user_share_risk: true,
    },
  ])
  // The strategy says nothing of these: they stay as they are.
  for (const name of ['category_ids', 'filters_config', 'description', 'source'])
    expect(service.bodies[0]).not.toHaveProperty(name)
  expect(onSuccessData).toHaveBeenCalledWith({
    strategy_id: '812',
    strategy_name: 'Night trend',
    symbol: 'ETH/USDT',
    timeframe: '1h',
    win_rate_7d: 61.2,
  })
  expect(dialogs.loading).toBeNull()
  expect(storage.get('strategy.activeCategory')).toBe('mine')
  expect(switchTab).toHaveBeenCalledWith('/pages/strategy/personal-strategy')
})

describe('each gate stops the start by itself', () => {
  const weexExpired = new BusinessError({
    statusCode: 200,
    data: { code: 400, detail: { weex_code: '20005' } },
  })

  test.each([
    [
      'no account',
      { [ACCOUNTS]: [{ exchange_name: 'Bitget' }] },
      'need_weex',
      'utils_exchangegate_utils_text1',
    ],
    [
      'no live account',
      {
        [ACCOUNTS]: [
          { id: 1, status: 'REVOKED' },
          { id: 2, is_active: 0 },
        ],
      },
      'need_weex',
      'utils_exchangegate_utils_text1',
    ],
    ['an expired account', { [BALANCE]: weexExpired }, 'need_weex', 'utils_exchangegate_utils_text1'],
    ['no assessment', { [SURVEY]: { can_start_strategy: false } }, 'need_survey', 'survey_gate_pages_text1'],
    [
      'no money',
      { [BALANCE]: { available: 0 } },
      'need_balance',
      'strategy.detail.balanceBlock.depositTitle',
    ],
    [
      'money elsewhere',
      { [BALANCE]: { available: 0, total: 12.5 } },
      'need_balance',
      'strategy.detail.balanceBlock.transferTitle',
    ],
  ])('%s', async (_, answers, result, title) => {
    Object.assign(service.answers, answers)
    const titles = answerQuestions(false)
    expect(await quickStartStrategy({ strategyId: '15' })).toBe(result)
    expect(await titles).toEqual([title])
    expect(service.calls).not.toContain(DETAIL)
    expect([open, switchTab].some((leave) => vi.mocked(leave).mock.calls.length)).toBe(false)
  })

  test('signed out: nothing is asked of the service', async () => {
    clearTokens()
    expect(await quickStartStrategy({ strategyId: '15' })).toBe('need_weex')
    expect(openLoginPage).toHaveBeenCalledOnce()
    expect(service.calls).toEqual([])
  })

  test('a check that fails stops silently, and the next tap checks again', async () => {
    service.answers[ACCOUNTS] = new Error('no answer')
    expect(await quickStartStrategy({ strategyId: '15' })).toBe('need_weex')
    expect(dialogs.questions).toEqual([])
    service.answers[ACCOUNTS] = [{ id: 1 }]
    expect(await quickStartStrategy({ strategyId: '15' })).toBe('ok')
  })
})

test('what the service does not tell of the assessment holds nobody up', async () => {
  service.answers[SURVEY] = new Error('no answer')
  expect(await quickStartStrategy({ strategyId: '15' })).toBe('ok')
})

test('the assessment opens where the user is, and remembers the strategy until they leave', async () => {
  service.answers[SURVEY] = { can_start_strategy: false, next_required_stage: 'experience_strategy' }
  void answerQuestions(true)
  await quickStartStrategy({ strategyId: '15', fallbackName: 'Night' })
  const strategy = { strategyId: '15', strategyName: 'Night' }
  expect(open).toHaveBeenCalledWith('/pages/assessment/question', {
    stage: 'experience_strategy',
    origin: 'start_strategy',
    ...strategy,
  })
  expect(storage.get('survey-start-strategy-context')).toEqual(strategy)
  emptyUserState()
  expect(storage.get('survey-start-strategy-context')).toBeUndefined()
})

test('an assessment for the AI does not end in the start that was given up before', async () => {
  service.answers[SURVEY] = { can_start_strategy: false, is_completed: false }
  void answerQuestions(true, true)
  await quickStartStrategy({ strategyId: '15' })
  expect(await ensureSurveyCompleted()).toBe(false)
  expect(open).toHaveBeenLastCalledWith(
    '/pages/assessment/question',
    expect.objectContaining({ strategyId: '' }),
  )
  expect(readSurveyStartContext().strategyId).toBe('')
})

test('two taps start once', async () => {
  const [first, second] = await Promise.all([
    quickStartStrategy({ strategyId: '15' }),
    quickStartStrategy({ strategyId: '15' }),
  ])
  expect([first, second]).toEqual(['ok', 'busy'])
  expect(service.calls.filter((call) => call === SAVE)).toHaveLength(1)
})

const grid = { execution_model: 'range_grid_v1', symbols: {} }

test.each([
  ['an amount too small', { order_quantity_percent: 0.0000001 }, 'start-strategy?id=15&name=Night+trend'],
  [
    'a strategy that counts in coins, without a size,',
    { order_quantity_unit: 'base', order_quantity_percent: 0, position_count: 1 },
    'start-strategy?id=15&name=Night+trend',
  ],
  [
    'an amount of 0',
    { order_quantity_value: 0, order_quantity_percent: 0 },
    'start-strategy?id=15&name=Night+trend',
  ],
  ['a leverage of 0', { leverage: 0 }, 'start-strategy?id=15&name=Night+trend'],
  [
    'no running time',
    { run_time_start: '9:00', run_time_end: '09:00' },
    'start-strategy?id=15&name=Night+trend',
  ],
  ['a martingale', { engine: 'Martingale' }, 'martingale-edit?id=15&name=Night+trend&mode=start'],
  [
    'a range grid',
    { engine: 'martingale', martingale_config: grid },
    'range-grid-edit?strategyId=15&mode=start',
  ],
])('%s is set up by hand, and not saved', async (_, changes, page) => {
  service.answers[DETAIL] = { ...strategy, ...changes }
  expect(await quickStartStrategy({ strategyId: '15' })).toBe('need_wizard')
  expect(open).toHaveBeenCalledExactlyOnceWith(`/pages/strategy/${page}`)
  expect(service.bodies).toEqual([])
})

test('the amount of the configuration is the one that is traded', async () => {
  const config = { order_input_mode: 'quantity', order_quantity_unit: 'quote', order_quantity_value: 20 }
  service.answers[DETAIL] = { ...strategy, config: { ...config, order_quantity_percent: null } }
  expect(await quickStartStrategy({ strategyId: '15' })).toBe('ok')
  expect(service.bodies).toMatchObject([{ initial_margin: 20, order_quantity_percent: 0 }])
})

test.each([null, {}, 'text', { detail: 'Not found' }, { id: 15, name: 'Night trend' }])(
  'a reply of %j has no settings: nothing starts with the defaults',
  async (row) => {
    service.answers[DETAIL] = row
    expect(await quickStartStrategy({ strategyId: '15' })).toBe('error')
    expect([dialogs.toast?.text, service.bodies]).toEqual(['策略配置加载失败', []])
  },
)

test('a refused save is told in the words of the service', async () => {
  service.answers[SAVE] = new BusinessError({ statusCode: 200, data: { code: 1, msg: 'Quota used up' } })
  expect(await quickStartStrategy({ strategyId: '15' })).toBe('error')
  expect([dialogs.toast?.text, dialogs.loading]).toEqual(['Quota used up', null])
})

describe('after the assessment', () => {
  test('the user sees what will run, and is warned of another leverage', async () => {
    service.answers[MINE] = [
      { id: 15, symbol: 'ETHUSDT', leverage: 5 },
      { id: 16, symbol: 'ETHUSDT', leverage: '20X' },
      { id: 19, symbol: 'ETH/USDT', leverage: '20.0' },
      { id: 20, symbol: 'ETH/USDC', leverage: 5 },
      { id: 17, coin: 'ethusdt', leverage: '10x', name: 'Day trend' },
      { id: 18, symbol: 'BTC/USDT', leverage: 10 },
    ]
    const start = startStrategyAfterSurvey({ strategyId: '15' })
    const settings = await vi.waitUntil(() => dialogs.questions[0])
    expect(settings.options.content).toBe(
      '策略：Night trend\n交易对：ETH/USDT\n周期：1h\n交易模式：逐仓分仓\n杠杆：20x\n开仓方式：按百分比\n下单比例：25%\n下单数量：50 USDT',
    )
    settings.answer(true)
    const warning = await vi.waitUntil(() => dialogs.questions[0])
    expect(warning.options.content).toContain('（ETH/USDT）不同杠杆的运行中策略：「Day trend」(10x)。')
    warning.answer(false)
    expect(await start).toBe('error')
    expect(service.bodies).toEqual([])
  })

  test.each([
    ['a copy runs already', { id: 812, forked_from_id: 15 }, [SAVE], '812'],
    ['the strategy itself is started', { id: 15 }, [SAVE, START], '15'],
  ])('%s, and the strategy tab tells of it', async (_, saved, calls, id) => {
    service.answers[SAVE] = saved
    void answerQuestions(true)
    expect(await startStrategyAfterSurvey({ strategyId: '15' })).toBe('ok')
    expect(service.calls.filter((call) => !call.startsWith('GET'))).toEqual(calls)
    expect(service.bodies[0]).toMatchObject({ accept_user_share_risk: true })
    expect(storage.get('strategy.startSuccessPending')).toMatchObject({ strategy_id: id })
    expect(switchTab).toHaveBeenCalledWith('/pages/strategy/index')
  })
})
