/*
 * Checks the round trip between a range grid profile and its form: toEditor makes the texts, typed
 * changes are laid over them, and fromEditor writes back what differs. The later tests look at the
 * share shown in place of an amount and at the messages of gridRules. All work on one sample
 * profile.
 */
import { beforeAll, expect, test } from 'vitest'
import { $tr, applyAppLocale } from '@/locale'
import { gridRules } from './fieldRules'
import { fromEditor, percentInPlace, toEditor, withSymbol } from './gridForm'
import { layOut, type RangeGridProfile } from './layout'

beforeAll(() => applyAppLocale('en'))

/**
 * Numbers stand beside texts, with a null, a nested venue record and a rule that no group names. A
 * round trip that unified types or dropped unknown settings would show.
 */
const profile: RangeGridProfile = {
  account: { margin_limit: '600.00', net_limit: 1200, note: null },
  symbols: {
    BTCUSDT: {
      entry_notional: '120',
      leverage: 5,
      add_notionals: ['6', 9],
      venue: { margin_mode: 'cross' },
      rules: { grid_distances: ['1', '1.6'], enable_recovery_add: true, reach_method: 'rank', new_rule: '7' },
      instrument: {
        price_step: '0.1',
        quantity_step: '0.0001',
        min_quantity: 0.0001,
        min_notional: '5',
        contract_size: '1',
      },
      sizing: { entry_pct: '0.015', add_pcts: ['0.01', '0.125'] },
    },
  },
}
const BTC = 'symbols.BTCUSDT'
const SIZING = `${BTC}.sizing`
const INSTRUMENT = `${BTC}.instrument`

/**
 * The typed values lie over a complete form, since a key missing from it would differ from its
 * former text and count as changed.
 */
const save = (typed: object) => fromEditor(profile, { ...toEditor(profile), ...typed })
const coinAfter = (typed: object) => save(typed).symbols.BTCUSDT!

test('what is not changed goes back as it came; what is changed as the service keeps it', () => {
  // The form holds leverage as the text "5", but an equal text is not written back, so the number
  // survives.
  expect(save({})).toEqual(profile)
  const { account, symbols } = save({
    'account.margin_limit': ' 12.50 ',
    [`${BTC}.leverage`]: '10',
    [`${BTC}.add_notionals`]: '6, 9，12',
    [`${BTC}.rules.grid_distances`]: '',
    [`${BTC}.rules.enable_recovery_add`]: false,
    [`${BTC}.rules.new_rule`]: '8',
  })
  expect(account).toEqual({ margin_limit: '12.50', net_limit: 1200, note: null })
  // A changed list is rewritten whole, so the 9 that was a number becomes '9' too. An emptied list
  // is [], not [''].
  expect(symbols.BTCUSDT).toEqual({
    ...profile.symbols.BTCUSDT,
    leverage: 10,
    add_notionals: ['6', '9', '12'],
    rules: { grid_distances: [], enable_recovery_add: false, reach_method: 'rank', new_rule: '8' },
  })
})

test('shares and contract specification are kept whole, or not at all', () => {
  expect(toEditor(profile)).toMatchObject({
    [`${SIZING}.entry_pct`]: '1.5',
    [`${SIZING}.add_pcts`]: '1, 12.5',
    [`${SIZING}.net_target_pct`]: '',
  })
  const { sizing } = coinAfter({ [`${SIZING}.add_pcts`]: '1,, 2，', [`${SIZING}.net_target_pct`]: '0.2' })
  // Changing one share rewrites the whole part, entry_pct included: 1.5 becomes 0.015 again. The
  // empty steps in "1,, 2，" are dropped.
  expect(sizing).toEqual({ entry_pct: '0.015', add_pcts: ['0.01', '0.02'], net_target_pct: '0.002' })

  const empty = Object.keys(toEditor(profile))
    .filter((key) => key.startsWith(SIZING) || key.startsWith(INSTRUMENT))
    .map((key) => [key, ''])
  const coin = coinAfter(Object.fromEntries(empty))
  expect(coin).not.toHaveProperty('sizing')
  expect(coin).not.toHaveProperty('instrument')
  expect(withSymbol(profile, 'ETHUSDT').symbols).toEqual({ ETHUSDT: profile.symbols.BTCUSDT })
})

test('an amount says which share counts in its place', () => {
  // A share of only spaces counts as empty, so add_notionals keeps its own amount.
  const form = { ...toEditor(profile), [`${SIZING}.add_pcts`]: ' ' }
  const fields = layOut(profile).coins[0]!.groups.flatMap((group) => group.fields)
  const shares = fields.map((field) => [field.name, percentInPlace(field, form)])
  expect(shares.filter(([, share]) => share)).toEqual([['entry_notional', '1.5']])
})

const NUMBERS = 'Only numbers, with commas between them'
const WHOLE = 'Only a whole number above 0'
const NUMBER = 'Only a number, such as 12.5'
const ALL_FIVE = 'Fill in all five of the contract specification, or none of them'
const percentOf = (field: string) => `${field}: only a percentage above 0 and below 100, such as 1 for 1%`

// 9007199254740991 is the largest integer that a JavaScript number holds safely; one more is
// refused. An empty list passes, but an empty item in add_notionals does not.
test.each([
  ['add_notionals', '6,,9', NUMBERS],
  ['add_notionals', '6, 9,', NUMBERS],
  ['add_notionals', '6, 9，12', ''],
  ['add_notionals', '', ''],
  ['leverage', '05', WHOLE],
  ['leverage', '5.0', WHOLE],
  ['leverage', '9007199254740992', WHOLE],
  ['leverage', '9007199254740991', ''],
  ['entry_notional', '1,200', NUMBER],
  ['entry_notional', '1e3', NUMBER],
  ['entry_notional', '', NUMBER],
  ['entry_notional', '12.50', ''],
  ['instrument.price_step', '', ALL_FIVE],
  ['instrument.price_step', '0.0', 'Price step: only a number above 0'],
  ['sizing.entry_pct', '', percentOf('First entry')],
  ['sizing.entry_pct', '100', percentOf('First entry')],
  ['sizing.entry_pct', '099.9', ''],
  ['sizing.add_pcts', '1, 0', percentOf('Add 2')],
  ['sizing.max_cycle_loss_pct', '-1', percentOf('Largest loss per cycle')],
])('with %s of "%s" the field says "%s"', (name, typed, problem) => {
  const key = `${BTC}.${name}`
  const before = toEditor(profile)
  const form = { ...before, [key]: typed }
  const rules = gridRules(profile, form, (field) => form[field] !== before[field])
  const problems = Object.entries(rules).map(([field, rule]) => [field, $tr(rule())])
  // All messages are compared, so one that also appeared at another field would fail the case.
  expect(Object.fromEntries(problems.filter(([, text]) => text))).toEqual(problem ? { [key]: problem } : {})
})
