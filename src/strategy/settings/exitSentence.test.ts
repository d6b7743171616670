/*
 * Checks the sentence that tells users what closes their positions, together with the take-profit
 * and stop-loss rows beside it. Both are built from the same exits that a start would send, so
 * they can't contradict each other. The last tests compare this with the sentence for a strategy's
 * record alone, which fills in no default.
 */
import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { exitSentence, recordedExitSentence } from './exitSentence'
import { buildStartSettingRows } from './shownSettings'
import { exitsOnceSent } from './startExits'
import { buildStartFormFromDetail } from './startForm'

beforeAll(() => applyAppLocale('en'))

/**
 * The given fields come last, so that an explicit undefined removes a default such as the mode of
 * the exits.
 */
const record = (given: object) => ({
  symbol: 'ETH/USDT',
  leverage: 10,
  trade_mode: 'isolated_separated',
  take_profit_pct: 6,
  stop_loss_pct: 3,
  tp_sl_mode: 'both',
  exit_execution_mode: 'exchange_tpsl',
  ...given,
})
const BY_SIGNAL = { exit_execution_mode: 'signal_reverse' }
const UNSAID = { take_profit_pct: null, stop_loss_pct: undefined }

/** What a start with these settings, or with other `exits`, promises: the sentence and the two rows beside it. */
function promisedBy(row: object, exits = {}) {
  const form = { ...buildStartFormFromDetail(row).form, ...exits }
  // These are the exits as they apply after the start, which can differ from the form. Both the
  // sentence and the rows need them, or an unknown percentage could pass for none.
  const sent = exitsOnceSent(form, row)
  const rows = buildStartSettingRows({ ...form, ...sent }, sent.tpSlMode)
  // The seventh and eighth rows are the take-profit and the stop-loss. Another row before them
  // would shift this range.
  return { sentence: exitSentence(form, sent), rows: rows.slice(6, 8).map(({ value }) => value) }
}

// A stop at 99% with a leverage of 10 comes too late, because 99 + 0.4 × 10 = 103 reaches 100. A
// missing exit warns only where no signal closes positions either.
test.each([
  [{}, 'Each position closes at +6% or -3% of its margin.', ['6%', '3%']],
  [
    BY_SIGNAL,
    "Each position closes at +6% or -3% of its margin, or earlier on the strategy's signal.",
    ['6%', '3%'],
  ],
  [{ tp_sl_mode: undefined }, 'Each position closes at +6% or -3% of its margin.', ['6%', '3%']],
  [{ tp_sl_mode: 'tp_only' }, '! Each position closes at +6% of its margin. No stop-loss.', ['6%', 'None']],
  [
    { take_profit_pct: 0 },
    '! Each position closes at -3% of its margin. You must close a winning one yourself.',
    ['None', '3%'],
  ],
  [
    { tp_sl_mode: 'tp_only', ...BY_SIGNAL },
    "Each position closes at +6% of its margin, or earlier on the strategy's signal.",
    ['6%', 'None'],
  ],
  [
    { stop_loss_pct: 99 },
    '! Each position closes at +6% or -99% of its margin. But liquidation usually comes before that stop-loss.',
    ['6%', '99%'],
  ],
  [
    { tp_sl_mode: 'none' },
    '! The strategy closes nothing: you must close each position yourself.',
    ['None', 'None'],
  ],
  [{ tp_sl_mode: 'none', ...BY_SIGNAL }, "Each position closes on the strategy's signal.", ['None', 'None']],
  [{ tp_sl_mode: 'signal' }, "Each position closes on the strategy's signal.", ['By signal', 'By signal']],
  // Nobody knows what the service does with these.
  [UNSAID, '', ['--', '--']],
  [{ ...UNSAID, tp_sl_mode: 'tp_only' }, '', ['--', 'None']],
  [{ ...UNSAID, ...BY_SIGNAL }, "Each position closes on the strategy's signal.", ['--', '--']],
  [{ tp_sl_mode: 'trailing' }, '', ['6% (trailing)', '3% (trailing)']],
  [{ exit_execution_mode: undefined }, 'Each position closes at +6% or -3% of its margin.', ['6%', '3%']],
  [
    { exit_execution_mode: undefined, tp_sl_mode: 'none' },
    "Each position closes on the strategy's signal.",
    ['None', 'None'],
  ],
  [{ exit_execution_mode: 'by_hand' }, '', ['6%', '3%']],
])('with %j, its positions end like this: %s', (given, text, rows) => {
  const { sentence, rows: shown } = promisedBy(record(given))
  // The "! " stands for the warning flag, so one text checks both, and "" means that there is no
  // sentence.
  expect([sentence?.warns ? `! ${sentence.text}` : (sentence?.text ?? ''), shown]).toEqual([text, rows])
})

test('a strategy that trades as it is says the same, but nothing that its record leaves open', () => {
  const row = record({ tp_sl_mode: 'tp_only' })
  expect(recordedExitSentence(row)).toEqual(promisedBy(row).sentence)
  // A start would fill in a default for the missing exit mode, but the record alone doesn't say
  // it, so there is no sentence.
  expect(recordedExitSentence({ ...row, exit_execution_mode: undefined })).toBeUndefined()
})

test('once the user changes an exit, the sentence is about what the start sends', () => {
  // The signal mode had switched both percentages off. With the new stop-loss the mode follows
  // from 0 and 4, which leaves a winning position to the user.
  const { sentence } = promisedBy(record({ tp_sl_mode: 'signal' }), { stopLoss: '4' })
  expect(sentence?.text).toMatch('at -4% of its margin. You must')
  expect(promisedBy(record({ tp_sl_mode: 'trailing' }), { stopLoss: '4' }).rows).toEqual(['6%', '4%'])
})

test('a martingale closes by rules of its own', () =>
  expect(recordedExitSentence(record({ engine: 'martingale' }))).toBeUndefined())
