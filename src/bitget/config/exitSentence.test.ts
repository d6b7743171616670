/*
 * Checks the sentence that tells users how a position ends. The helpers build a record from a few
 * changed position actions, and the result is compared word for word, in English first and then in
 * Chinese. Where the settings are unknown or contradict each other, the expected result is no
 * sentence at all, so that users aren't told something wrong. The last test checks that a form
 * gives the same sentence as the record it was read from.
 */
import { expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { exitSentence, formExitSentence } from './exitSentence'
import { readInstanceForm } from './form'
import { actions, record } from './sampleRecord'

/**
 * Flattens the result to one string, so that a table row can check text and warning together: "! "
 * marks a warning, and "" means that there is no sentence.
 */
const told = (settings: object, isMartingale = false) => {
  const sentence = exitSentence(record(settings), isMartingale)
  return sentence?.warns ? `! ${sentence.text}` : (sentence?.text ?? '')
}
const withActions = (more: object) => told({ position_actions: actions(more) })
const martingale = (more: object) => told({ position_actions: actions(more) }, true)
const exits = (rules: string[], params: object) => ({ exit: { rules, params } })
const FIXED = ['take_profit_margin', 'stop_loss_margin']
const RATIOS = { take_profit_margin_ratio: '0.8', stop_loss_margin_ratio: '0.015' }
const position = (params: object) => ({ position: { mode: 'hedge_limited', params } })
const bySignal = (opposite_signal_action: unknown) => ({ opposite_signal_action })
const AT = 'Each position closes at +80% or -50% of its margin'

// Having no stop-loss warns only if an opposite signal doesn't close the position either. The
// rules and their ratios must agree: fixed rules without numbers give no sentence, nor do numbers
// without rules. One unknown rule, such as time_stop, silences the whole sentence.
test.each([
  [{}, `${AT}; an opposite signal closes it earlier.`],
  [
    exits(FIXED, RATIOS),
    'Each position closes at +80% or -1.5% of its margin; an opposite signal closes it earlier.',
  ],
  [
    exits([...FIXED, 'trailing_both'], RATIOS),
    'Each position closes at +80% or -1.5% of its margin; moving protection can close it earlier; an opposite signal closes it earlier.',
  ],
  [exits([], {}), 'A position has no fixed take-profit or stop-loss; an opposite signal closes it.'],
  [
    { ...exits([], {}), ...bySignal('ignore') },
    "! A position has no fixed take-profit or stop-loss; an opposite signal doesn't close it.",
  ],
  [
    { ...exits(['take_profit_margin'], { take_profit_margin_ratio: 0.8 }), ...bySignal('ignore') },
    "! Each position closes at +80% of its margin; an opposite signal doesn't close it. No stop-loss.",
  ],
  [bySignal('close_and_reverse'), `${AT}; an opposite signal closes it earlier and opens one the other way.`],
  // Where only long positions may open, none does.
  [
    { ...bySignal('close_and_reverse'), ...position({ entry_direction: 'long_only' }) },
    `${AT}; an opposite signal closes it earlier.`,
  ],
  [
    { ...bySignal('reduce_to_ratio'), ...position({ reduce_first_ratio: '0.25' }) },
    `${AT}; an opposite signal closes 25% of it.`,
  ],
  [
    { ...bySignal('close_half'), reverse: { mode: 'none', params: { reverse_ratio: 0.5 } } },
    `${AT}; an opposite signal closes 50% of it.`,
  ],
  [bySignal('open_hedge'), `${AT}; an opposite signal leaves it open and opens one the other way.`],
  // Nobody knows what the service does with these.
  [bySignal(undefined), ''],
  [bySignal('reduce_to_ratio'), ''],
  [bySignal('wait_for_it'), ''],
  [{ exit: undefined }, ''],
  [exits(FIXED, {}), ''],
  [exits([], RATIOS), ''],
  [exits([...FIXED, 'time_stop'], RATIOS), ''],
])('with %j, positions end like this: %s', async (more, text) => {
  await applyAppLocale('en')
  expect(withActions(more)).toBe(text)
})

test('a stop-loss that comes after the liquidation is told, and a martingale closes by rules of its own, too', async () => {
  await applyAppLocale('zh-Hans')
  // 1.1 is 110% of the margin, more than the position can lose before it is liquidated, hence the
  // warning.
  const late = exits(FIXED, { ...RATIOS, stop_loss_margin_ratio: '1.1' })
  expect(withActions(late)).toBe(
    '! 盈利达到保证金的 80% 或亏损达到 110% 时平仓；出现反向信号时提前平仓。但通常还没亏到止损就会先被强平。',
  )
  const own = '盈利达到保证金的 80% 或亏损达到 50% 时平仓；马丁参数里的止盈、止损也可能提前平仓'
  // For a martingale, an unknown signal action drops only the part about the signal. For other
  // strategies it drops the sentence.
  expect(martingale(bySignal(undefined))).toBe(`${own}。`)
  expect(martingale({})).toBe(`${own}；出现反向信号时提前平仓。`)
  expect(martingale(bySignal('ignore'))).toBe(`${own}；出现反向信号时不平仓。`)
  expect(martingale(exits([], {}))).toBe('')
})

test('the sentence of a form is about what it sends, and about the strategy’s own settings where that is nothing', () => {
  const own = record()
  const values = readInstanceForm(own)
  expect(formExitSentence(values, own, false)).toEqual(exitSentence(own, false))
  // No locale is set in this test, so the Chinese text relies on the one that the test before has
  // left on.
  expect(formExitSentence({ ...values, stop_loss_margin_ratio: '0.2' }, own, false)?.text).toContain(
    '达到 20% 时',
  )
  const silent = record({ position_actions: {} })
  expect(formExitSentence(readInstanceForm(silent), silent, false)).toBeUndefined()
})
