import { beforeEach, describe, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { bitgetApi } from '@/api/bitget'
import { BusinessError, NetworkError } from '@/api/failure'
import { storeTokens } from '@/api/session'
import { $tr } from '@/locale'
import { dialogs, toast } from '@/platform/dialogs'
import { actions } from '../config/sampleRecord'
import { NEVER_RUN, runOf } from '../runs'
import { isBeingClosed } from './closing'
import { readInstance, tradingScope } from './instance'
import { tellInstanceEdit } from './instanceChanges'
import { allowedActions, isInstanceBusy, runInstanceAction } from './instanceActions'
import { startQuestions } from './startQuestions'

vi.mock('@/api/bitget')

const api = vi.mocked(bitgetApi)
const instance = (more: object = {}) =>
  readInstance({ instance_id: 'i1', credential_id: 7, bg_strategy_id: 's1', status: 'paused', ...more })
const refusal = (data: object, msg = 'refused') =>
  new BusinessError({ statusCode: 200, data: { code: 400, msg, data } })
const lost = new NetworkError('no answer')

const detail = (more: object) => ({
  code: 0,
  data: { instance_id: 'i1', credential_id: 7, symbol: 'BTCUSDT', ...more },
})

/** How it stands each time that it is read. */
function stands(...records: object[]) {
  for (const record of records) api.getInstanceDetail.mockResolvedValueOnce(detail(record))
}

const main = { credential_id: 7, label: 'Main', is_current: true }
const second = { credential_id: '8', label: 'Second', is_current: false }
const options = (data: object) => ({ code: 0, data: { accounts_readable: true, accounts: [main], ...data } })

/** The questions during an action, answered as given: yes, no, or which choice. Without an answer, yes. */
async function asked(run: Promise<boolean>, ...answers: (boolean | number)[]): Promise<string[]> {
  const read: string[] = []
  let isOver = false
  void run.finally(() => (isOver = true))
  await vi.waitUntil(() => {
    const [question] = dialogs.questions
    const [choice] = dialogs.choices
    const start = startQuestions.find(({ isStarting }) => !isStarting)
    if (start) {
      read.push(`${start.seen ? 'changed' : 'first'} ${tradingScope(start.instance)}`)
      if (answers.shift() === false) start.close()
      else void start.start()
    } else if (question) {
      read.push(question.options.content ?? '')
      question.answer(answers.shift() !== false)
    } else if (choice) {
      read.push(choice.items.join(' | '))
      const answer = answers.shift()
      choice.answer(typeof answer === 'number' ? answer : null)
    }
    return isOver
  })
  return read
}

beforeEach(() => {
  vi.resetAllMocks()
  emptyUserState()
  toast('nothing')
  api.getInstanceStartOptions.mockResolvedValue(options({ current_credential_id: 7 }))
  api.getInstanceDetail.mockResolvedValue(detail({ status: 'paused' }))
  api.getPositions.mockResolvedValue({ code: 0, data: { items: [] } })
  api.getAccounts.mockResolvedValue({ code: 0, data: { items: [main, second] } })
})

test.each([
  ['created', '', ['start', 'delete']],
  ['enabled', '', ['pause', 'closePositions']],
  [' Paused ', 'REQUESTED', ['resume', 'delete']],
  ['stopped', 'done', ['closePositions', 'delete']],
  ['stopping', '', []],
  ['deleting', '', []],
  ['archived', '', ['delete']],
])('%s, with its close-all "%s", offers %j', (status, flatten_state, actions) => {
  expect(allowedActions(instance({ status, flatten_state }))).toEqual(actions)
})

test.each([
  ['the only account', {}, [], [], { credential_id: 7 }],
  ['accounts that cannot be read', { accounts_readable: false, accounts: [main, second] }, [], [], {}],
  [
    'another account beside it',
    { accounts: [main, second], default_credential_id: 8 },
    [],
    [],
    { credential_id: 7 },
  ],
  [
    'a choice to make',
    { accounts: [second, main], selection_required: true },
    [1],
    ['Main（当前） | Second'],
    { credential_id: '8' },
  ],
  ['no account at all', { accounts: [], note: 'Bind one' }, [false], ['Bind one'], null],
  [
    'a switch that is not allowed',
    { switch_blocked_reason: 'Not now', selection_required: true },
    [],
    ['Not now'],
    null,
  ],
  [
    'an account that is gone',
    { accounts: [second], default_credential_id: 8 },
    [true],
    [expect.stringContaining('Second')],
    { credential_id: '8' },
  ],
  [
    'lots left on the old account',
    {
      accounts: [main, second],
      switch_requires_confirmation: true,
      pending_lots: ['A', 'B', 'C', 'D'].map((symbol) => ({ symbol, pos_side: 'LONG', open_qty: '1' })),
    },
    [true],
    [expect.stringMatching(/Second.*4.*（A 做多 1、B 做多 1、C 做多 1）/)],
    { credential_id: '8', force: true },
  ],
])('a start with %s', async (_, data, answers, read, body) => {
  api.getInstanceStartOptions.mockResolvedValue(options(data))
  expect(await asked(runInstanceAction('resume', instance()), ...answers)).toEqual(read)
  expect(api.resumeInstance.mock.calls).toEqual(body ? [['i1', body]] : [])
  expect(runOf('s1').status).toBe(body ? 'active' : 'never')
})

describe('right before a start, the record is read again', () => {
  const seen = { leverage: 3, fixed_margin_usdt: '300' }

  test('a first start shows the settings, and shows them again if they have changed since', async () => {
    const risky = { status: 'created', leverage: 50, fixed_margin_usdt: '3000' }
    stands({ status: 'created', ...seen }, risky, risky)
    const start = runInstanceAction('start', instance({ status: 'created' }))
    expect(await asked(start)).toEqual(['first BTC/USDT · 3x', 'changed BTC/USDT · 50x'])
    expect(api.startInstance).toHaveBeenCalledOnce()
  })

  test.each([
    ['with other settings', { leverage: 50 }, 'changed BTC/USDT · 50x'],
    ['on another account', { credential_id: 8 }, 'changed BTC/USDT · 3x'],
  ])('a strategy that is now %s is not resumed before the user has seen that', async (_, change, read) => {
    stands({ status: 'paused', ...seen, ...change })
    expect(await asked(runInstanceAction('resume', instance(seen)), false)).toEqual([read])
    expect(api.resumeInstance).not.toHaveBeenCalled()
  })

  test.each([
    ['its card leaves out', {}, []],
    [
      'its card leaves out, and another phone has changed',
      { fixed_margin_usdt: '3000' },
      ['changed BTC/USDT · 3x'],
    ],
    [
      'is long, and another phone has changed',
      { position_actions: actions({ exit: {} }) },
      ['changed BTC/USDT · 3x'],
    ],
  ])('of what the user has once seen, he hears again of what %s', async (_, change, read) => {
    const known = { status: 'paused', ...seen, position_actions: actions() }
    tellInstanceEdit(instance(known))
    stands({ ...known, ...change })
    expect(await asked(runInstanceAction('resume', instance({ leverage: 3 })), false)).toEqual(read)
  })

  test('the account that the user has just chosen needs no other question', async () => {
    api.getInstanceStartOptions.mockResolvedValue(
      options({ accounts: [main, second], selection_required: true }),
    )
    stands({ status: 'paused', ...seen, credential_id: 9 })
    expect(await asked(runInstanceAction('resume', instance(seen)), 1)).toHaveLength(1)
    expect(api.resumeInstance).toHaveBeenCalledExactlyOnceWith('i1', { credential_id: '8' })
  })

  test.each([
    ['runs', { status: 'enabled' }, true, 'strategy_start_running', 'active'],
    ['has stopped', { status: 'stopped' }, false, '状态刚刚在别处变为“已停止”，没有启动。', 'stopped'],
  ])('a strategy that %s by now is told as that', async (_, record, runs, text, run) => {
    stands(record)
    expect(await runInstanceAction('resume', instance())).toBe(runs)
    expect([api.resumeInstance.mock.calls, dialogs.toast?.text, runOf('s1').status]).toEqual([[], text, run])
  })

  test('nothing starts if it can not be read, and the next tap tries again', async () => {
    api.getInstanceDetail.mockRejectedValueOnce(lost)
    expect(await runInstanceAction('resume', instance())).toBe(false)
    expect([api.resumeInstance.mock.calls, dialogs.toast?.text]).toEqual([[], 'no answer'])
    expect(await runInstanceAction('resume', instance())).toBe(true)
  })
})

test('nothing starts for the next user', async () => {
  api.getInstanceStartOptions.mockImplementation(async () => {
    storeTokens('next', '')
    return options({ current_credential_id: 7 })
  })
  expect(await runInstanceAction('resume', instance())).toBe(false)
  expect(api.resumeInstance).not.toHaveBeenCalled()
  expect(dialogs.toast?.text).toBe('nothing')
})

test('a start that is refused over its account is sent once more, as the user decides', async () => {
  api.startInstance.mockRejectedValue(
    refusal({ reason: 'account_selection_required', accounts: [main, second] }),
  )
  api.getInstanceDetail.mockResolvedValue(detail({ status: 'created' }))
  expect(
    await asked(runInstanceAction('start', instance({ status: 'created' })), true, 1, false),
  ).toHaveLength(3)
  expect(api.startInstance.mock.calls).toEqual([
    ['i1', { credential_id: 7 }],
    ['i1', { credential_id: '8' }],
  ])
  expect(dialogs.toast?.text).toBe('refused')
})

describe('while the settings wait for a yes', () => {
  const created = { status: 'created' }
  const ask = async () => {
    const start = runInstanceAction('start', instance(created))
    return { start, question: await vi.waitUntil(() => startQuestions[0]!) }
  }
  beforeEach(() => void api.getInstanceDetail.mockResolvedValue(detail(created)))

  test.each([
    ['started', 'enabled', true],
    ['stopped', 'stopped', false],
  ])('they go once another phone has %s the strategy', async (_, status, runs) => {
    const { start, question } = await ask()
    stands({ status })
    void question.start()
    expect(await start).toBe(runs)
    expect([startQuestions.length, api.startInstance.mock.calls, runOf('s1').status]).toEqual([
      0,
      [],
      runs ? 'active' : 'stopped',
    ])
  })

  test('they stay after a lost answer, and the next yes starts it, even after another login', async () => {
    api.startInstance.mockRejectedValueOnce(lost)
    const { start, question } = await ask()
    void question.start()
    expect([question.isStarting, isInstanceBusy('i1', 'start')]).toEqual([true, true])
    await vi.waitUntil(() => !question.isStarting)
    expect([startQuestions[0], dialogs.toast?.text]).toEqual([question, 'bg_action_unanswered'])
    storeTokens('again', '')
    void question.start()
    expect(await start).toBe(true)
    expect([startQuestions.length, api.startInstance.mock.calls.length]).toEqual([0, 2])
  })

  test('they go with their user, and what was on its way is not told to the next', async () => {
    const { start, question } = await ask()
    api.startInstance.mockImplementation(async () => {
      storeTokens('next', '')
      emptyUserState()
    })
    void question.start()
    expect(await start).toBe(false)
    await vi.waitUntil(() => !question.isStarting)
    expect([startQuestions.length, dialogs.toast?.text, runOf('s1').status]).toEqual([0, 'nothing', 'never'])
  })
})

test('a second tap starts nothing twice, and a start whose answer is lost is found', async () => {
  stands({ status: 'paused' }, { status: 'enabled' })
  api.resumeInstance.mockRejectedValue(lost)
  const taps = [runInstanceAction('resume', instance()), runInstanceAction('resume', instance())]
  expect(await Promise.all(taps)).toEqual([true, false])
  expect(api.resumeInstance).toHaveBeenCalledOnce()
  expect(dialogs.toast?.text).toBe('mine_index_pages_bitgetActionResumeDone')
})

test('an account that is gone is explained, and what to do then', async () => {
  for (const call of [api.pauseInstance, api.closePositions])
    call.mockRejectedValue(refusal({}, '账户已失效'))
  api.getInstanceDetail.mockResolvedValue(detail({ status: 'enabled' }))
  const running = instance({ status: 'enabled' })
  expect(await asked(runInstanceAction('pause', running))).toEqual([
    'mine_index_pages_bitgetCredentialUnavailableGuide',
  ])
  expect(await asked(runInstanceAction('closePositions', running))).toContain('bg_open_no_account')
})

test.each([
  ['paused', 'mine_index_pages_bitgetActionPauseDone', 'paused'],
  ['enabled', 'bg_action_unanswered', 'never'],
])('after a lost answer to a pause, an instance that is %s', async (status, text, run) => {
  api.pauseInstance.mockRejectedValue(lost)
  api.getInstanceDetail.mockResolvedValue({ code: 0, data: { instance_id: 'i1', status } })
  await runInstanceAction('pause', instance({ status: 'enabled' }))
  expect(dialogs.toast?.text).toBe(text)
  expect(runOf('s1').status).toBe(run)
})

test('only what has stopped is deleted, and nobody is offered its run any more', async () => {
  await runInstanceAction('delete', instance({ status: 'enabled' }))
  expect(api.removeInstance).not.toHaveBeenCalled()

  api.removeInstance.mockImplementation(async () => {
    api.getInstanceDetail.mockRejectedValue(new BusinessError({ statusCode: 200, data: { code: 404 } }))
    throw lost
  })
  await asked(runInstanceAction('delete', instance()))
  expect(dialogs.toast?.text).toBe('mine_index_pages_bitgetActionDeleteDone')
  expect(runOf('s1')).toEqual(NEVER_RUN)
})

const held = {
  symbol: 'BTCUSDT',
  pos_side: 'LONG',
  quantity: '0.05',
  avg_price: '80000',
  contributors: [{ instance_id: 'i1' }],
}

const nobodys = { ...held, contributors: [] }

test.each([
  ['its position', { 7: [held], 8: [nobodys] }, 'BTC/USDT 多 0.05 BTC', true],
  ['one on the account where it traded before', { 8: [held] }, 'BTC/USDT 多 0.05 BTC', true],
  ['one that may be the user’s own', { 7: [nobodys] }, '暂时查不到', 0],
])('a pause leaves %s open, which is told, and closed before a deletion', async (_, held, text, close) => {
  api.getPositions.mockImplementation(async (account) => ({
    code: 0,
    data: { items: (held as Record<string, object[]>)[account] ?? [] },
  }))
  await runInstanceAction('pause', instance({ status: 'enabled' }))
  const notice = await vi.waitUntil(() => dialogs.questions[0])
  expect(notice.options.content).toContain(text)
  notice.answer(true)
  const afterPause = await vi.waitUntil(() => dialogs.questions[0])
  expect(afterPause.options.content).toBe('mine_index_pages_bitgetActionClosePositionsConfirm')
  afterPause.answer(false)

  const read = await asked(runInstanceAction('delete', instance()), close, false)
  expect(read[1]).toBe('mine_index_pages_bitgetActionClosePositionsConfirm')
  expect(api.removeInstance).not.toHaveBeenCalled()
})

test('what has opened since the question is closed before a deletion', async () => {
  const positions = new Set([[], [held]]).values()
  api.getPositions.mockImplementation(async () => ({
    code: 0,
    data: { items: positions.next().value ?? [] },
  }))
  api.getAccounts.mockResolvedValue({ code: 0, data: { items: [main] } })
  const read = await asked(runInstanceAction('delete', instance()), true, false)
  expect(read[1]).toContain('BTC/USDT 多 0.05 BTC')
  expect(api.removeInstance).not.toHaveBeenCalled()
})

test('what another phone has deleted is told as deleted', async () => {
  const gone = new BusinessError({ statusCode: 200, data: { code: 404 } })
  api.getInstanceDetail.mockRejectedValue(gone)
  api.removeInstance.mockRejectedValue(gone)
  expect(await asked(runInstanceAction('delete', instance()))).toHaveLength(1)
  expect(dialogs.toast?.text).toBe('mine_index_pages_bitgetActionDeleteDone')
})

test('where the account lets the app close nothing, that is said in place of an offer to do so', async () => {
  const ended = { credential_id: 7, status: 'expired', remaining_seconds: 0 }
  api.getCurrentAuthorizations.mockResolvedValue({ code: 0, data: { items: [ended] } })
  api.getPositions.mockResolvedValue({ code: 0, data: { items: [held] } })
  const [read] = await asked(runInstanceAction('delete', instance()), true)
  expect(read).toContain($tr('bg_open_no_account'))
  expect(api.closePositions).not.toHaveBeenCalled()
})

const closed = (flatten_state: string) => ({
  code: 0,
  data: { close_positions: { flatten_state, flatten_result: 'no margin' } },
})

test('while a close-all is carried out everything else is free, and its end is told', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  const running = instance({ status: 'enabled' })
  api.getInstanceRuntime.mockRejectedValueOnce(lost)
  api.getInstanceRuntime.mockResolvedValueOnce(closed('requested')).mockResolvedValue(closed('FAILED'))
  await asked(runInstanceAction('closePositions', running))
  expect([isBeingClosed(instance()), isInstanceBusy('i1')]).toEqual([true, false])
  expect(await runInstanceAction('pause', running)).toBe(true)

  await vi.advanceTimersByTimeAsync(7500)
  expect(dialogs.toast?.text).toBe('平仓失败：no margin')
  expect(isBeingClosed(instance())).toBe(false)
  vi.useRealTimers()
})
