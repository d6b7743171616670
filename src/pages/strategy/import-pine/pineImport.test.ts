/*
 * Follows a Pine script from its check, through the report that takeReport puts into the draft, to
 * the payload that createPineStrategy sends. The calls of strategyApi are replaced by spies, while
 * the reading of replies and the building of the payload run for real. The tests share one draft:
 * beforeEach fills in its source, version and order, and emptyUserState runs after each test. The
 * last tests cover how places in a source are converted and found again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { NetworkError } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { strategyApi } from '@/api/strategy'
import { dialogs } from '@/platform/dialogs'
import { canImport, createPineStrategy, pineDraft, saveRestrictions, takeReport } from './pineImport'
import { checkPineSource, placeInText } from './pineReport'

const SOURCE = '//@version=6\nstrategy("Cross")'
/**
 * Taken once for the whole file, so the tests depend on pineDraft keeping this same object and
 * changing it in place.
 */
const { typed } = pineDraft

const spyOnCalls = () => ({
  create: vi.spyOn(strategyApi, 'create').mockResolvedValue({ code: 0, data: { id: 31 } }),
  restrict: vi.spyOn(strategyApi, 'saveFilterRestrictions').mockResolvedValue({ code: 0 }),
  getMine: vi.spyOn(strategyApi, 'getMine').mockResolvedValue({ code: 0, data: { items: [{ id: 7 }] } }),
})
let calls: ReturnType<typeof spyOnCalls>

beforeEach(() => {
  // Setting the default answers again also replaces a lasting mockRejectedValue from an earlier
  // test.
  calls = spyOnCalls()
  // The line breaks around the source are there to show that it is trimmed before it is sent.
  Object.assign(typed, {
    pineSource: `\n${SOURCE}\n`,
    pineVersion: 'v6',
    order: { mode: 'quote', amount: '50', percent: '' },
  })
})
afterEach(emptyUserState)

test('a new strategy has its source, runs all week, and what was set for it', async () => {
  Object.assign(typed, { period: '1D', leverage: '20', restrictions: ['momentum', 'trend'] })
  // The service's number 31 comes back as the text "31".
  expect(await createPineStrategy()).toEqual({ id: '31', restrictions: ['momentum', 'trend'] })
  // No name was typed, so the translated default is used. No report was taken over either, so the
  // exits are the default 3 and 3. The order's amount "50" arrives as the margin 50.
  expect(calls.create.mock.lastCall?.[0]).toMatchObject({
    engine: 'pine',
    pine_source: SOURCE,
    pine_version: 'v6',
    name: 'Pine 策略',
    description: '从 Pine Script 导入（v6）',
    timeframe: '1D',
    leverage: 20,
    run_days: '[1,2,3,4,5,6,7]',
    run_time_start: '00:00',
    run_time_end: '23:59',
    initial_margin: 50,
    take_profit_pct: 3,
    stop_loss_pct: 3,
  })
  // Success empties the draft. The result above still has its restrictions because
  // createPineStrategy hands out a copy of the list.
  expect([typed.pineSource, typed.restrictions]).toEqual(['', []])
})

const OWN_CLOSE = { used_funcs: ['strategy.close'] }
/**
 * Execution mode, kind of take profit and stop loss, then their two percentages, in the order in
 * which the test below reads them from the payload.
 */
const OWN = ['signal_close', 'none', 0, 0]
const OURS = ['exchange_tpsl', 'both', 3, 3]

