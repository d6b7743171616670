/*
 * Checks which actions an instance offers and what the user is asked and told when he takes one,
 * above all when answers get lost or positions are still open. A test sets what the mocked API
 * replies, runs the action, and then reads the questions, the last toast, the stored run or the
 * calls that were sent. The asked helper answers questions in order and returns their texts; where
 * a test must act between two questions, it takes them from dialogs.questions itself. Replies have
 * to be set before the step that reads them, and the tests about waiting run on a fake clock.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { BusinessError } from '@/api/failure'
import { $tr } from '@/locale'
import { dialogs, toast } from '@/platform/dialogs'
import { emptyUserState } from '@/session/userState'
import { NEVER_RUN, runOf } from '../runs'
import { api, asked, detail, instance, lost, main, refusal } from './actionsFixture'
import { isInstanceBusy } from './busyInstances'
import { isBeingClosed } from './closing'
import { allowedActions, mayMove, runInstanceAction, tellWhatIsLeft } from './instanceActions'

vi.mock('@/api/bitget')

const PAUSE = { what: '暂停', where: '我的策略' }

// Case and outer spaces don't matter, as ' Paused ' and 'REQUESTED' show. A stopped instance whose
// close-all is done may be closed again. A status that the app doesn't know, such as archived,
// still leaves the deletion.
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

test('an account that is gone is explained, and what to do then', async () => {
  for (const call of [api.pauseInstance, api.closePositions])
    call.mockRejectedValue(refusal({}, '账户已失效'))
  api.getInstanceDetail.mockResolvedValue(detail({ status: 'enabled' }))
  const running = instance({ status: 'enabled' })
  // A pause asks nothing beforehand, so the guide is all that the user reads. A close-all has its
  // own question in the list too, which is why the next check only looks for the text among the
  // others.
  expect(await asked(runInstanceAction('pause', running))).toEqual([
    'mine_index_pages_bitgetCredentialUnavailableGuide',
  ])
  expect(await asked(runInstanceAction('closePositions', running))).toContain('bg_open_no_account')
})

describe('a pause whose answer is lost', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())
  const running = instance({ status: 'enabled', name: 'Mine' })

  // The last column is the run that is stored afterwards. It becomes paused only if a look at the
  // instance proves it; a pause that failed or stays unknown leaves it at never.
  test.each([
    [
      'was done',
      async () => detail({ status: 'paused' }),
      'mine_index_pages_bitgetActionPauseDone',
      'paused',
    ],
    [
      'was not done',
      async () => detail({ status: 'enabled' }),
      '「Mine」：“暂停”没有完成，请重试。',
      'never',
    ],
    [
      'may have been done',
      () => Promise.reject(lost),
      `「Mine」：${$tr('lost_answer_unknown', PAUSE)}`,
      'never',
    ],
  ])('and that %s is told as that', async (_, find, text, run) => {
    api.pauseInstance.mockRejectedValue(lost)
    api.getInstanceDetail.mockImplementation(find)
    const told = vi.fn<(text?: string) => void>()
    // The toast is read at the moment when the action settles, so a text that appears later can't
    // pass for its result.
    void runInstanceAction('pause', running).then(() => told(dialogs.toast?.text))
    // 25 seconds are enough for the action to give up even if each look at the instance fails.
    await vi.advanceTimersByTimeAsync(25_000)
    expect(told).toHaveBeenCalledExactlyOnceWith(text)
    expect(runOf('s1').status).toBe(run)
  })

  test.each([
    ['done', 'paused', '「Mine」：已暂停'],
    ['not done', 'enabled', '「Mine」：“暂停”没有完成，请重试。'],
  ])('is told as %s once the line is back', async (_, status, text) => {
    api.pauseInstance.mockRejectedValue(lost)
    api.getInstanceDetail.mockRejectedValue(lost)
    void runInstanceAction('pause', running)
    // The looks fail for 35 seconds, longer than the action needs to give up, so the user has
    // already been told that the outcome is unknown. Once they succeed again, a further toast has
    // to settle it within 1.5 seconds.
    await vi.advanceTimersByTimeAsync(35_000)
    api.getInstanceDetail.mockResolvedValue(detail({ status }))
    await vi.advanceTimersByTimeAsync(1500)
    expect(dialogs.toast?.text).toBe(text)
  })

  test('does not hide what comes of the next tap', async () => {
    // The instance reads as enabled throughout, so any search still going on for the first pause
    // would find that it was not done. That must not overwrite the success of the second.
    api.getInstanceDetail.mockResolvedValue(detail({ status: 'enabled' }))
    api.pauseInstance.mockRejectedValueOnce(lost)
    void runInstanceAction('pause', running)
    await vi.advanceTimersByTimeAsync(5000)
    // This answer takes 2 seconds and so falls within the 3 that pass below.
    api.pauseInstance.mockImplementationOnce(() => new Promise((done) => setTimeout(done, 2000)))
    const second = runInstanceAction('pause', running)
    await vi.advanceTimersByTimeAsync(3000)
    expect(await second).toBe(true)
    expect(runOf('s1').status).toBe('paused')
  })
})

test('only what has stopped is deleted, and nobody is offered its run any more', async () => {
  await runInstanceAction('delete', instance({ status: 'enabled' }))
  expect(api.removeInstance).not.toHaveBeenCalled()

  // The deletion works but its answer is lost: from then on the instance is reported as missing,
  // and that alone proves that it was deleted.
  api.removeInstance.mockImplementation(async () => {
    api.getInstanceDetail.mockRejectedValue(new BusinessError({ statusCode: 200, data: { code: 404 } }))
    throw lost
  })
  await asked(runInstanceAction('delete', instance()))
  expect(dialogs.toast?.text).toBe('mine_index_pages_bitgetActionDeleteDone')
  expect(runOf('s1')).toEqual(NEVER_RUN)
})

/**
 * The figures agree with each other: (79272 − 80000) × 0.05 = −36.4, which the questions show as
 * -36. The contributors tie the position to the instance i1.
 */
