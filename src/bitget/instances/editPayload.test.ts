/*
 * Checks that the body of an edit holds what differs between the form and its instance, and that a
 * refused step can be read out of a reply. The edit helper reads the form from the same record
 * that it is compared with, so a case names only the texts that the user has changed.
 */
import { describe, expect, test } from 'vitest'
import { applyFieldChange } from '../config/changes'
import { readInstanceForm } from '../config/form'
import { actions, record } from '../config/sampleRecord'
import { buildInstanceConfigDiff, refusedStep } from './editPayload'

const edit = (change: Record<string, string>, instance: object = record()) =>
  buildInstanceConfigDiff({ ...readInstanceForm({ ...instance }), ...change }, { ...instance })

describe('an edit', () => {
  // The record starts with 3 opening orders, so emptying that field is a change and sends null. A
  // new size goes out as a whole: the mode, the margin of 50, and null for the size fields that
  // the mode doesn't use.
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
    // The body is empty only if changedActions finds no change either, since whatever it returns
    // is sent as position_actions.
    expect(edit(same, instance)).toEqual({})
    // A note is compared as text: 4.5 with a space after it is trimmed to the same note, but 4.50
    // is another one, though the numbers are equal.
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
    // The fixed rules and the 600 seconds stay, break_even_stop takes the place of trailing_both,
    // and the interval typed as '30' goes out as a number.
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
    // toMatchObject ignores additional properties, so it takes this check to show that the old
    // trailing figure is gone.
    expect(buildInstanceConfigDiff(changed, instance)).not.toHaveProperty(
      'position_actions.exit.params.trail_start_ratio',
    )
  })

  test('a refused step is told with its reason, else with the note', () => {
    expect(refusedStep({ ok: true })).toBeUndefined()
    // The step that failed brings no reason of its own, so the reply's note has to stand in.
    expect(
      refusedStep({ ok: false, steps: [{ ok: true }, { step: 'update', ok: false }], note: 'paused' }),
    ).toEqual({
      step: 'update',
      reason: 'paused',
    })
  })
})
