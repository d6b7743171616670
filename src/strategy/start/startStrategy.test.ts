import { describe, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { ensureSurveyCompleted } from '@/account/gates'
import { readSurveyStartContext } from '@/account/survey'
import { forgetWeexBalance } from '@/account/weexBalance'
import { BusinessError, ReplyError } from '@/api/failure'
import { openLoginPage } from '@/api/loginPage'
import { clearTokens } from '@/api/session'
import { dialogs } from '@/platform/dialogs'
import { fakePage } from '@/platform/__mocks__/pages'
import { open } from '@/platform/pages'
import { replaceUserInfo } from '@/session/userInfo'
import { useExchangeStore } from '@/session/venue'
import { noteAccess } from '@/strategy/record/accessCode'
import { whileBusy } from '@/strategy/record/busyCards'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { service } from './fakeService'
import {
  ACCOUNTS,
  actions,
  agree,
  answerQuestions,
  BALANCE,
  CAMPAIGN,
  confirmation,
  DETAIL,
  MINE,
  PAIRS,
  popups,
  REDEEM,
  row,
  SAVE,
  saves,
  STATUS,
  SURVEY,
  tap,
  tapOnPage,
} from './startFixture'

vi.mock('@/platform/pages')
vi.mock('@/api/loginPage', async (original) => ({
  ...(await original<typeof import('@/api/loginPage')>()),
  openLoginPage: vi.fn<typeof openLoginPage>(),
}))
vi.mock('@/api/client', async (original) => ({
  ...(await original<typeof import('@/api/client')>()),
  client: (await import('./fakeService')).client,
}))

const invited = { ...row, source: 'user', user_id: 9, marketplace_access: 'public_invite' }

/** A start of the strategy would cost the user the right to join. */
const atStake = {
  campaign: { code: 'first', status: 'active' },
  strategies: [{ strategy_id: 15 }],
  me: { can_enroll: true },
}

const weexExpired = new BusinessError({
  statusCode: 200,
  data: { code: 400, detail: { weex_code: '20005' } },
})

test('a start passes every gate once and saves the strategy with its own settings', async () => {
  // As the tabs do it, unless the user comes from a link.
  await useExchangeStore().ensureProfileSynced()
  service.calls.length = 0
  const done = tap()
  await agree()
  await done
  const gates = [CAMPAIGN, ACCOUNTS, BALANCE, DETAIL, PAIRS, SURVEY, MINE]
  expect(service.calls).toEqual([...gates, DETAIL, STATUS, SAVE])
  expect(service.bodies).toMatchObject([
    {
      name: 'Night trend',
      engine: 'pine',
      symbol: 'ETH/USDT',
      leverage: 20,
      order_quantity_unit: 'quote',
      order_quantity_percent: 25,
      initial_margin: 50,
      run_days: '[2,4]',
      label_ids: [4],
      accept_user_share_risk: true,
    },
  ])
  // The strategy says nothing about these, so they stay as they are.
  for (const name of ['category_ids', 'filters_config', 'description', 'source'])
    expect(service.bodies[0]).not.toHaveProperty(name)
  expect(popups.summary.value).toEqual({
    strategy_id: '812',
    strategy_name: 'Night trend',
    symbol: 'ETH/USDT',
    timeframe: '1h',
    win_rate_7d: 61.2,
    return_7d: null,
    results_note: '3x 杠杆回测',
  })
  expect(dialogs.loading).toBeNull()
})

describe('before the settings show, a start stops', () => {
  test.each([
    ['without an account', { [ACCOUNTS]: [{ exchange_name: 'Bitget' }] }, 'utils_exchangegate_utils_text1'],
    [
      'without a live account',
      {
        [ACCOUNTS]: [
          { id: 1, status: 'REVOKED' },
          { id: 2, is_active: 0 },
        ],
      },
      'mine_index_pages_text58',
    ],
    ['with an expired account', { [BALANCE]: weexExpired }, 'mine_index_pages_text58'],
    ['without money', { [BALANCE]: { available: 0 } }, 'strategy.detail.balanceBlock.depositTitle'],
    [
      'with the money elsewhere',
      { [BALANCE]: { available: 0, total: 12.5 } },
      'strategy.detail.balanceBlock.transferTitle',
    ],
  ])('%s', async (_, answers, title) => {
    Object.assign(service.answers, answers)
    const titles = answerQuestions(false)
    await tapOnPage()
    expect(await titles).toEqual([title])
    expect([service.calls.includes(DETAIL), popups.confirmation.open]).toEqual([false, false])
  })

  test('with the guide, and with the login before anything is asked of the service', async () => {
    replaceUserInfo({ id: 7, strategy_guide_completed: false })
    await tapOnPage()
    expect(open).toHaveBeenCalledExactlyOnceWith('/pages/strategy/guide')
    service.calls = []
    clearTokens()
    await tap()
    expect(openLoginPage).toHaveBeenCalledOnce()
    expect(service.calls).toEqual([])
  })

  test('silently when a check fails, and the next tap checks again', async () => {
    service.answers[ACCOUNTS] = new Error('no answer')
    await tap()
    expect(dialogs.questions).toEqual([])
    service.answers[ACCOUNTS] = [{ id: 1 }]
    void tap()
    expect(await confirmation()).toBeTruthy()
  })

  test.each([null, {}, 'text', { detail: 'Not found' }, { id: 15, name: 'Night trend' }])(
    'with a reply of %j, which has no settings',
    async (reply) => {
      service.answers[DETAIL] = reply
      await tap()
      expect([dialogs.toast?.text, popups.confirmation.open]).toEqual(['策略配置加载失败', false])
    },
  )
})

test('from a card, the settings show before the guide and money are asked for, and what a share comes to before it starts', async () => {
  replaceUserInfo({ id: 7, strategy_guide_completed: false })
  service.answers[BALANCE] = { available: 0 }
  const done = tap()
  expect((await confirmation()).form!.order).toMatchObject({ percent: '25', amount: '' })
  expect(open).not.toHaveBeenCalled()
  expect(await agree()).toBe(false)
  expect(open).toHaveBeenCalledExactlyOnceWith('/pages/strategy/guide')

  replaceUserInfo({ id: 7, strategy_guide_completed: true })
  const titles = answerQuestions(true)
  expect(await agree()).toBe(false)
  expect(await titles).toEqual(['strategy.detail.balanceBlock.depositTitle'])

  service.answers[BALANCE] = { available: 200 }
  expect(await agree()).toBe(false)
  const plan = await confirmation()
  expect([plan.form!.order.amount, plan.news]).toEqual(['50', expect.stringContaining('尚未启动')])
  expect(saves()).toBe(0)
  expect(await agree()).toBe(true)
  await done
  expect(service.bodies).toMatchObject([{ initial_margin: 50, order_quantity_percent: 25 }])
})

test('who comes back from elsewhere sees what a share comes to by now, and that starts', async () => {
  void tap()
  expect((await confirmation()).form!.order.amount).toBe('50')
  fakePage.visible.value = false
  service.answers[BALANCE] = { available: 400 }
  forgetWeexBalance()
  fakePage.visible.value = true
  await vi.waitUntil(() => popups.confirmation.plan?.form?.order.amount === '100')
  expect(await agree()).toBe(true)
  expect(service.bodies).toMatchObject([{ initial_margin: 100 }])
})

test('while one card starts, a tap on another starts nothing', async () => {
  service.answers['GET strategies/16'] = { ...row, id: 16 }
  void tap()
  void tap({ ...row, id: 16 })
  expect(await agree()).toBe(true)
  expect(service.calls.filter((call) => call.includes('strategies/16'))).toEqual([])
})

test.each([
  ['authorisation ends', weexExpired, [{ id: 1, is_active: 0 }], 'mine_index_pages_text58'],
  [
    'account is unlinked on another phone',
    new BusinessError({ statusCode: 200, data: { code: 10010 } }),
    [],
    'utils_exchangegate_utils_text1',
  ],
])('whose %s while he confirms can connect again, and the confirmation waits', async (_, ...given) => {
  const [refusal, accounts, title] = given
  void tap()
  await confirmation()
  Object.assign(service.answers, { [SAVE]: refusal, [ACCOUNTS]: accounts })
  const titles = answerQuestions(false)
  expect(await agree()).toBe(false)
  expect(await titles).toEqual([title])
})

test('whose strategy is deleted while he confirms has nothing left to confirm', async () => {
  service.answers[DETAIL] = new Set([row, new ReplyError({ statusCode: 404, data: {} })])
  const done = tap()
  await agree()
  await done
  expect([popups.confirmation.open, dialogs.toast?.text]).toEqual([
    false,
    '该策略已不存在，可能已被删除或下架',
  ])
})

test("another user's strategy asks about its risk and for its code, each once", async () => {
  service.answers[DETAIL] = invited
  const risky = { ...invited, risk_level_override: 'high', tags: '低频' }
  const first = tap(risky)
  await vi.waitUntil(() => popups.risk.asking.value)
  popups.risk.accept()
  await vi.waitUntil(() => popups.access.open)
  popups.access.code = 'Harbour7'
  await popups.access.redeem()

  await confirmation()
  popups.confirmation.open = false
  await first
  void tap(risky)
  expect(await agree()).toBe(true)
  expect(service.calls.filter((call) => call === REDEEM)).toHaveLength(1)
  expect(service.bodies.at(-1)).toMatchObject({ accept_user_share_risk: true })
})

const startOwn = (own: object) => actions.handleStrategyAction('start', normalizeStrategyCard(own))

test('a copy that has never run asks about the campaign of its original, and one that has run does not', async () => {
  service.answers[CAMPAIGN] = atStake
  const copy = { ...row, id: 812, template_id: 15, status: 'paused' }
  Object.assign(service.answers, {
    'GET strategies/812': copy,
    'GET strategies/812/status': copy,
    'POST strategies/812/start': {},
  })
  await startOwn(copy)
  expect(service.calls).toContain('POST strategies/812/start')
  expect(service.calls).not.toContain(CAMPAIGN)
  void startOwn({ ...copy, status: 'draft' })
  await vi.waitUntil(() => popups.campaign.open.value)
})

test.each([
  ['with a position resumes, because its signals have to close that', [{ side: 'long', quantity: 0.1 }], []],
  ['without a position needs some first', [], ['strategy.detail.balanceBlock.depositTitle']],
])('without money, a paused strategy %s', async (_, items, questions) => {
  const own = { ...row, id: 812, status: 'paused', user_run_status: 'paused' }
  Object.assign(service.answers, {
    [BALANCE]: { available: 0 },
    'GET strategies/812': own,
    'GET strategies/812/performance': { position: { items }, summary: {} },
    'POST strategies/812/start': {},
  })
  const answered = answerQuestions(...questions.map(() => true))
  await startOwn(own)
  expect(await answered).toEqual(questions)
  expect(service.calls.includes('POST strategies/812/start')).toBe(!questions.length)
})

const refusedAccess = (data: object) => new BusinessError({ statusCode: 200, data })

const free = { ...invited, marketplace_access: 'public_free' }

test.each([
  ['the settings', invited, DETAIL, refusedAccess({ code: 20004, msg: 'No permission' })],
  ['the start', invited, SAVE, refusedAccess({ code: 400, msg: '该策略需要访问码' })],
  ['the start of a free one', free, SAVE, refusedAccess({ code: 20004, msg: 'No permission' })],
])('whose access ends before %s enters a code, and the start goes on', async (_, shared, call, refusal) => {
  noteAccess('15')
  Object.assign(service.answers, { [DETAIL]: shared, [call]: new Set([refusal, service.answers[call]]) })
  const done = tap(shared)
  if (call === SAVE) {
    await confirmation()
    popups.confirmation.choose('start')
  }
  await vi.waitUntil(() => popups.access.open)
  popups.access.code = 'Harbour7'
  await popups.access.redeem()
  if (call === DETAIL) await agree()
  await done
  expect(popups.summary.value).toMatchObject({ strategy_id: '812' })
})

const grid = { execution_model: 'range_grid_v1', symbols: {} }
const byHand = 'start-strategy?id=15&name=Night+trend'

test.each([
  ['an amount too small', { order_quantity_percent: 0.0000001 }, byHand],
  [
    'a strategy that counts in coins, without a size,',
    { order_quantity_unit: 'base', order_quantity_percent: 0, position_count: 1 },
    byHand,
  ],
  ['an amount of 0', { order_quantity_value: 0, order_quantity_percent: 0 }, byHand],
  ['a leverage of 0', { leverage: 0 }, byHand],
  ['no running time', { run_time_start: '9:00', run_time_end: '09:00' }, byHand],
  ['a martingale', { engine: 'Martingale' }, 'martingale-edit?id=15&name=Night+trend&mode=start'],
  [
    'a range grid',
    { engine: 'martingale', martingale_config: grid },
    'range-grid-edit?strategyId=15&mode=start',
  ],
])('%s is set up by hand', async (_, changes, editor) => {
  service.answers[DETAIL] = { ...row, ...changes }
  const done = tap()
  expect((await confirmation()).start).toBeUndefined()
  popups.confirmation.choose('editor')
  await done
  expect(open).toHaveBeenCalledExactlyOnceWith(`/pages/strategy/${editor}`)
  expect(service.bodies).toEqual([])
})

test('the amount of the configuration is the one that is traded', async () => {
  const config = { order_input_mode: 'quantity', order_quantity_unit: 'quote', order_quantity_value: 20 }
  service.answers[DETAIL] = { ...row, config: { ...config, order_quantity_percent: null } }
  void tap()
  await agree()
  expect(service.bodies).toMatchObject([{ initial_margin: 20, order_quantity_percent: 0 }])
})

/** An answer that comes once it is given. */
function late() {
  let resolve!: (answer: unknown) => void
  const promise = new Promise<unknown>((done) => (resolve = done))
  return { promise, resolve }
}

describe('whoever does not want to wait any longer', () => {
  test('closes the question, and nothing that has not been sent is sent later', async () => {
    const survey = late()
    service.answers[SURVEY] = survey.promise
    const done = tap()
    await confirmation()
    popups.confirmation.choose('start')
    await vi.waitUntil(() => service.calls.includes(SURVEY))
    popups.confirmation.open = false
    await done
    expect([dialogs.toast?.text, actions.isBusy(normalizeStrategyCard(row))]).toEqual([
      'bg_start_called_off',
      false,
    ])
    const before = service.calls.length
    survey.resolve({ can_start_strategy: false })
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect([service.calls.length, dialogs.questions.length]).toEqual([before, 0])
  })

  test('is not asked about the campaign any more', async () => {
    const campaign = late()
    service.answers[CAMPAIGN] = campaign.promise
    const done = tap()
    await confirmation()
    popups.confirmation.choose('start')
    await vi.waitUntil(() => service.calls.includes(MINE))
    await new Promise((resolve) => setTimeout(resolve, 20))
    popups.confirmation.open = false
    await done
    campaign.resolve(atStake)
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect(popups.campaign.open.value).toBe(false)
  })

  test('is not asked for a new code any more', async () => {
    noteAccess('15')
    const look = late()
    Object.assign(service.answers, { [DETAIL]: new Set([invited, look.promise]) })
    const done = tap(invited)
    await confirmation()
    popups.confirmation.choose('start')
    await vi.waitUntil(() => service.calls.filter((call) => call === DETAIL).length === 2)
    popups.confirmation.open = false
    await done
    look.resolve(refusedAccess({ code: 20004, msg: 'No permission' }))
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect(popups.access.open).toBe(false)
  })

  test('closes what has been sent, can start something else, and is told the result', async () => {
    const answer = late()
    service.answers[SAVE] = answer.promise
    const done = tap()
    await confirmation()
    popups.confirmation.choose('start')
    await vi.waitUntil(() => saves())
    popups.confirmation.open = false
    await nextTick()
    expect([dialogs.toast?.text, actions.isBusy(normalizeStrategyCard(row))]).toEqual(['nothing', true])

    service.answers['GET strategies/16'] = { ...row, id: 16, name: 'Day trend' }
    void tap({ ...row, id: 16, name: 'Day trend' })
    await vi.waitUntil(() => popups.confirmation.open)
    answer.resolve({ id: 812 })
    await done
    expect([dialogs.toast?.text, popups.succeeded.value, popups.confirmation.open]).toEqual([
      '「Night trend」已启动',
      false,
      true,
    ])
  })

  test('closes what a strategy holds, and then it does not resume', async () => {
    const own = normalizeStrategyCard({ ...row, id: 812, status: 'paused', user_run_status: 'paused' })
    const survey = late()
    Object.assign(service.answers, { [SURVEY]: survey.promise, 'GET strategies/812': own.row })
    vi.useFakeTimers({ toFake: ['Date'] })
    const resumed = actions.handleStrategyAction('start', own)
    await vi.waitUntil(() => service.calls.includes(SURVEY))
    const close = vi.fn<() => Promise<void>>(async () => {})
    await whileBusy(own, close, 'close')
    vi.setSystemTime(Date.now() + 5000)
    await whileBusy(own, close, 'close')
    await resumed
    vi.useRealTimers()
    survey.resolve({ can_start_strategy: true })
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect(close).toHaveBeenCalledOnce()
    expect(service.calls).not.toContain('POST strategies/812/start')
  })

  test.each([
    [
      'gets through after that, which he has to know',
      'active',
      [expect.stringContaining('在全部平仓之后才生效')],
    ],
    ['had got through before, of which he needs no word', 'paused', []],
  ])('closes everything while a start hangs: it %s', async (_, status, question) => {
    const own = normalizeStrategyCard({ ...row, id: 812, status: 'paused', user_run_status: 'paused' })
    const started = late()
    await import('./ownDeeds')
    Object.assign(service.answers, {
      'GET strategies/812': own.row,
      'POST strategies/812/start': started.promise,
      'POST strategies/812/close-positions': { closed: false, paused: true },
    })
    vi.useFakeTimers({ toFake: ['Date'] })
    const resumed = actions.handleStrategyAction('start', own)
    await vi.waitUntil(() => service.calls.includes('POST strategies/812/start'))
    vi.setSystemTime(Date.now() + 5000)
    const closed = actions.handleStrategyAction('close', own)
    void answerQuestions(true)
    await closed
    vi.useRealTimers()
    const told = dialogs.toast?.text
    service.answers['GET strategies/812'] = { ...row, id: 812, status, user_run_status: status }
    started.resolve({ id: 812 })
    await resumed
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect(dialogs.questions.map(({ options }) => options.content)).toEqual(question)
    expect(dialogs.toast?.text).toBe(told)
  })
})

describe('on the last tap', () => {
  test('the assessment comes first, remembers the strategy, and leaves the confirmation open', async () => {
    service.answers[SURVEY] = { can_start_strategy: false, next_required_stage: 'experience_strategy' }
    void tap()
    void answerQuestions(true)
    expect(await agree()).toBe(false)
    const strategy = { strategyId: '15', strategyName: 'Night trend' }
    expect(open).toHaveBeenCalledWith('/pages/assessment/question', {
      stage: 'experience_strategy',
      origin: 'start_strategy',
      ...strategy,
    })
    expect(readSurveyStartContext()).toEqual(strategy)
    expect([popups.confirmation.open, saves()]).toEqual([true, 0])

    // An assessment for the AI doesn't continue with this start.
    void answerQuestions(true)
    expect(await ensureSurveyCompleted()).toBe(false)
    expect(readSurveyStartContext().strategyId).toBe('')

    service.answers[SURVEY] = { can_start_strategy: true }
    expect(await agree()).toBe(true)
  })

  test('what the service does not tell of the assessment holds nobody up', async () => {
    service.answers[SURVEY] = new Error('no answer')
    void tap()
    expect(await agree()).toBe(true)
  })

  test('another leverage on the same pair is told', async () => {
    service.answers[MINE] = [
      { id: 15, symbol: 'ETHUSDT', leverage: 5 },
      { id: 16, symbol: 'ETHUSDT', leverage: '20X' },
      { id: 19, symbol: 'ETH/USDT', leverage: '20.0' },
      { id: 20, symbol: 'ETH/USDC', leverage: 5 },
      { id: 17, coin: 'ethusdt', leverage: '10x', name: 'Day trend' },
      { id: 18, symbol: 'BTC/USDT', leverage: 10 },
    ]
    void tap()
    const started = agree()
    const warning = await vi.waitUntil(() => dialogs.questions[0])
    expect(warning.options.content).toContain('（ETH/USDT）不同杠杆的运行中策略：「Day trend」(10x)。')
    warning.answer(false)
    expect(await started).toBe(false)
    expect(saves()).toBe(0)
  })

  test('two taps start once', async () => {
    void tap()
    await confirmation()
    await Promise.all([agree(), agree()])
    expect(saves()).toBe(1)
  })
})