const held = {
  symbol: 'BTCUSDT',
  pos_side: 'LONG',
  quantity: '0.05',
  avg_price: '80000',
  mark_price: '79272',
  unrealized_pnl_usdt: '-36.4',
  contributors: [{ instance_id: 'i1' }],
}

/** By the service's books, it also holds this, on an account that the app can't read. */
const elsewhere = {
  code: 0,
  data: {
    items: [
      {
        symbol: 'SOLUSDT',
        pos_side: 'LONG',
        state: 'open',
        remaining_quantity: '3',
        opened_at_ms: 1,
        current_position_state: 'stale',
      },
    ],
  },
}
/**
 * Without contributors, nothing tells whether the instance or the user opened it.
 */
const nobodys = { ...held, contributors: [] }
const isSent = () => api.closePositions.mock.calls.length > 0

// The second column lists the positions by account, and the last one is how many questions come
// before anything is closed. A position that can't be attributed takes two, because the first
// question couldn't name it.
test.each([
  ['its position', { 7: [held], 8: [nobodys] }, 'BTC/USDT 多 0.05 BTC', 1],
  ['one on the account where it traded before', { 8: [held] }, $tr('strategy_open_pnl', { pnl: '-36' }), 1],
  ['one that may be the user’s own', { 7: [nobodys] }, '暂时查不到', 2],
])('a pause or a deletion finds %s open, and closes it after a yes', async (_, held, text, questions) => {
  api.getPositions.mockImplementation(async (account) => ({
    code: 0,
    data: { items: (held as Record<string, object[]>)[account] ?? [] },
  }))
  await runInstanceAction('pause', instance({ status: 'enabled' }))
  // The notice comes after the pause has settled, so it has to be waited for.
  const notice = await vi.waitUntil(() => dialogs.questions[0])
  expect(notice.options.content).toContain(text)
  notice.answer(true)
  // What hasn't been named needs another yes.
  const next = await vi.waitUntil(() => dialogs.questions[0] ?? isSent())
  // The wait above ends with true if the request went out after one yes, or else with a second
  // question.
  expect(next === true ? 1 : 2).toBe(questions)
  if (next !== true) next.answer(true)
  await vi.waitUntil(isSent)

  emptyUserState()
  // Without this, isSent would still be true from the pause, and the wait below would prove
  // nothing about the deletion.
  api.closePositions.mockClear()
  const read = await asked(runInstanceAction('delete', instance()), questions === 1 || 0)
  dialogs.questions[0]?.answer(true)
  await vi.waitUntil(isSent)
  expect(read).toHaveLength(questions)
  // Agreeing closes the positions but doesn't go on to delete the instance.
  expect(api.removeInstance).not.toHaveBeenCalled()
})

