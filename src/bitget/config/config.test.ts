import { describe, expect, test } from 'vitest'
import { applyFieldChange, correctPositionModeForPartial } from './changes'
import { buildLaunchDefaults, followDefaults, readInstanceForm } from './form'
import { buildInstanceConfigDiff, buildLaunchPayload, refusedStep } from './payload'
import { findMistakes } from './rules'
import { configSections, isStopTooLate } from './sections'
import { switchSizingMode, switchSymbol } from './sizing'

const actions = (more: object = {}) => ({
  exit: {
    rules: ['take_profit_margin', 'stop_loss_margin'],
    params: { take_profit_margin_ratio: '0.8', stop_loss_margin_ratio: '0.5' },
  },
  position: { mode: 'one_way', params: { entry_direction: 'both' } },
  reverse: { mode: 'none', params: {} },
  opposite_signal_action: 'close_all',
  ...more,
})
const record = (more: object = {}) => ({
  symbol: 'BTCUSDT',
  timeframe: '15m',
  leverage: 20,
  sizing_mode: 'equity_percent',
  sizing_percent: '0.05',
  position_actions: actions(),
  ...more,
})

const launch = (change: Record<string, string> = {}, defaults = record()) =>
  buildLaunchPayload({
    credentialId: '12',
    autoStart: true,
    symbol: 'btcusdt',
    timeframe: '15m',
    values: { ...buildLaunchDefaults(defaults), ...change },
    defaults,
  })

const edit = (change: Record<string, string>, instance: object = record()) =>
  buildInstanceConfigDiff({ ...readInstanceForm({ ...instance }), ...change }, { ...instance })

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

  test('new defaults replace what the user has left alone, and the size as a whole', () => {
    const before = buildLaunchDefaults(record())
    const now = buildLaunchDefaults(
      record({
        leverage: 50,
        sizing_percent: '0.1',
        position_actions: actions({ exit: { params: { take_profit_margin_ratio: '0.5' } } }),
      }),
    )
    const followed = followDefaults(
      { ...before, take_profit_margin_ratio: '1', sizing_mode: 'margin' },
      before,
      now,
    )
    expect(followed).toMatchObject({
      leverage: '50',
      take_profit_margin_ratio: '1',
      sizing_mode: 'margin',
      sizing_percent: '0.05',
    })
  })
})

describe('an edit', () => {
  test.each([
    ['nothing', {}, {}],
    ['an emptied count', { max_opening_orders: '' }, { max_opening_orders: null }],
    ['an emptied limit', { max_total_exposure: '' }, {}],
    ['a limit', { max_total_exposure: '100' }, { max_total_exposure: '100' }],
    ['another account', { credential_id: '7' }, { credential_id: 7 }],
    [
      'another size',
      { sizing_mode: 'margin', fixed_margin_usdt: '50', sizing_percent: '' },
      {
        sizing_mode: 'margin',
        fixed_margin_usdt: '50',
        fixed_qty: null,
        fixed_notional_usdt: null,
        sizing_percent: null,
      },
    ],
  ])('sends %s as it is', (_, change, body) =>
    expect(edit(change, record({ max_opening_orders: 3 }))).toEqual(body),
  )

  test('knows the same number and the same name in other letters', () => {
    const instance = record({ note: '4.5' })
    const same = { note: '4.5 ', leverage: '20.0', sizing_percent: '.050', take_profit_margin_ratio: '0.80' }
    expect(edit(same, instance)).toEqual({})
    expect(edit({ note: '4.50' }, instance)).toEqual({ note: '4.50' })
  })

  test('replaces only the moving protection', () => {
    const exit = {
      rules: ['take_profit_margin', 'stop_loss_margin', 'time_stop', 'trailing_both'],
      params: {
        take_profit_margin_ratio: '1',
        stop_loss_margin_ratio: '1',
        trail_start_ratio: '0.2',
        trail_drawdown_ratio: '0.1',
        max_holding_seconds: 600,
      },
    }
    const instance = record({ position_actions: actions({ exit }) })
    const form = applyFieldChange(readInstanceForm(instance), 'dynamic_protection_rule', 'break_even_stop')
    const changed = {
      ...form,
      break_even_trigger_ratio: '0.3',
      break_even_offset_ratio: '0',
      protect_update_interval_seconds: '30',
    }
    expect(buildInstanceConfigDiff(changed, instance)).toMatchObject({
      position_actions: {
        exit: {
          rules: ['take_profit_margin', 'stop_loss_margin', 'time_stop', 'break_even_stop'],
          params: {
            take_profit_margin_ratio: '1',
            stop_loss_margin_ratio: '1',
            max_holding_seconds: 600,
            break_even_trigger_ratio: '0.3',
            break_even_offset_ratio: '0',
            protect_update_interval_seconds: 30,
          },
        },
      },
    })
    expect(buildInstanceConfigDiff(changed, instance)).not.toHaveProperty(
      'position_actions.exit.params.trail_start_ratio',
    )
  })

  test('a refused step is told with its reason, else with the note', () => {
    expect(refusedStep({ ok: true })).toBeUndefined()
    expect(
      refusedStep({ ok: false, steps: [{ ok: true }, { step: 'update', ok: false }], note: 'paused' }),
    ).toEqual({
      step: 'update',
      reason: 'paused',
    })
  })
})

