/*
 * Checks the figures that `configParts` makes of a sample record. There are no catalogues, so
 * modes get the app's own names, and a dynamic rule shows as its code.
 */
import { expect, test } from 'vitest'
import { actions, record } from '../config/sampleRecord'
import { configParts, NO_CATALOGUES } from './configFigures'
import { readInstance } from './instance'

test('a confirmation says when a strategy opens, what limits its mode, and that there is no stop', () => {
  const position = {
    mode: 'hedge_limited',
    params: {
      entry_direction: 'short_only',
      opening_start: '22:00',
      opening_end: '06:00',
      max_net_exposure_usdt: '2000',
    },
  }
  const exit = {
    rules: ['take_profit_margin', 'step_trailing'],
    params: { take_profit_margin_ratio: '0.8', trail_step_ratio: '0.1' },
  }
  const instance = readInstance(record({ position_actions: actions({ position, exit }) }))
  // The first two parts, overview and limits, are skipped.
  const [, , opening, protection] = configParts(instance, NO_CATALOGUES).map(({ figures }) =>
    figures.map(({ value }) => value),
  )
  expect(opening).toEqual(expect.arrayContaining(['仅做空', '22:00 – 06:00', '2,000 USDT']))
  // In order: take profit 0.8, no stop loss, the trailing rule, and its step of 0.1.
  expect(protection).toEqual(['80%', '无', 'step_trailing', '10%'])
})

test.each([
  ['1.5', 'strategy_liquidation_first'],
  ['0.5', undefined],
])('a stop loss at %s of the margin says whether liquidation comes first', (ratio, note) => {
  const exit = { rules: ['stop_loss_margin'], params: { stop_loss_margin_ratio: ratio } }
  const instance = readInstance(record({ position_actions: actions({ exit }) }))
  // Protection is the last part, and the stop loss its second figure.
  expect(configParts(instance, NO_CATALOGUES).at(-1)!.figures[1]).toMatchObject({ note })
})