test('an account that it doesn’t trade on and that can’t be read matters only before a deletion', async () => {
  api.getPositions.mockImplementation(async (account) => {
    if (String(account) === '8') throw lost
    return { code: 0, data: { items: [] } }
  })
  // The only lot is closed, so the service's books show nothing open, and the doubt comes from
  // account 8 alone.
  api.getInstanceLots.mockResolvedValue({
    code: 0,
    data: { items: [{ state: 'closed', symbol: 'BTCUSDT' }] },
  })
  const paused = instance()
  await tellWhatIsLeft(paused)
  expect(await mayMove(paused, { pair: 'ETH/USDT' })).toBe(true)
  // Neither the look after a pause nor the move to another pair has asked anything, although
  // account 8 failed.
  expect(dialogs.questions).toEqual([])
  const [read] = await asked(runInstanceAction('delete', paused))
  expect(read).toContain('strategy_open_delete_anyway')
})

test('what a pause leaves open is not offered to close where the app can’t reach it', async () => {
  api.getPositions.mockResolvedValueOnce({ code: 0, data: { items: [held] } })
  api.getInstanceLots.mockResolvedValue(elsewhere)
  await runInstanceAction('pause', instance({ status: 'enabled' }))
  const notice = await vi.waitUntil(() => dialogs.questions[0])
  const left = $tr('bg_positions_left', { positions: 'SOL/USDT 多 3 SOL' })
  expect(notice.options.content).toMatch(/。\nBTC\/USDT 多 0\.05 BTC.*\n/)
  // Two pieces mean that SOL/USDT occurs once: it is named among what the user must close himself
  // and not in the offer as well.
  expect(notice.options.content?.split('SOL/USDT')).toHaveLength(2)
  expect(notice.options.content).toContain(left)
  notice.answer(false)
})

test('what has opened since the question is closed before a deletion', async () => {
  // Each read takes the next entry: nothing at first, then the position, and nothing again once
  // the iterator has run out.
  const positions = new Set([[], [held]]).values()
  api.getPositions.mockImplementation(async () => ({
    code: 0,
    data: { items: positions.next().value ?? [] },
  }))
  // With a single account, one look at the positions is one read. With more, the position could
  // turn up in the first look already.
  api.getAccounts.mockResolvedValue({ code: 0, data: { items: [main] } })
  // The yes is for the deletion; the no answers the second question, which the newly opened
  // position brings up.
  const read = await asked(runInstanceAction('delete', instance()), true, false)
  expect(read[1]).toContain('BTC/USDT 多 0.05 BTC')
  expect(api.removeInstance).not.toHaveBeenCalled()
})

test('what another phone has deleted is told as deleted', async () => {
  const gone = new BusinessError({ statusCode: 200, data: { code: 404 } })
  // The look at the instance and the deletion itself both report it missing, and this counts as
  // success and not as a failure.
  api.getInstanceDetail.mockRejectedValue(gone)
  api.removeInstance.mockRejectedValue(gone)
  expect(await asked(runInstanceAction('delete', instance()))).toHaveLength(1)
  expect(dialogs.toast?.text).toBe('mine_index_pages_bitgetActionDeleteDone')
})

