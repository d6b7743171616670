/*
 * Drives the launch form, and the config form as used for edits, against a service that replies
 * when the test lets it. A request for runtime options joins `asked` with its query and stays open
 * until `answer` or `fail`, so the index is the order of asking and replies can come late or in
 * reverse. Timers are fake, so the pause after typing passes only when a test advances the clock.
 * Forms live in an effect scope: stopping it closes them, while opening a second form without that
 * plays a restart of the app.
 */
import { effectScope, nextTick, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { useConfigForm } from '../config/useConfigForm'
import { readPlazaStrategy } from '../plaza/plazaStrategy'
import { useLaunchForm } from './useLaunchForm'

vi.mock('@/api/bitget')
vi.mock('@/platform/pages')

/** The service. It answers when the test says so. */
const asked: {
  symbol?: string
  leverage?: number
  answer(values?: object, maxLeverage?: number): Promise<void>
  fail(): Promise<void>
}[] = []
/**
 * Advancing by 0 ms lets pending promise callbacks run, and the tick lets Vue's watchers follow.
 */
const settle = async () => {
  await vi.advanceTimersByTimeAsync(0)
  await nextTick()
}

let scope: EffectScope
beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
  // Emptied in place, so that the indexes start at 0 again in the same array that the mock fills.
  asked.length = 0
  vi.mocked(bitgetApi.getStrategyRuntimeOptions).mockImplementation(
    (_, query) =>
      new Promise((resolve, reject) =>
        asked.push({
          ...query,
          // The comma expression resolves the request and returns the promise of `settle`, so
          // awaiting `answer` waits until the form has taken the reply in.
          answer: (values = {}, maxLeverage = 50) => (
            resolve(optionsFor(query, values, maxLeverage)),
            settle()
          ),
          fail: () => (reject(new Error('down')), settle()),
        }),
      ),
  )
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

/**
 * The reply repeats the coin and leverage that were asked about, with 20 if none was. `values` is
 * spread last and can override them.
 */
const optionsFor = ({ symbol = '', leverage = 20 } = {}, values: object, maxLeverage: number) => ({
  data: {
    symbols: ['BTCUSDT', 'ETHUSDT'],
    timeframes: ['15m', '1h'],
    current_symbol: 'BTCUSDT',
    current_timeframe: '15m',
    default_config: {
      values: { symbol, leverage, sizing_mode: 'quantity', fixed_qty: '0.1', ...values },
      leverage_limits: { min_leverage: 1, max_leverage: maxLeverage },
    },
  },
})

const open = (strategy: object = {}) =>
  scope.run(() =>
    useLaunchForm(
      readPlazaStrategy({ bg_strategy_id: 's1', symbol: 'BTCUSDT', timeframe: '15m', ...strategy }),
    ),
  )!

test('another coin brings its own size, and the answer for the one before comes too late', async () => {
  const launch = open()
  await asked[0]!.answer()
  expect(launch.isSettled).toBe(true)
  expect(launch.form.values).toMatchObject({ leverage: '20', fixed_qty: '0.1' })

  launch.form.chooseSymbol('ETHUSDT')
  // The size goes at once, before any reply: 0.1 of one coin is quite another amount in the next.
  expect(launch.form.values.fixed_qty).toBe('')
  await nextTick()
  launch.form.chooseSymbol('BTCUSDT')
  await nextTick()
  expect(launch.isSettled).toBe(false)
  // `asked[2]` belongs to the latest choice and is answered first. The reply to `asked[1]` comes
  // afterwards, and its size of 3 must not replace 0.2.
  await asked[2]!.answer({ fixed_qty: '0.2' })
  await asked[1]!.answer({ fixed_qty: '3' })
  expect(launch.form.values).toMatchObject({ symbol: 'BTCUSDT', fixed_qty: '0.2' })
  expect(launch.form.record).toMatchObject({ fixed_qty: '0.2' })
})

test('the settings for a leverage are asked for once it has been typed, and what the user has set stays', async () => {
  const launch = open()
  await asked[0]!.answer({ max_opening_orders: 3, max_total_exposure: '100' })
  launch.form.set({ max_total_exposure: '70' })
  // Both values are typed without the clock moving, so a single request follows, for 50 and not
  // for 5.
  for (const typed of ['5', '50']) {
    launch.form.set({ leverage: typed })
    await nextTick()
  }
  expect(launch.isSettled).toBe(false)
  await vi.advanceTimersByTimeAsync(600)
  expect(asked.slice(1)).toMatchObject([{ leverage: 50 }])
  await asked[1]!.answer({ max_opening_orders: 2, max_total_exposure: '80' })
  // The untouched number of orders follows the new reply from 3 to 2, but the exposure stays at
  // the user's 70 although the service now says 80.
  expect(launch.form.values).toMatchObject({
    leverage: '50',
    max_opening_orders: '2',
    max_total_exposure: '70',
  })

  // The service isn't asked about something that isn't a leverage.
  launch.form.set({ leverage: '51' })
  // 51 is above the maximum of 50, so it shows as a mistake and the number of requests stays at 2.
  await vi.advanceTimersByTimeAsync(600)
  expect(asked).toHaveLength(2)
  expect(launch.form.mistakes).toMatchObject([{ key: 'leverage' }])
})

test('a leverage that was too high for the last coin is asked about once a coin takes it', async () => {
  const launch = open()
  await asked[0]!.answer()
  launch.form.set({ leverage: '80' })
  await vi.advanceTimersByTimeAsync(600)
  expect(asked).toHaveLength(1)
  launch.form.chooseSymbol('ETHUSDT')
  await nextTick()
  // This reply raises the maximum to 100, which makes the 80 valid. It was given for no such
  // leverage, so the form isn't settled until a further request, with 80, is answered.
  await asked[1]!.answer({}, 100)
  expect(launch.isSettled).toBe(false)
  expect(asked[2]).toMatchObject({ symbol: 'ETHUSDT', leverage: 80 })
  await asked[2]!.answer({ max_total_exposure: '900' }, 100)
  expect(launch).toMatchObject({ isSettled: true, form: { values: { max_total_exposure: '900' } } })
})

test('what was being set up when the app closed comes back, and only then', async () => {
  const before = open()
  await asked[0]!.answer({ max_total_exposure: '100' })
  before.form.chooseSymbol('ETHUSDT')
  await nextTick()
  await asked[1]!.answer({ max_total_exposure: '90' })
  before.form.set({ leverage: '7', fixed_qty: '3', auto_start: 'false' })
  await vi.advanceTimersByTimeAsync(600)
  await asked[2]!.answer({ max_total_exposure: '80' })

  // The app starts again, without having closed the form.
  const after = open()
  // The resumed form asks for the kept coin and leverage straight away, not for the strategy's own
  // first.
  expect(asked[3]).toMatchObject({ symbol: 'ETHUSDT', leverage: 7 })
  await asked[3]!.answer({ max_total_exposure: '70' })
  const settings = { symbol: 'ETHUSDT', leverage: '7', fixed_qty: '3', auto_start: 'false' }
  // The exposure was never set by the user, so it comes from the new reply, 70, and not from the
  // 80 seen before the restart.
  expect(after.form.values).toMatchObject({ ...settings, max_total_exposure: '70' })
  expect([after.form.isResumed, after.isSettled]).toEqual([true, true])

  after.beginAnew()
  await nextTick()
  await asked.at(-1)!.answer()
  expect(after.form.values).toMatchObject({ symbol: 'BTCUSDT', leverage: '20', fixed_qty: '0.1' })
  expect([after.form.isBegun, after.form.values.auto_start]).toEqual([false, undefined])

  after.form.set({ fixed_qty: '5' })
  await nextTick()
  // Closing the form properly drops the edit, even though the size had just been changed, so the
  // next form starts fresh.
  scope.stop()
  scope = effectScope()
  expect(open().form.isResumed).toBe(false)
})

test('a look at a partial reverse, or at another mode, leaves everything as it was', async () => {
  const launch = open()
  await asked[0]!.answer({
    position_actions: { position: { mode: 'lot_pooled', params: { max_lots: 3 } } },
  })
  const { form } = launch
  // Choosing a partial reverse moves the position from pooled lots to a hedge mode and empties
  // `max_lots`. Taking the choice back has to undo that as well, or the launch would count as
  // changed.
  form.choose('reverse_mode', 'partial')
  expect(form.values).toMatchObject({ position_mode: 'hedge_independent', max_lots: '' })
  form.choose('opposite_signal_action', '')
  expect(form.isChanged).toBe(false)

  // If the user has chosen a hedge mode, it stays.
  form.choose('reverse_mode', 'partial')
  form.choose('position_mode', 'hedge_limited')
  // Here the hedge mode was picked by hand, so it no longer hangs on the reverse and outlives it.
  form.choose('reverse_mode', '')
  expect(form.values.position_mode).toBe('hedge_limited')
  form.choose('position_mode', 'lot_pooled')
  expect(form.isChanged).toBe(false)
})

test('what is left empty starts as it stands there: a size as the strategy’s own, a limit as none', async () => {
  const launch = open()
  const own = { mode: 'hedge_limited', params: { max_net_exposure_usdt: '500', max_long_lots: 2 } }
  await asked[0]!.answer({ position_actions: { position: own } })
  const { form } = launch
  form.set({ fixed_qty: '', leverage: '', max_long_lots: '' })
  // An empty size or leverage falls back to the strategy's 0.1 and 20. An empty limit means no
  // limit, so the strategy's 2 lots must not show as being in force.
  expect(form.inForce).toMatchObject({ fixed_qty: '0.1', leverage: '20', max_long_lots: '' })
  form.choose('position_mode', '')
  expect(form.inForce.position_mode).toBe('')
})

test('who comes back to the leverage of the strategy gets its settings back', async () => {
  const launch = open()
  await asked[0]!.answer({ leverage: 20, max_opening_orders: 3 })
  launch.form.set({ leverage: '50' })
  await vi.advanceTimersByTimeAsync(600)
  // The reply to the question about 50 still names 20, the strategy's own, and this must not undo
  // what the user typed.
  await asked[1]!.answer({ leverage: 20, max_opening_orders: 2 })
  launch.form.set({ leverage: '20' })
  await nextTick()
  // The form still holds the 2 orders that belong to 50, so going back to 20 needs a reply of its
  // own before anything can start.
  expect(launch.isSettled).toBe(false)
  await vi.advanceTimersByTimeAsync(600)
  await asked[2]!.answer({ leverage: 20, max_opening_orders: 3 })
  expect(launch.form.values).toMatchObject({ leverage: '20', max_opening_orders: '3' })
  expect(launch.isSettled).toBe(true)
})

test('nothing can start on settings that could not be loaded', async () => {
  const launch = open()
  await asked[0]!.answer()
  launch.form.chooseSymbol('ETHUSDT')
  await nextTick()
  await asked[1]!.fail()
  expect(launch).toMatchObject({ isSettled: false, problem: 'down' })
  // The retry opens a new request, `asked[2]`. It isn't awaited, because it can't end before that
  // is answered.
  void launch.retry()
  await asked[2]!.answer()
  expect(launch).toMatchObject({ isSettled: true, problem: '' })
})

const actions = (stop: string) => ({ exit: { params: { stop_loss_margin_ratio: stop } } })

test('right before a launch, only position actions that have changed since make the settings show anew', async () => {
  const launch = open()
  await asked[0]!.answer({ position_actions: actions('0.5') })
  const same = launch.isAsSeen()
  await asked[1]!.answer({ position_actions: actions('0.5'), fixed_qty: '3' })
  // The size in the reply has changed to 3, but only position actions count: the check passes and
  // the form keeps its 0.1.
  expect([await same, launch.form.values.fixed_qty]).toEqual([true, '0.1'])

  const changed = launch.isAsSeen()
  await asked[2]!.answer({ position_actions: actions('0.9') })
  // With the stop now at 0.9 the check says no, and the form already shows the new value for the
  // user to look at.
  expect([await changed, launch.form.values.stop_loss_margin_ratio]).toEqual([false, '0.9'])

  const unknown = launch.isAsSeen().catch(String)
  await asked[3]!.fail()
  expect(await unknown).toBe('Error: down')
  // A failed check rejects towards the launch but leaves the form usable, unlike a failed load of
  // the settings.
  expect(launch).toMatchObject({ isSettled: true, problem: '' })
})

test('a coin that is no longer offered stays, as a mistake; without one the service proposes', async () => {
  const gone = open({ symbol: 'OLDUSDT' })
  await asked[0]!.answer()
  // The service offers just BTCUSDT and ETHUSDT, yet the old coin isn't swapped silently for one
  // of them.
  expect(gone.form.values.symbol).toBe('OLDUSDT')
  expect(gone.form.mistakes).toMatchObject([{ key: 'symbol' }])
  const free = open({ symbol: '' })
  await asked[1]!.answer()
  expect(free.form.values.symbol).toBe('BTCUSDT')
})

const edit = () => scope.run(() => useConfigForm({ id: '1', isLaunch: false, isMartingale: false }))!

test('a number of coins is not saved on a coin that was chosen elsewhere meanwhile', () => {
  const form = edit()
  form.show({ symbol: 'BTCUSDT', fixed_qty: '0.1' })
  form.set({ fixed_qty: '0.5' })
  form.show({ symbol: 'BTCUSDT', fixed_qty: '0.2' })
  expect(form.values.fixed_qty).toBe('0.5')
  // On the same coin the user's 0.5 outlasted the new 0.2. With another coin it is dropped for the
  // 900 that belongs there.
  form.show({ symbol: 'DOGEUSDT', fixed_qty: '900' })
  expect(form.values).toMatchObject({ symbol: 'DOGEUSDT', fixed_qty: '900' })
})

test("the user's own edit, whose answer was lost, was not made elsewhere", () => {
  const form = edit()
  form.show({ leverage: 20, timeframe: '15m' })
  form.set({ leverage: '25' })
  // A leverage of 25 equals the user's own edit and isn't news, so only the timeframe is named.
  // The second call finds nothing, as news is given once.
  expect(form.findNews({ leverage: 25, timeframe: '1h' })).toHaveLength(1)
  expect(form.findNews({ leverage: 25, timeframe: '1h' })).toEqual([])
})

const exits = (take_profit_margin_ratio: string, stop_loss_margin_ratio: string) => ({
  position_actions: { exit: { params: { take_profit_margin_ratio, stop_loss_margin_ratio } } },
})

test('an edit that comes back after a reload names what was changed elsewhere in the same place', async () => {
  const before = edit()
  before.show({ leverage: 20, ...exits('0.8', '0.5') })
  before.set({ leverage: '25' })
  await nextTick()
  const after = edit()
  after.show({ leverage: 3, ...exits('0.8', '0.9') })
  expect(after.values).toMatchObject({ leverage: '25', stop_loss_margin_ratio: '0.9' })
  // The leverage was 20 when the user changed it to 25 and is 3 now, so it is named. The stop
  // wasn't touched by him and simply takes the new 0.9.
  expect(after.overtaken).toEqual(['mine_index_pages_bitgetDetailLeverage'])
})

test('what another phone has only written differently is no news', () => {
  const form = edit()
  form.show({ leverage: 5, ...exits('0.8000', '0.5000') })
  form.set({ leverage: '7' })
  // Values are compared as numbers: '5.0' equals 5 and '0.8' equals '0.8000', which leaves the
  // stop, from 0.5 to 0.9.
  expect(form.findNews({ leverage: '5.0', ...exits('0.8', '0.9') })).toEqual([
    'mine_index_pages_bitgetStopLossRatio',
  ])
})
