/*
 * Runs starts and resumes from the tap to the result, with the service mocked, and checks what the
 * user is asked, what is sent and which run state remains. An action first settles the account and
 * reads the record again, and sends only if both agree with what the user has seen or just
 * decided. The later tests break in between these steps: answers get lost, the user leaves or
 * changes, or another phone acts first. In `asked`, a number picks an entry of a list and a
 * boolean answers a question; it returns the texts that were read.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { UnansweredError } from '@/api/sendForSure'
import { storeTokens } from '@/api/session'
import { dialogs, endToast } from '@/platform/dialogs'
import { emptyUserState } from '@/session/userState'
import { actions } from '../config/sampleRecord'
import { runOf } from '../runs'
import { api, asked, detail, instance, lost, main, options, refusal, second, stands } from './actionsFixture'
import { isInstanceBusy } from './busyInstances'
import { runInstanceAction } from './instanceActions'
import { tellInstanceEdit } from './instanceChanges'
import { startQuestions } from './startQuestions'

// Vitest hoists this above the imports, so the modules under test get the mocked service as well.
vi.mock('@/api/bitget')

// Each row has the start options, the answers, the texts read and the body sent, where null means
// that nothing was sent. An account goes back in the form in which it was listed, hence 7 but '8'.
// In the choice, the current account is sorted first, so index 1 is Second although the service
// lists it first. With four lots and no proposed account, Second is the only other one: no list is
// shown, the message counts 4 lots but names 3, and the yes adds `force`.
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
    ['该策略原来的账户已不可用，将改用账户“Second”。'],
    { credential_id: '8' },
  ],
  [
    'a yes to the account that it has',
    { accounts: [main, second], switch_requires_confirmation: true, default_credential_id: 7 },
    [true],
    ['策略将使用账户“Main”运行。'],
    { credential_id: 7, force: true },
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
  // A start that was called off must leave no trace in the run state either.
  expect(runOf('s1').status).toBe(body ? 'active' : 'never')
})

test('a resume on another account names once what stays open on the old one', async () => {
  api.getInstanceStartOptions.mockResolvedValue(
    options({ accounts: [main, second], selection_required: true }),
  )
  const short = {
    symbol: 'BTCUSDT',
    pos_side: 'SHORT',
    quantity: '0.04',
    avg_price: '75000',
    mark_price: '75000',
    unrealized_pnl_usdt: '0',
    contributors: [{ instance_id: 'i1' }],
  }
  // Only the old account holds the short, so it counts as left behind once the user picks Second.
  api.getPositions.mockImplementation(async (account) => ({
    data: { items: String(account) === '7' ? [short] : [] },
  }))
  const lots = [{ symbol: 'BTCUSDT', pos_side: 'SHORT', open_qty: '0.04' }]
  api.resumeInstance.mockRejectedValueOnce(
    refusal({ reason: 'ACCOUNT_SWITCH_NEEDS_CONFIRMATION', to_credential_id: 8, lots }),
  )
  // The first text is the list of accounts, the second the question about the short. Anything in
  // `more` would mean that the refusal had made the user answer the same thing twice.
  const [, question, ...more] = await asked(runInstanceAction('resume', instance()), 1)
  expect(question).toMatch(/“Second”运行。\n.*不会平掉.*\nBTC\/USDT 空 0\.04 BTC/)
  expect(more).toEqual([])
  // The refusal names account 8, and the user has already been told about that one, so the second
  // request goes out with `force` and without a question. Its id comes from the refusal through
  // `toWireId`, which is why it is a number here and a string in the first request.
  expect(api.resumeInstance.mock.calls).toEqual([
    ['i1', { credential_id: '8' }],
    ['i1', { credential_id: 8, force: true }],
  ])
})

describe('right before a start, the record is read again', () => {
  const seen = { leverage: 3, fixed_margin_usdt: '300' }

  test('a first start shows the settings, and shows them again if they have changed since', async () => {
    const risky = { status: 'created', leverage: 50, fixed_margin_usdt: '3000' }
    // The readings come in this order: 3x is shown first, 50x is found after the yes and shown
    // again, and the third reading matches what was agreed, so the start goes out.
    stands({ status: 'created', ...seen }, risky, risky)
    const start = runInstanceAction('start', instance({ status: 'created' }))
    expect(await asked(start)).toEqual(['first BTC/USDT · 3x', 'changed BTC/USDT · 50x'])
    expect(api.startInstance).toHaveBeenCalledOnce()
  })

  // On another account the text still says 3x, because it names only pair and leverage. The
  // question itself is the sign that a difference was found.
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
    // This notes the full settings as seen. The card used below has only the leverage, so a
    // changed margin or exit can be noticed only by comparing with this note.
    tellInstanceEdit(instance(known))
    stands({ ...known, ...change })
    expect(await asked(runInstanceAction('resume', instance({ leverage: 3 })), false)).toEqual(read)
  })

  test('new settings are shown until the user agrees, and then no more, even if the start is refused', async () => {
    const [card, risky] = [instance(seen), { status: 'paused', ...seen, leverage: 50 }]
    tellInstanceEdit(card)
    const resume = (...answers: boolean[]) => asked(runInstanceAction('resume', card), ...answers)
    api.getInstanceDetail.mockResolvedValue(detail(risky))
    expect(await resume(false)).toHaveLength(1)
    api.resumeInstance.mockRejectedValueOnce(refusal({}))
    // Two texts: the changed settings, to which the user agrees, and a question after the refusal,
    // which he declines. The yes counts although the start failed.
    expect(await resume(true, false)).toHaveLength(2)
    // The card is still the one from before.
    expect(await resume()).toEqual([])
    // The first resume was declined before anything was sent, so the two calls are the refused one
    // and the last one.
    expect(api.resumeInstance).toHaveBeenCalledTimes(2)
  })

  test('the account that the user has just chosen needs no other question', async () => {
    tellInstanceEdit(instance(seen))
    api.getInstanceStartOptions.mockResolvedValue(
      options({ accounts: [main, second], selection_required: true }),
    )
    // The record is on account 9, neither the one seen nor the one picked. After the user's own
    // choice the comparison takes over the account from the new reading, so only the other
    // settings could raise a question.
    stands({ status: 'paused', ...seen, credential_id: 9 })
    expect(await asked(runInstanceAction('resume', instance(seen)), 1)).toHaveLength(1)
    expect(api.resumeInstance).toHaveBeenCalledExactlyOnceWith('i1', { credential_id: '8' })

    // It is there now, which is no news to him when he resumes it again.
    const there = { ...seen, credential_id: 8 }
    stands({ status: 'paused', ...there })
    // The settings noted at the edit still name the earlier account. The move to 8 was noted as
    // the user's own, so 8 counts as known and the resume needs no question.
    api.getInstanceStartOptions.mockResolvedValue(
      options({ accounts: [main, second], current_credential_id: 8 }),
    )
    expect(await asked(runInstanceAction('resume', instance(there)))).toEqual([])
    expect(api.resumeInstance).toHaveBeenCalledTimes(2)
  })

  // The result says whether the strategy runs, not whether this call has started it: true for one
  // that another phone has started, though nothing is sent in either case.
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
    // The failed attempt must not leave the instance busy, or this tap would be turned away.
    expect(await runInstanceAction('resume', instance())).toBe(true)
  })
})

test('the next user is neither asked about it nor told what has become of it', async () => {
  api.getInstanceDetail.mockImplementation(async () => {
    storeTokens('next', '')
    return detail({ status: 'created' })
  })
  expect(await runInstanceAction('start', instance({ status: 'created' }))).toBe(false)
  expect(await runInstanceAction('resume', instance())).toBe(false)
  // The text that stood there before is still there, so no message reached the next user.
  expect(dialogs.toast?.text).toBe('nothing')
})

test('nothing starts for the next user', async () => {
  // The user changes while the options are loading, that is before the account is settled. The
  // answer then belongs to nobody, and no request may follow.
  api.getInstanceStartOptions.mockImplementation(async () => {
    storeTokens('next', '')
    return options({ current_credential_id: 7 })
  })
  expect(await runInstanceAction('resume', instance())).toBe(false)
  expect(api.resumeInstance).not.toHaveBeenCalled()
  expect(dialogs.toast?.text).toBe('nothing')
})

test('a start that is refused over its account is sent once more, as the user decides', async () => {
  // Each start is refused, not just the first, which shows that it is sent only once more. The
  // reason comes in lower case and must still be recognised.
  api.startInstance.mockRejectedValue(
    refusal({ reason: 'account_selection_required', accounts: [main, second] }),
  )
  api.getInstanceDetail.mockResolvedValue(detail({ status: 'created' }))
  // The answers are for the settings, the account list and the question after the second refusal.
  // The last no comes too late to stop the second request.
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
    // The promise is wrapped in an object because an async function waits for a promise that it
    // returns. The start ends only after the question is answered, so returning it bare would
    // hang.
    return { start, question: await vi.waitUntil(() => startQuestions[0]!) }
  }
  // Without `void` the hook would return the mock, and Vitest calls a function returned by
  // `beforeEach` as its cleanup.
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
    const { start, question } = await ask()
    vi.useFakeTimers()
    endToast('nothing')
    // An open question alone doesn't make the instance busy; only the request does, as the check
    // inside the mock shows.
    expect(isInstanceBusy('i1')).toBe(false)
    api.startInstance.mockImplementationOnce(async () => {
      expect([question.isStarting, isInstanceBusy('i1', 'start')]).toEqual([true, true])
      throw lost
    })
    void question.start()
    await vi.advanceTimersByTimeAsync(4000)
    expect([question.isStarting, dialogs.toast?.text]).toEqual([true, expect.stringContaining('正在查询')])
    await vi.advanceTimersByTimeAsync(2000)
    vi.useRealTimers()
    expect([startQuestions[0], question.isStarting, dialogs.toast?.text]).toEqual([
      question,
      false,
      '“启动”没有完成，请重试。',
    ])
    // New tokens alone don't take the question away, so the same one can still start the strategy.
    storeTokens('again', '')
    void question.start()
    expect(await start).toBe(true)
    expect([startQuestions.length, api.startInstance.mock.calls.length]).toEqual([0, 2])
  })

  test('they go if nobody knows whether it runs, because they would say that it does not', async () => {
    const { start, question } = await ask()
    api.startInstance.mockImplementation(() => {
      // The record becomes unreadable only once the request is on its way. If it were so earlier,
      // the reading before the start would fail and nothing would be sent.
      api.getInstanceDetail.mockRejectedValue(new UnansweredError())
      return Promise.reject(lost)
    })
    void question.start()
    expect(await start).toBe(false)
    expect([startQuestions.length, dialogs.toast?.text]).toEqual([0, expect.stringContaining('无法确定')])
  })

  test('who closes them before anything was sent has called the start off', async () => {
    const { start, question } = await ask()
    let answer!: () => void
    // With a choice required, a list would open if the late answer were still followed up.
    const accounts = options({ accounts: [second], selection_required: true })
    api.getInstanceStartOptions.mockImplementation(() => new Promise((end) => (answer = () => end(accounts))))
    question.start()
    await vi.waitUntil(() => answer)
    question.leave()
    expect([await start, isInstanceBusy('i1')]).toEqual([false, false])
    answer()
    // A timer runs after the pending promise callbacks, so whatever the late answer sets off has
    // happened before the checks.
    await new Promise((resolve) => setTimeout(resolve))
    expect([api.startInstance.mock.calls, dialogs.choices]).toEqual([[], []])
    expect(dialogs.toast?.text).toBe('bg_start_called_off')
  })

  test('who closes them after that is told what has come of it, even if nobody knows for minutes', async () => {
    const { start, question } = await ask()
    vi.useFakeTimers()
    api.startInstance.mockImplementation(() => {
      api.getInstanceDetail.mockRejectedValue(lost)
      return Promise.reject(lost)
    })
    question.start()
    await vi.advanceTimersByTimeAsync(1000)
    question.leave()
    await vi.advanceTimersByTimeAsync(60_000)
    // The call gives up waiting, but the instance stays busy because the request may still have
    // worked.
    expect([await start, isInstanceBusy('i1', 'start')]).toEqual([false, true])
    // Meanwhile only its positions can be closed.
    const closing = runInstanceAction('closePositions', instance())
    dialogs.questions[0]!.answer(true)
    expect(await runInstanceAction('pause', instance({ status: 'enabled' }))).toBe(false)
    expect([await closing, api.pauseInstance.mock.calls]).toEqual([true, []])
    api.getInstanceDetail.mockResolvedValue(detail({ status: 'enabled' }))
    // The checking goes on after the call has ended, and the next reading within these two seconds
    // frees the instance and tells the result.
    await vi.advanceTimersByTimeAsync(2000)
    vi.useRealTimers()
    expect([isInstanceBusy('i1'), runOf('s1').status]).toEqual([false, 'active'])
    expect(dialogs.toast?.text).toContain('：已启用')
    // He believes that it is over.
    expect(dialogs.questions[0]?.options.content).toContain('在全部平仓之后才生效')
  })

  test('they go with their user, and what was on its way is not told to the next', async () => {
    const { start, question } = await ask()
    api.startInstance.mockImplementation(async () => {
      storeTokens('next', '')
      // Emptying the user state is what removes the question here.
      emptyUserState()
    })
    void question.start()
    expect(await start).toBe(false)
    // The start may end before its request does, so the toast and the run state are checked only
    // after that.
    await vi.waitUntil(() => !question.isStarting)
    expect([startQuestions.length, dialogs.toast?.text, runOf('s1').status]).toEqual([0, 'nothing', 'never'])
  })
})

test('a second tap starts nothing twice, and a start whose answer is lost is found', async () => {
  // The first reading allows the resume, the second finds it running after the lost answer. That
  // gives true without sending again, while the second tap gets false because the first is still
  // busy.
  stands({ status: 'paused' }, { status: 'enabled' })
  api.resumeInstance.mockRejectedValue(lost)
  const taps = [runInstanceAction('resume', instance()), runInstanceAction('resume', instance())]
  expect(await Promise.all(taps)).toEqual([true, false])
  expect(api.resumeInstance).toHaveBeenCalledOnce()
  expect(dialogs.toast?.text).toBe('mine_index_pages_bitgetActionResumeDone')
})