describe('choices that belong together', () => {
  const form = readInstanceForm(record())
  test.each([
    ['opposite_signal_action', 'close_and_reverse', { reverse_mode: 'immediate' }],
    ['opposite_signal_action', '', { reverse_mode: '' }],
    ['reverse_mode', 'close_only', { opposite_signal_action: 'close_all' }],
    ['reverse_mode', 'none', { opposite_signal_action: 'ignore' }],
    ['reverse_mode', '', { opposite_signal_action: '' }],
  ])('%s %s', (key, value, others) =>
    expect(applyFieldChange(form, key, value)).toMatchObject({ [key]: value, ...others }),
  )

  test('what a mode asked for goes with it', () => {
    const hedged = {
      ...form,
      position_mode: 'hedge_limited',
      max_net_exposure_usdt: '500',
      opening_start: '09:00',
    }
    expect(applyFieldChange(hedged, 'position_mode', 'one_way')).toMatchObject({
      max_net_exposure_usdt: '',
      opening_start: '09:00',
    })
  })

  test('a share of the margin does not go on as a factor', () => {
    const trailing = {
      ...form,
      dynamic_protection_rule: 'trailing_both',
      trail_start_ratio: '0.2',
      trail_drawdown_ratio: '0.1',
    }
    const choose = (rule: string) => applyFieldChange(trailing, 'dynamic_protection_rule', rule)
    expect(choose('trailing_stop_margin')).toHaveProperty('trail_drawdown_ratio', '0.1')
    expect(choose('parabolic_trailing')).toHaveProperty('trail_drawdown_ratio', '')
  })

  test('a partial reverse needs a hedge mode', () => {
    const partial = applyFieldChange(form, 'reverse_mode', 'partial')
    expect(correctPositionModeForPartial(partial, ['hedge_limited']).position_mode).toBe('hedge_limited')
    expect(
      correctPositionModeForPartial({ ...partial, position_mode: '' }, undefined, {
        position_mode: 'hedge_independent',
      }).position_mode,
    ).toBe('')
  })

  test('a number of coins is not carried to another coin, nor a size to another mode', () => {
    const sized = { ...switchSizingMode(form, 'quantity'), fixed_qty: '0.5' }
    expect(sized).toHaveProperty('sizing_percent', '')
    expect(switchSymbol(sized, 'ETHUSDT')).toMatchObject({ symbol: 'ETHUSDT', fixed_qty: '' })
    expect(switchSymbol(sized, 'BTCUSDT').fixed_qty).toBe('0.5')
  })
})

const wrongIn = (change: Record<string, string>, isLaunch = false) =>
  findMistakes({ ...readInstanceForm(record()), ...change }, { isLaunch }).map(({ key }) => key)

describe('mistakes', () => {
  test.each<[string, Record<string, string>, string[]]>([
    ['nothing', {}, []],
    ['a negative limit', { max_total_exposure: '-5' }, ['max_total_exposure']],
    ['a comma', { daily_loss_limit_usdt: '1,5' }, ['daily_loss_limit_usdt']],
    ['half a leverage', { leverage: '2.5' }, ['leverage']],
    ['more than all funds', { sizing_percent: '1.5' }, ['sizing_percent']],
    ['no take profit', { take_profit_margin_ratio: '' }, ['take_profit_margin_ratio']],
    ['hours past midnight', { opening_start: '22:00', opening_end: '02:00' }, []],
    ['hours without length', { opening_start: '09:00', opening_end: '09:00' }, ['opening_start']],
    ['one lot', { position_mode: 'lot_pooled', max_lots: '1' }, ['max_lots']],
    ['no net limit', { position_mode: 'hedge_limited' }, ['max_net_exposure_usdt']],
    ['sides without limits', { position_mode: 'hedge_independent' }, []],
    [
      'a reverse of all',
      {
        reverse_mode: 'partial',
        opposite_signal_action: 'close_and_reverse',
        position_mode: 'hedge_limited',
        max_net_exposure_usdt: '9',
        reverse_ratio: '1',
        reverse_intent_ttl_seconds: '30',
      },
      ['reverse_ratio'],
    ],
    [
      'modes that contradict',
      { reverse_mode: 'none', opposite_signal_action: 'close_and_reverse' },
      ['opposite_signal_action'],
    ],
    [
      'a protection that ends never',
      {
        dynamic_protection_rule: 'time_decay_protection',
        break_even_offset_ratio: '0',
        protect_update_interval_seconds: '30',
      },
      ['max_holding_seconds'],
    ],
  ])('%s', (_, change, keys) => expect(wrongIn(change)).toEqual(keys))

  test('a launch may leave both ratios to the strategy, not one', () => {
    expect(wrongIn({ take_profit_margin_ratio: '', stop_loss_margin_ratio: '' }, true)).toEqual([])
    expect(wrongIn({ take_profit_margin_ratio: '' }, true)).toEqual(['take_profit_margin_ratio'])
  })
})