// "strategy.closedtrades" only reads past trades. It begins like "strategy.close", but the word
// boundary in CLOSING keeps it from counting as an exit. In the case with a stop loss of 8, the
// percentages differ from the defaults, so takeReport leaves both alone (3 and 8) and changes just
// the execution mode. In the last case it is the other way round: the mode stays and the
// percentages go to 0.
test.each([
  ['closes its positions', { used_funcs: ['strategy.entry', 'strategy.close'] }, {}, OWN],
  ['closes all of them', { used_funcs: ['strategy.close_all'] }, {}, OWN],
  ['plots its signals', { has_signal_plots: true }, {}, OWN],
  ['only looks at what has closed', { used_funcs: ['strategy.closedtrades'] }, {}, OURS],
  ['closes positions, but has a stop loss', OWN_CLOSE, { stopLoss: '8' }, ['signal_close', 'both', 3, 8]],
  [
    'closes positions, but was told to reverse',
    OWN_CLOSE,
    { exitExecutionMode: 'signal_reverse' },
    ['signal_reverse', 'none', 0, 0],
  ],
])('a script that %s trades by these exits', async (_, found, set, exits) => {
  // The user's settings come before the reports, since takeReport recognises them by their
  // difference from what the previous report would have set.
  Object.assign(typed, set)
  // An earlier version of the script leaves nothing behind.
  for (const report of [OWN_CLOSE, {}, found]) {
    vi.spyOn(strategyApi, 'compilePine').mockResolvedValue({ data: { ok: true, ...report } })
    // The reply states "ok", so the report can't be null here.
    takeReport((await checkPineSource(SOURCE, 'v6'))!)
  }
  await createPineStrategy()
  const sent = calls.create.mock.lastCall![0] as Record<string, unknown>
  expect([sent.exit_execution_mode, sent.tp_sl_mode, sent.take_profit_pct, sent.stop_loss_pct]).toEqual(exits)
})

const named = (...ids: number[]) => ({ data: { items: ids.map((id) => ({ id, name: 'Pine 策略' })) } })

test('a strategy whose answer got lost is found again instead of made twice', async () => {
  calls.create.mockRejectedValue(new NetworkError(''))
  // The first list has only 7, later ones have 32 too, so 32 must be the one that was just made.
  calls.getMine.mockResolvedValueOnce(named(7)).mockResolvedValue(named(32, 7))
  // A function rather than a fixed answer, because what create was sent is known only once it has
  // been called. The detail then equals the sent payload.
  vi.spyOn(strategyApi, 'getDetail').mockImplementation(async () => ({
    data: { ...calls.create.mock.lastCall?.[0], user_run_status: 'draft' },
  }))
  expect(await createPineStrategy()).toMatchObject({ id: '32' })
})

test('a failure keeps what was typed', async () => {
  calls.create.mockRejectedValue(new NetworkError(''))
  // The list of strategies never shows a new one here, so there is nothing to find again and the
  // result stays null.
  expect(await quickly(createPineStrategy)).toBe(null)
  expect(typed.pineSource).toContain(SOURCE)
})

test('restrictions that could not be saved are told, and tried again if the user wants', async () => {
  calls.restrict.mockRejectedValueOnce(new NetworkError('')).mockRejectedValueOnce(new NetworkError(''))
  // Not awaited yet: it can't finish before the questions below are answered.
  const done = saveRestrictions({ id: '31', restrictions: ['momentum', 'trend'] })
  // The first save fails and the user says yes, the second fails and the user says no. That makes
  // two calls and no third.
  for (const again of [true, false]) {
    await vi.waitFor(() => expect(dialogs.questions).toHaveLength(1))
    dialogs.questions[0]!.answer(again)
    // Waiting until the question is gone keeps the next round from answering the old one again.
    await vi.waitFor(() => expect(dialogs.questions).toHaveLength(0))
  }
  await done
  expect(calls.restrict).toHaveBeenCalledTimes(2)
  expect(calls.restrict).toHaveBeenLastCalledWith('31', ['momentum', 'trend'])
})

test('an error of a check stands where it is in the source as it was typed', async () => {
  const errors = [{ line: 1, col: 3, message: 'a' }, { line: 2, col: 5, message: 'b' }, { message: 'c' }]
  vi.spyOn(strategyApi, 'compilePine').mockResolvedValue({ data: { ok: false, errors } })
  const report = await checkPineSource('\n\n  one\ntwo words', 'v5')
  expect(report?.errors).toEqual([
    { line: 3, column: 5, message: 'a' },
    { line: 4, column: 5, message: 'b' },
    { line: 0, column: 1, message: 'c' },
  ])
  typed.report = report
  expect(canImport()).toBe(false)
})

test.each([
  [1, 1, 'one'],
  [2, 5, 'words'],
  [2, 99, ''],
  [9, 1, ''],
])('line %i, column %i of a text begins "%s"', (line, column, rest) => {
  const text = 'one\ntwo words\nend'
  const { start, end } = placeInText(text, line, column)
  expect(text.slice(start, end)).toBe(rest)
})
