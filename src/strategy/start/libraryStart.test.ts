import { describe, expect, test, vi } from 'vitest'
import { BusinessError, NetworkError } from '@/api/failure'
import { dialogs } from '@/platform/dialogs'
import { switchTab } from '@/platform/pages'
import { service } from './fakeService'
import { agree, DETAIL, popups, row, SAVE, saves, START, tap } from './startFixture'

vi.mock('@/platform/pages')
vi.mock('@/api/client', async (original) => ({
  ...(await original<typeof import('@/api/client')>()),
  client: (await import('./fakeService')).client,
}))

const lost = () => new NetworkError('no answer')
const running = { ...row, user_run_status: 'active' }

describe('only what runs is told as started', () => {
  test.each([
    ['a copy runs already', { id: 812, forked_from_id: 15 }, [SAVE], '812'],
    ['a strategy that says so runs', { id: 15, user_run_status: 'active' }, [SAVE], '15'],
    ['any other is started', { id: 15 }, [SAVE, START], '15'],
  ])('%s', async (_, saved, calls, id) => {
    service.answers[SAVE] = saved
    void tap()
    expect(await agree()).toBe(true)
    expect(popups.summary.value).toMatchObject({ strategy_id: id })
    expect(service.calls.filter((call) => !call.startsWith('GET'))).toEqual(calls)
  })

  test('a refusal is told in the words of the service, and can be tried again at once', async () => {
    const refusal = new BusinessError({ statusCode: 200, data: { code: 1, msg: 'Quota used up' } })
    service.answers[SAVE] = refusal
    void tap()
    expect(await agree()).toBe(false)
    expect([dialogs.toast?.text, dialogs.loading, popups.succeeded.value]).toEqual([
      'Quota used up',
      null,
      false,
    ])
    await agree()
    expect(saves()).toBe(2)
  })

  // The service is asked for the status each time: at the tap, before each try, and after a lost answer.
  test.each([
    ['the save got through', { [SAVE]: lost() }, [row, { ...row }, running], [true], 1],
    [
      'only the start got lost',
      { [SAVE]: { id: 15 }, [START]: lost() },
      [row, { ...row }, running],
      [true],
      1,
    ],
    ['it got through late', { [SAVE]: lost() }, [row, { ...row }, { ...row }, running], [false, true], 1],
    ['nobody can say', { [SAVE]: lost() }, [row, { ...row }, lost()], [false, false], 1],
    ['nothing got through', { [SAVE]: lost() }, [row, { ...row }], [false, false], 2],
  ])('when the answer is lost and %s', async (_, answers, details, started, sent) => {
    Object.assign(service.answers, answers, { [DETAIL]: new Set(details) })
    void tap()
    for (const isRunning of started) expect(await agree()).toBe(isRunning)
    expect(saves()).toBe(sent)
  })
})

describe('right before a start, the strategy is read again', () => {
  const tight = { ...row, stop_loss_pct: 2 }

  test('other exits than those on screen are shown first', async () => {
    service.answers[DETAIL] = new Set([tight, { ...tight, stop_loss_pct: 9 }])
    void tap()
    expect(await agree()).toBe(false)
    expect([saves(), popups.confirmation.plan?.news]).toEqual([0, expect.stringContaining('止损ROE')])
    expect(await agree()).toBe(true)
    expect(saves()).toBe(1)
  })

  test('nor does it start if its signals no longer close what they open', async () => {
    const bySignal = { ...row, tp_sl_mode: 'signal', exit_execution_mode: 'exchange_tpsl' }
    service.answers[DETAIL] = new Set([bySignal, { ...bySignal, tp_sl_mode: 'none' }])
    void tap()
    expect(await agree()).toBe(false)
    expect([saves(), popups.confirmation.plan?.end]).toEqual([0, 'user'])
  })

  test('other settings are sent as they were shown', async () => {
    service.answers[DETAIL] = new Set([tight, { ...tight, leverage: 50, initial_margin: 4000 }])
    void tap()
    expect(await agree()).toBe(true)
    expect(service.bodies).toMatchObject([{ leverage: 20, initial_margin: 50 }])
  })

  test.each([
    ['runs', 'active', 'strategy_start_running'],
    ['is paused', 'paused', 'strategy_start_paused'],
  ])('one that %s on another phone leads there', async (_, status, text) => {
    service.answers[DETAIL] = new Set([row, { ...row, user_run_status: status }])
    const done = tap()
    await agree()
    await done
    expect([saves(), popups.succeeded.value, dialogs.toast?.text]).toEqual([0, false, text])
    expect(switchTab).toHaveBeenCalledExactlyOnceWith('/pages/strategy/personal-strategy')
  })

  test('nothing starts if it can not be read, and the next tap tries again', async () => {
    service.answers[DETAIL] = new Set<unknown>([row, lost(), { ...row }])
    void tap()
    expect([await agree(), saves()]).toEqual([false, 0])
    expect([await agree(), saves()]).toEqual([true, 1])
  })
})