describe('what the record has counts', () => {
  const own = readInstanceForm(record())
  const keys = (change: Record<string, string>, rules: Parameters<typeof findMistakes>[1]) =>
    findMistakes({ ...own, ...change }, { own, ...rules }).map(({ key }) => key)

  test('an empty size is the strategy’s own only in its own mode', () => {
    expect(keys({ sizing_percent: '' }, { isLaunch: true })).toEqual([])
    expect(keys({ sizing_percent: '', sizing_mode: 'quantity' }, { isLaunch: true })).toEqual(['fixed_qty'])
    expect(keys({ sizing_percent: '' }, {})).toEqual(['sizing_percent'])
  })

  test('an instance stays with a coin that no launch can have any more', () => {
    const options = {
      symbols: ['ETHUSDT'],
      timeframes: ['15m'],
      symbol: '',
      timeframe: '',
      leverage: null,
      defaults: null,
    }
    expect(keys({}, { options })).toEqual([])
    expect(keys({}, { options, isLaunch: true })).toEqual(['symbol'])
    expect(keys({ symbol: 'SOLUSDT' }, { options })).toEqual(['symbol'])
  })

  test('a position mode that is left to the strategy is its own', () => {
    const hedged = record({ position_actions: actions({ position: { mode: 'hedge_limited' } }) })
    const form = { ...readInstanceForm(hedged), position_mode: '', opposite_signal_action: 'open_hedge' }
    expect(findMistakes(form, { isLaunch: true, own: readInstanceForm(hedged) })).toEqual([])
    const context = { record: hedged, isLaunch: true, config: null, actions: null }
    const [left, oneWay] = configSections(form, context)[0]!.fields.find(
      ({ key }) => key === 'position_mode',
    )!.options!
    expect(left).toMatchObject({ value: '', unavailable: undefined })
    expect(oneWay).toMatchObject({ value: 'one_way', unavailable: 'bg_form_open_hedge_needs' })
  })

  test('an edit keeps a leverage: the strategy’s own may be any', () => {
    expect(keys({ leverage: '' }, {})).toEqual(['leverage'])
    expect(keys({ leverage: '' }, { isLaunch: true })).toEqual([])
  })

  test('a strategy without a fixed protection can be edited without one', () => {
    const bare = { ...own, take_profit_margin_ratio: '', stop_loss_margin_ratio: '' }
    expect(findMistakes(bare, { own: bare })).toEqual([])
    expect(keys({ take_profit_margin_ratio: '', stop_loss_margin_ratio: '' }, {})).toHaveLength(2)
  })
})

test('the sections show what the values ask for, and why a mode cannot be chosen', () => {
  const instance = record({ position_actions: actions({ position: { mode: 'lot_independent' } }) })
  const values = {
    ...readInstanceForm(instance),
    opposite_signal_action: 'ignore',
    dynamic_protection_rule: 'step_trailing,time_decay_protection',
  }
  const [execution, protection, turns] = configSections(values, {
    record: instance,
    isLaunch: false,
    config: null,
    actions: null,
  })
  const positionMode = execution!.fields.find(({ key }) => key === 'position_mode')!
  expect(positionMode.options?.[0]).toMatchObject({ value: 'lot_independent' })
  expect(protection!.fields.map(({ key }) => key)).toEqual([
    'take_profit_margin_ratio',
    'stop_loss_margin_ratio',
    'dynamic_protection_rule',
    'trail_step_ratio',
    'max_holding_seconds',
    'break_even_offset_ratio',
    'protect_update_interval_seconds',
  ])
  // An ignored signal reverses nothing.
  expect(turns!.fields.map(({ key }) => key)).toEqual(['opposite_signal_action'])
  const openHedge = configSections(
    { ...values, opposite_signal_action: 'open_hedge' },
    { record: instance, isLaunch: false, config: null, actions: null },
  )
  const modes = openHedge[0]!.fields.find(({ key }) => key === 'position_mode')!.options!
  expect(modes.find(({ value }) => value === 'one_way')).toHaveProperty(
    'unavailable',
    'bg_form_open_hedge_needs',
  )
})

test.each([
  ['stop_loss_margin_ratio', '0.99', false],
  ['stop_loss_margin_ratio', '1', true],
  ['stop_loss_margin_ratio', '', false],
  ['take_profit_margin_ratio', '1.6', false],
])('liquidation comes before a %s of "%s": %s', (key, ratio, isLate) =>
  expect(isStopTooLate(key, ratio)).toBe(isLate),
)
