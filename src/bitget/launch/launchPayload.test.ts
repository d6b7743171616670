/*
 * Checks what body a launch sends for given form values and strategy defaults. `launch` fills the
 * form from the defaults and lays the test's changes over it, so position actions appear only if a
 * change or `namesActions` calls for them. `actionsFor` starts one step earlier, with a service
 * reply that `readRunOptions` turns into defaults.
 */
import { describe, expect, test } from 'vitest'
import { buildLaunchDefaults } from '../config/form'
import { readRunOptions } from '../config/runOptions'
import { actions, record } from '../config/sampleRecord'
import type { ServiceRecord } from '../config/record'
import { buildLaunchPayload } from './launchPayload'

const launch = (
  change: Record<string, string> = {},
  defaults: ServiceRecord = record(),
  namesActions = false,
) =>
  buildLaunchPayload({
    credentialId: '12',
    autoStart: true,
    symbol: 'btcusdt',
    timeframe: '15m',
    values: { ...buildLaunchDefaults(defaults), ...change },
    defaults,
    namesActions,
  })

describe('a launch', () => {
  // The account '12' goes out as a number and the coin in capitals. The leverage is a number as
  // well, while the size stays text. Both loss limits are sent as null, not left out.
  test('untouched sends the account, the market and what the strategy has anyway', () =>
    expect(launch()).toEqual({
      credential_id: 12,
      auto_start: true,
      symbol: 'BTCUSDT',
      timeframe: '15m',
      daily_loss_limit_usdt: null,
      daily_loss_limit_ratio: null,
      leverage: 20,
      sizing_percent: '0.05',
      sizing_mode: 'equity_percent',
    }))

  test('leaves the take profit and the modes to the strategy where they are emptied', () => {
    const emptied = { take_profit_margin_ratio: '', stop_loss_margin_ratio: '', position_mode: '' }
    expect(launch(emptied)).not.toHaveProperty('position_actions')

    const hedged = actions({ position: { mode: 'hedge_limited', params: { max_net_exposure_usdt: '500' } } })
    // As soon as one ratio differs, the position actions are sent as a whole. The emptied fields
    // are then filled from the defaults: the take profit of '0.8' and the hedge mode with its 500
    // stand beside the new stop of '0.4'.
    const changed = launch(
      { ...emptied, stop_loss_margin_ratio: '0.4' },
      record({ position_actions: hedged }),
    )
    expect(changed.position_actions).toMatchObject({
      exit: { params: { take_profit_margin_ratio: '0.8', stop_loss_margin_ratio: '0.4' } },
      position: { mode: 'hedge_limited', params: { max_net_exposure_usdt: '500' } },
    })
  })

  // `toMatchObject` compares arrays at full length, so a take profit rule without a ratio would
  // fail here.
  test('never has a rule without its ratio', () =>
    expect(
      launch({ stop_loss_margin_ratio: '0.4' }, record({ position_actions: {} })).position_actions,
    ).toMatchObject({ exit: { rules: ['stop_loss_margin'], params: { stop_loss_margin_ratio: '0.4' } } }))

  test('has the rule of a ratio that the user has set, and of no other', () => {
    // The defaults hold a take profit ratio but not its rule. Setting the stop adds the rule of
    // the stop alone and keeps 'time_stop'.
    const exit = {
      rules: ['time_stop'],
      params: { take_profit_margin_ratio: '0.8', max_holding_seconds: 60 },
    }
    const defaults = record({ position_actions: actions({ exit }) })
    expect(launch({ stop_loss_margin_ratio: '0.4' }, defaults).position_actions).toMatchObject({
      exit: { rules: ['stop_loss_margin', 'time_stop'] },
    })
  })

  test('keeps the digits of a long account id', () => {
    // This id is above 9007199254740991, the largest integer up to which a number is exact, so it
    // stays text.
    const credentialId = '12345678901234567890'
    const body = buildLaunchPayload({
      credentialId,
      autoStart: false,
      symbol: '',
      timeframe: '',
      values: {},
      defaults: {},
    })
    expect(body).toMatchObject({ credential_id: credentialId, auto_start: false })
  })
})

/** The position actions of a launch where the strategy's defaults are these. */
function actionsFor(values: object, change: Record<string, string> = {}) {
  const reply = { symbols: ['BTCUSDT'], timeframes: ['15m'], default_config: { values } }
  const { defaults, isScattered } = readRunOptions(reply)!
  // `isScattered` goes in as `namesActions`, so the actions are sent even if the user has changed
  // nothing.
  return launch(change, defaults!, isScattered).position_actions
}
/**
 * The number 0.9 is launched as the text '0.9', and '1.20' keeps its last zero.
 */
const EXITS = { take_profit_margin_ratio: 0.9, stop_loss_margin_ratio: '1.20' }
const exit = (stop: string, ...rules: string[]) => ({
  rules: ['take_profit_margin', 'stop_loss_margin', ...rules],
  params: { take_profit_margin_ratio: '0.9', stop_loss_margin_ratio: stop },
})
const { exit: _, ...noExit } = actions()

describe('defaults at the top', () => {
  // Ratios at the top win over those in `position_actions`: 0.9 is launched although the nested
  // take profit is 0.8. A change by the user wins over both, as '0.4' does over '1.20'.
  test.each([
    ['are launched as they show', { position_actions: noExit }, {}, { exit: exit('1.20') }],
    ['need no others', {}, { opposite_signal_action: 'ignore' }, { exit: exit('1.20') }],
    ['count before the others', { position_actions: actions() }, {}, { exit: exit('1.20') }],
    [
      'may be any of them',
      { dynamic_protection_rule: 'atr_trailing', opposite_signal_action: 'close_half', reverse_ratio: 0.3 },
      { stop_loss_margin_ratio: '0.4' },
      {
        exit: exit('0.4', 'atr_trailing'),
        opposite_signal_action: 'close_half',
        reverse: { params: { reverse_ratio: '0.3' } },
      },
    ],
  ])('%s', (_, more, change, sent) => expect(actionsFor({ ...EXITS, ...more }, change)).toMatchObject(sent))

  // `toEqual` is needed here, since `toMatchObject` would let an added exit pass.
  test('without exits, another choice launches none: a martingale has rules of its own', () =>
    expect(actionsFor({ position_actions: noExit }, { opposite_signal_action: 'ignore' })).toEqual({
      ...noExit,
      opposite_signal_action: 'ignore',
    }))
})