test('where the account lets the app close nothing, that is said in place of an offer to do so', async () => {
  // The authorization of account 7 has run out, so the app can see the position there but not
  // close it.
  const ended = { credential_id: 7, status: 'expired', remaining_seconds: 0 }
  api.getCurrentAuthorizations.mockResolvedValue({ code: 0, data: { items: [ended] } })
  api.getPositions.mockResolvedValue({ code: 0, data: { items: [held] } })
  api.getInstanceLots.mockResolvedValue(elsewhere)
  const [read] = await asked(runInstanceAction('delete', instance()), true)
  expect(read).toContain($tr('bg_open_no_account'))
  // Of what is open elsewhere, nobody knows what it stands at, so there is no sum.
  expect(read).toContain('SOL/USDT 多 3 SOL')
  expect(read).not.toContain('持仓盈亏')
  // The question was answered with yes, but as it offered no closing, that yes must not send any.
  expect(api.closePositions).not.toHaveBeenCalled()

  // Whoever asks for it all the same is promised nothing.
  const [question] = await asked(runInstanceAction('closePositions', instance({ status: 'enabled' })))
  expect(question).toContain($tr('bg_open_no_account'))
  expect(question).not.toContain($tr('mine_index_pages_bitgetActionClosePositionsConfirm'))
  // The request is still sent after the warning; only the promise is left out.
  expect(api.closePositions).toHaveBeenCalledOnce()
})

const closed = (flatten_state: string) => ({
  code: 0,
  data: { close_positions: { flatten_state, flatten_result: 'no margin' } },
})

test('while a close-all is carried out everything else is free, and its end is told', async () => {
  // The fake clock also moves along with real time, so waits that the test doesn't advance by hand
  // can end.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  const running = instance({ status: 'enabled', name: 'Mine' })
  api.getInstanceRuntime.mockRejectedValueOnce(lost)
  // After the lost read above come one that says requested and then FAILED in capitals. A failed
  // read must not end the watch, and the state counts in any case.
  api.getInstanceRuntime.mockResolvedValueOnce(closed('requested')).mockResolvedValue(closed('FAILED'))
  await asked(runInstanceAction('closePositions', running))
  // The instance is built anew here, so the mark can't depend on the object that the action was
  // given. Being closed doesn't make it busy, which is why the pause below goes through.
  expect([isBeingClosed(instance()), isInstanceBusy('i1')]).toEqual([true, false])
  expect(await runInstanceAction('pause', running)).toBe(true)

  await vi.advanceTimersByTimeAsync(7500)
  expect(dialogs.toast?.text).toBe('「Mine」：平仓失败：no margin')
  expect(isBeingClosed(instance())).toBe(false)
  vi.useRealTimers()
})

test('a close-all that hangs can be sent again after 5 s, without another question, and is told once', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  let end!: (error: Error) => void
  // Only the first request hangs, and the test ends it later through end; the second gets the
  // usual reply.
  api.closePositions.mockImplementationOnce(() => new Promise((_, reject) => (end = reject)))
  const first = runInstanceAction('closePositions', instance())
  dialogs.questions[0]!.answer(true)
  // 4.5 seconds is just before the limit and still busy; one more second passes it and frees the
  // instance.
  await vi.advanceTimersByTimeAsync(4500)
  expect(isInstanceBusy('i1', 'close')).toBe(true)
  await vi.advanceTimersByTimeAsync(1000)
  expect([isInstanceBusy('i1'), dialogs.toast?.text]).toEqual([false, 'strategy_close_hangs'])
  // No question is answered here, so the result could not arrive if one had been asked.
  expect(await runInstanceAction('closePositions', instance())).toBe(true)
  expect(dialogs.toast?.text).toBe('mine_index_pages_bitgetActionClosePositionsSubmitted')

  // This toast outlasts the rest of the test, so if the late failure of the first request told
  // anything, it would replace the text.
  toast('nothing', { duration: 60_000 })
  end(lost)
  await vi.advanceTimersByTimeAsync(7000)
  expect([await first, dialogs.toast?.text]).toEqual([false, 'nothing'])
  vi.useRealTimers()
})
