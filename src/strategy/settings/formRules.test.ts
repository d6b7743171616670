/*
 * Checks the rules for a strategy's settings and for a grid's price range by listing the fields
 * that each set of values makes wrong.
 */
import { expect, test } from 'vitest'
import { gridRules, settingsRules } from './formRules'
import { DEFAULT_START_FORM } from './startForm'

/**
 * A rule returns a text key, or "" if the field is fine. Names come in the order in which the
 * rules are declared, so the expected lists must follow it.
 */
const wrongIn = (rules: Record<string, () => string>) =>
  Object.keys(rules).filter((name) => rules[name]?.() !== '')

// The exits may be 0, while the limits start at 1. A run time may pass midnight; only equal start
// and end times are wrong.
test.each([
  [{}, []],
  [{ leverage: '0' }, ['leverage']],
  [{ leverage: '2.5' }, ['leverage']],
  [{ leverage: '201' }, ['leverage']],
  [{ order: { mode: 'quote', amount: '1,5', percent: '' } }, ['order']],
  [{ order: { mode: 'contracts', amount: '10.5', percent: '' } }, ['order']],
  [{ order: { mode: 'contracts', amount: '10', percent: '' } }, []],
  [{ order: { mode: 'percent', amount: '20', percent: '' } }, ['order']],
  [{ takeProfit: '0', stopLoss: '0', maxOrders: '1', maxLossStreak: '1.5' }, []],
  [
    { takeProfit: ' ', stopLoss: '-1', maxOrders: '0', maxLossStreak: 'ten' },
    ['takeProfit', 'stopLoss', 'maxOrders', 'maxLossStreak'],
  ],
  [{ startTime: '09:00', endTime: '09:00' }, ['runTime']],
  [{ startTime: '22:00', endTime: '04:00' }, []],
] as const)('%j is wrong in %j', (values, names) => {
  expect(wrongIn(settingsRules({ ...DEFAULT_START_FORM, ...values }))).toEqual(names)
})

// Equal prices are already wrong, and a grid needs a count of at least 2. An empty bound skips the
// comparison.
test.each([
  [['100', '99', '2'], []],
  [
    ['100', '100', '1'],
    ['lowerPrice', 'gridCount'],
  ],
  // It also trades without them.
  [['', '', ''], []],
  [['', '99', ''], []],
] as const)('a grid with the range %j is wrong in %j', ([upperPrice, lowerPrice, gridCount], names) => {
  const range = { upperPrice, lowerPrice, gridCount }
  expect(wrongIn(gridRules(range, () => true))).toEqual(names)
  // The same ranges are fine for a strategy that isn't a grid.
  expect(wrongIn(gridRules(range, () => false))).toEqual([])
})
