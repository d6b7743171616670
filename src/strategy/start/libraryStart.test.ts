import { describe, expect, test, vi } from 'vitest'
import { BusinessError, NetworkError, ReplyError } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { dialogs } from '@/platform/dialogs'
import { switchTab } from '@/platform/pages'
import { service } from './fakeService'
import {
  agree,
  confirmation,
  DETAIL,
  MINE,
  popups,
  row,
  SAVE,
  saves,
  START,
  STATUS,
  tap,
} from './startFixture'

vi.mock('@/platform/pages')
vi.mock('@/api/client', async (original) => ({
  ...(await original<typeof import('@/api/client')>()),
  client: (await import('./fakeService')).client,
}))

const lost = () => new NetworkError('no answer')
const running = { ...row, user_run_status: 'active' }

const refusal = (msg: string) => new BusinessError({ statusCode: 200, data: { code: 1, msg } })
const none = { user_run_status: null }
const runs = { id: 15, status: 'active' }
/** Nothing runs for as long as a slow service may take. */
const for5s = Array.from({ length: 6 }, () => ({}))

const pass = () => new Promise((resolve) => setTimeout(resolve, 10))

/**
 * Confirms a start of which nobody knows what has come. The question closes, because it would say that nothing has
 * started. Returns what is told once the service answers again.
 */
async function agreeWithoutAnswer() {
  void tap()
  await confirmation()
  return quickly(async () => {
    popups.confirmation.choose('start')
    while (!dialogs.toast?.text.includes('无法确定')) await pass()
    expect(popups.confirmation.open).toBe(false)
    while (dialogs.toast?.text.includes('无法确定') ?? true) await pass()
    return dialogs.toast?.text
  })
}

