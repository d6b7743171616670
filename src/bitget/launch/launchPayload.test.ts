import { describe, expect, test } from 'vitest'
import { buildLaunchDefaults } from '../config/form'
import { actions, record } from '../config/sampleRecord'
import { buildLaunchPayload } from './launchPayload'

const launch = (change: Record<string, string> = {}, defaults = record()) =>
  buildLaunchPayload({
    credentialId: '12',
    autoStart: true,
    symbol: 'btcusdt',
    timeframe: '15m',
    values: { ...buildLaunchDefaults(defaults), ...change },
    defaults,
  })

describe('a launch', () => {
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
    const changed = launch(
      { ...emptied, stop_loss_margin_ratio: '0.4' },
      record({ position_actions: hedged }),
    )
    expect(changed.position_actions).toMatchObject({
      exit: { params: { take_profit_margin_ratio: '0.8', stop_loss_margin_ratio: '0.4' } },
      position: { mode: 'hedge_limited', params: { max_net_exposure_usdt: '500' } },
    })
  })

  test('never has a rule without its ratio', () =>
    expect(
      launch({ stop_loss_margin_ratio: '0.4' }, record({ position_actions: {} })).position_actions,
    ).toMatchObject({ exit: { rules: ['stop_loss_margin'], params: { stop_loss_margin_ratio: '0.4' } } }))

  test('has the rule of a ratio that the user has set, and of no other', () => {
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
