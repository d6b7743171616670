/*
 * Checks the rules that keep an instance's form consistent, from its defaults to the sections on
 * screen. Most tests read a form from the sample record, change a few values, and look at the
 * dependent fields, the keys of the reported mistakes or the options offered. Two distinctions run
 * through them: a launch may leave some values to the strategy where an edit may not, and what the
 * record already has can excuse a value that would otherwise be a mistake.
 */
import { describe, expect, test } from 'vitest'
import { applyFieldChange, correctPositionModeForPartial } from './changes'
import { buildLaunchDefaults, followDefaults, readInstanceForm } from './form'
import { findMistakes } from './rules'
import { actions, record } from './sampleRecord'
import { configSections, isStopTooLate } from './sections'
import { switchSizingMode, switchSymbol } from './sizing'

test('new defaults replace what the user has left alone, and the size as a whole', () => {
  const before = buildLaunchDefaults(record())
  const now = buildLaunchDefaults(
    record({
      leverage: 50,
      sizing_percent: '0.1',
      position_actions: actions({ exit: { params: { take_profit_margin_ratio: '0.5' } } }),
    }),
  )
  // The arguments are the form, the defaults it started from and the new ones. Leverage equals its
  // old default, so it moves to 50. The user's take-profit of 1 stays. The size counts as one
  // group: as its mode was changed, the percentage stays at 0.05 although nobody touched it.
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

describe('choices that belong together', () => {
  const form = readInstanceForm(record())
  // Each of the two settings pulls the other along, since a pair that contradicts itself would be
  // reported as a mistake. Leaving one to the strategy leaves the other to it as well.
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
    // One-way mode doesn't ask for a net limit, so the 500 is cleared. No original form is passed,
    // so there is no earlier number to return to. The opening hours are exempt, because they don't
    // depend on the mode.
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
    // A number survives a change of rule only if the new rule asks for the same parameter in the
    // same unit. Otherwise 0.1 of the margin would be taken for a factor of 0.1.
    expect(choose('trailing_stop_margin')).toHaveProperty('trail_drawdown_ratio', '0.1')
    expect(choose('parabolic_trailing')).toHaveProperty('trail_drawdown_ratio', '')
  })

  test('a partial reverse needs a hedge mode', () => {
    const partial = applyFieldChange(form, 'reverse_mode', 'partial')
    expect(correctPositionModeForPartial(partial, ['hedge_limited']).position_mode).toBe('hedge_limited')
    // Passing undefined selects the default list of hedge modes. The form's empty mode stands for
    // the original one, which already allows a partial reverse, so the form comes back unchanged.
    expect(
      correctPositionModeForPartial({ ...partial, position_mode: '' }, undefined, {
        position_mode: 'hedge_independent',
      }).position_mode,
    ).toBe('')
  })

  test('a number of coins is not carried to another coin, nor a size to another mode', () => {
    const sized = { ...switchSizingMode(form, 'quantity'), fixed_qty: '0.5' }
    expect(sized).toHaveProperty('sizing_percent', '')
    // 0.5 of one coin is a very different size in another, so a new symbol empties it. Choosing
    // BTCUSDT keeps the number.
    expect(switchSymbol(sized, 'ETHUSDT')).toMatchObject({ symbol: 'ETHUSDT', fixed_qty: '' })
    expect(switchSymbol(sized, 'BTCUSDT').fixed_qty).toBe('0.5')
  })
})

/**
 * Spreads the change over the form without applyFieldChange, so that contradicting pairs can be
 * tested at all. No original form is passed, so nothing is excused by it. The keys are compared as
 * a whole list, which means that an additional mistake fails a case too.
 */
const wrongIn = (change: Record<string, string>, isLaunch = false) =>
  findMistakes({ ...readInstanceForm(record()), ...change }, { isLaunch }).map(({ key }) => key)

describe('mistakes', () => {
  // Where two fields clash, just one key is reported: equal hours are blamed on the start,
  // contradicting modes on the signal's action. Hours from 22:00 to 02:00 are fine, as they run
  // past midnight. In the last case the offset of 0 is accepted, and only the missing holding time
  // is a mistake.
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

  // Leaving out just one ratio is a mistake even at a launch, and it is reported at the empty
  // field.
  test('a launch may leave both ratios to the strategy, not one', () => {
    expect(wrongIn({ take_profit_margin_ratio: '', stop_loss_margin_ratio: '' }, true)).toEqual([])
    expect(wrongIn({ take_profit_margin_ratio: '' }, true)).toEqual(['take_profit_margin_ratio'])
  })
})

describe('what the record has counts', () => {
  const own = readInstanceForm(record())
  // Unlike wrongIn, this passes the original form, against which findMistakes can compare the
  // change.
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
    // The options offer only ETHUSDT. An edit that leaves the symbol alone passes, but a launch
    // with the same symbol doesn't, nor does an edit that moves to another symbol outside the
    // list.
    expect(keys({}, { options })).toEqual([])
    expect(keys({}, { options, isLaunch: true })).toEqual(['symbol'])
    expect(keys({ symbol: 'SOLUSDT' }, { options })).toEqual(['symbol'])
  })

  test('a position mode that is left to the strategy is its own', () => {
    const hedged = record({ position_actions: actions({ position: { mode: 'hedge_limited' } }) })
    const form = { ...readInstanceForm(hedged), position_mode: '', opposite_signal_action: 'open_hedge' }
    expect(findMistakes(form, { isLaunch: true, own: readInstanceForm(hedged) })).toEqual([])
    const context = { record: hedged, isLaunch: true, config: null, actions: null }
    // Takes the first two options by position, so the empty choice has to come before one-way. The
    // empty one stands for the strategy's hedge mode and stays available, while one-way can't hold
    // both sides.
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
    // The original has no ratios either, so the edit removes nothing. Against a record that has
    // both, the same empty fields are two mistakes.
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
  // The order matters here. The fixed ratios come first, then the choice of rules, then the
  // parameters of both rules in the comma-separated value.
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

// A stop at 0.95 leaves 5% of the margin. At 10x that is 0.5% of the position's value, at 50x only
// 0.1%, too little to stay ahead of liquidation. A stop at 1 is too late even with no leverage
// given, and an empty stop never is. A take-profit of 1.6 isn't affected, since it lies on the
// winning side.
test.each([
  ['stop_loss_margin_ratio', '0.95', '10', false],
  ['stop_loss_margin_ratio', '0.95', '50', true],
  ['stop_loss_margin_ratio', '1', '', true],
  ['stop_loss_margin_ratio', '', '10', false],
  ['take_profit_margin_ratio', '1.6', '10', false],
])('liquidation comes before a %s of "%s" at %sx: %s', (key, ratio, leverage, isLate) =>
  expect(isStopTooLate(key, ratio, leverage)).toBe(isLate),
)