describe('one tap starts once, whatever the service answers', () => {
  // After the record, the status is asked for: before the save, after it, and after a start that was refused.
  test.each<[string, saved: unknown, statuses: unknown[], start: unknown, calls: string[], id: string]>([
    ['the id of a copy', { id: 812 }, [none], {}, [SAVE], '812'],
    ['that it runs', { id: 15, user_run_status: 'active' }, [none], {}, [SAVE], '15'],
    ['its own id, and it runs', { id: 15 }, [none, runs], {}, [SAVE], '15'],
    ['words, and it runs', { message: 'Saved' }, [none, runs], {}, [SAVE], '15'],
    ['nothing, and it runs', null, [none, runs], {}, [SAVE], '15'],
    ['its own id, and nothing runs', { id: 15, forked_from_id: 3 }, [none], { id: 15 }, [SAVE, START], '15'],
    ['slowly that it runs', { id: 15 }, [none, {}, {}, {}, runs], {}, [SAVE], '15'],
    ['late that it runs', { id: 15 }, [none, ...for5s, runs], refusal('It runs'), [SAVE, START], '15'],
  ])('the save answers %s', async (_, saved, statuses, start, calls, id) => {
    Object.assign(service.answers, { [SAVE]: saved, [STATUS]: new Set(statuses), [START]: start })
    void tap()
    expect(await agree()).toBe(true)
    expect(popups.summary.value).toMatchObject({ strategy_id: id })
    expect(service.calls.filter((call) => !call.startsWith('GET'))).toEqual(calls)
  })

  test('the copy that the save has started is found, though the strategy itself has no status', async () => {
    // Like that of the strategy, its record leaves out what has its default, and the share that its amount came to.
    const size = { order_quantity_percent: undefined, order_quantity_value: 50 }
    const copy = { ...row, ...size, id: 812, user_run_status: 'active' }
    const older = { ...copy, id: 811, timeframe: '4h' }
    Object.assign(service.answers, {
      [SAVE]: {},
      [MINE]: [older, copy],
      'GET strategies/811': older,
      'GET strategies/812': copy,
    })
    void tap()
    expect(await agree()).toBe(true)
    expect(popups.summary.value).toMatchObject({ strategy_id: '812' })
    expect(service.calls).not.toContain(START)
  })

  test.each([
    ['there is no answer', lost],
    ['the service is in trouble', () => new BusinessError({ statusCode: 200, data: { code: 503 } })],
    ['there are too many calls', () => new ReplyError({ statusCode: 429, data: {} })],
  ])(
    'if %s to whether the save has started it, no start follows, and it is told later',
    async (_, failure) => {
      Object.assign(service.answers, {
        [SAVE]: { id: 15 },
        [STATUS]: new Set<unknown>([none, ...Array.from({ length: 25 }, () => failure()), runs]),
      })
      expect(await agreeWithoutAnswer()).toBe('「Night trend」已启动')
      expect(service.calls.filter((call) => !call.startsWith('GET'))).toEqual([SAVE])
    },
  )

  test('what has not started after all is told later, too, and can then be tried again', async () => {
    const details = [row, { ...row }, ...Array.from({ length: 21 }, lost), { ...row }]
    Object.assign(service.answers, { [SAVE]: lost(), [DETAIL]: new Set(details) })
    expect(await agreeWithoutAnswer()).toBe('「Night trend」：“启动”没有完成，请重试。')
    service.answers[SAVE] = { id: 812 }
    void tap()
    expect([await agree(), saves()]).toEqual([true, 2])
  })

  test('what an earlier tap starts late is found, though the user wants another amount by now', async () => {
    const details = [row, { ...row }, ...Array.from({ length: 21 }, lost), { ...row }]
    Object.assign(service.answers, { [SAVE]: lost(), [DETAIL]: new Set(details) })
    await agreeWithoutAnswer()
    const copy = { ...row, order_quantity_value: 50, id: 812, user_run_status: 'active' }
    Object.assign(service.answers, {
      [MINE]: [copy],
      'GET strategies/812': copy,
      [DETAIL]: { ...row, order_quantity_percent: 50 },
    })
    void tap()
    expect([await agree(), saves()]).toEqual([true, 1])
  })

  test('a record that says nothing does not say that nothing runs', async () => {
    Object.assign(service.answers, { [SAVE]: { id: 15 }, [DETAIL]: new Set([row, { ...row }, {}]) })
    void tap()
    await agree()
    expect([popups.succeeded.value, service.calls.includes(START)]).toEqual([false, false])
  })

  test('one that runs already is not started again, though its record says nothing of that', async () => {
    service.answers[STATUS] = runs
    const done = tap()
    await agree()
    await done
    expect([saves(), dialogs.toast?.text]).toEqual([0, 'strategy_start_running'])
  })

  test('a refusal is told in the words of the service, and can be tried again at once', async () => {
    service.answers[SAVE] = refusal('Quota used up')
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
    ['it got through late', { [SAVE]: lost() }, [row, { ...row }, { ...row }, running], [true], 1],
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

  test('its settings are sent as they were shown, with their exits', async () => {
    // What it had left open has its default by now, which was sent anyway.
    const named = { max_consecutive_losses: 5, timeframe: '1h', locked_fields: ['max_loss_streak'] }
    const exitsNow = { stop_loss_pct: null, tp_sl_mode: 'none' }
    const changed = { ...tight, leverage: 50, initial_margin: 4000, ...exitsNow, ...named }
    service.answers[DETAIL] = new Set([tight, changed])
    void tap()
    expect(await agree()).toBe(true)
    const exits = { take_profit_pct: 0, stop_loss_pct: 2, tp_sl_mode: 'sl_only' }
    expect(service.bodies).toMatchObject([{ leverage: 20, initial_margin: 50, ...exits }])
  })

  const bySignal = { tp_sl_mode: 'signal', exit_execution_mode: 'exchange_tpsl' }
  test.each([
    ['its signals no longer close what they open', bySignal, { tp_sl_mode: 'none' }, '持仓处理方式'],
    [
      'its stop no longer follows the price',
      { tp_sl_mode: 'trailing' },
      { tp_sl_mode: 'both' },
      '持仓处理方式',
    ],
    ['an exit that its author has locked', { locked_fields: ['stop_loss'] }, { stop_loss_pct: 9 }, '止损ROE'],
    ['a leverage that he locks now', {}, { locked_fields: ['leverage'], leverage: 50 }, '杠杆'],
    [
      'a limit that he had left open',
      {},
      { locked_fields: ['max_loss_streak'], max_consecutive_losses: 3 },
      '连亏保护',
    ],
  ])('the user first sees that %s has changed', async (_, seen, change, label) => {
    const before = { ...tight, ...seen }
    service.answers[DETAIL] = new Set([before, { ...before, ...change }])
    void tap()
    expect(await agree()).toBe(false)
    expect([saves(), popups.confirmation.plan?.news]).toEqual([0, expect.stringContaining(label)])
    expect([await agree(), saves()]).toEqual([true, 1])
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
