/*
 * Follows raw service rows through normalizing and grouping up to the texts and stories that users
 * read. Most cases build a small row with the few fields that matter, pass it through
 * normalizeSignalRecord or mergeHoldingSignalRecords, and compare the wording or a part of the
 * record. Cases that depend on the current time set a fake clock first.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { mergeHoldingSignalRecords, normalizeSignalRecord } from './signals'
import { backtestStory, liveStory } from './signalStory'
import {
  comparisonTone,
  formatComparisonReason,
  formatHoldingGroupSummary,
  formatHoldingGroupToggle,
  formatSignalExecutionHint,
} from './signalTexts'

// Z and +08:00 both end up as 08:05, so the written hour is kept and no time zone is applied. A
// bare number isn't a written time and counts as unknown.
test.each([
  ['2024-05-01T08:05:00Z', '05/01 08:05', '08:05'],
  ['2024/5/1 8:05', '05/01 08:05', '08:05'],
  ['2024-05-01T08:05:09+08:00', '05/01 08:05', '08:05'],
  [1714521600, '--', ''],
])('the bar time %s shows as written: %s', (signal_time, time, signalBarTime) =>
  // An empty field doesn't hide the next one.
  expect(normalizeSignalRecord({ signal_bar_at: ' ', signal_time })).toMatchObject({ time, signalBarTime }),
)

// Runs after failed tests too, so a fake clock can't leak into the next one.
afterEach(() => void vi.useRealTimers())

const hintOf = (row: object) =>
  formatSignalExecutionHint(normalizeSignalRecord({ signal_bar_at: '2024-05-01 08:15:00', ...row }))

// The clock stands at 08:15:30. 08:15:40 is still ahead and falls in the same minute as the bar
// time, so the order is immediate. 08:20 is another minute and is named in the text.
test.each([
  ['2024-05-01 08:15:40', '信号确认后立即执行'],
  ['2024-05-01 08:20', '将于下一根K线 08:20 执行'],
  ['', ''],
])('a signal of 08:15 that executes at "%s" says "%s"', (expected_execution_time, hint) => {
  vi.useFakeTimers({ now: Date.parse('2024-05-01T08:15:30+08:00') })
  expect(hintOf({ expected_execution_time })).toBe(hint)
})

// The first row executes exactly now, which already counts as over. In the other two 08:20 is
// still ahead, so it is the status that silences the hint.
test.each([
  ['has executed', { expected_execution_time: '2024-05-01T08:15:30+08:00' }],
  ['was skipped', { backtest: { status: 'holding_position' } }],
  ['the own run has missed', { my_execution: { status: 'STRATEGY_INACTIVE' } }],
])('nothing is said to follow a signal that %s', (_, row) => {
  vi.useFakeTimers({ now: Date.parse('2024-05-01T08:15:30+08:00') })
  expect(hintOf({ expected_execution_time: '2024-05-01 08:20', ...row })).toBe('')
})

/**
 * Without a trade number blocking_trade is undefined, and the grouping key becomes "holding:*".
 * Fields in more come last and can replace the others.
 */
const held = (item_id: string, trade_no?: number, more = {}) => ({
  item_id,
  backtest: { status: 'holding_position', label: item_id, blocking_trade: trade_no && { trade_no } },
  ...more,
})

test('neighbouring signals of one holding fold into one, the latest first', () => {
  const [group, ...others] = mergeHoldingSignalRecords([held('c', 7), held('b', 7), held('a', 7)])
  expect(others).toEqual([])
  // The group takes its own fields from the first row, which is the latest.
  expect(group).toMatchObject({ id: 'c', groupedCount: 3 })
  expect(group!.groupDetails.map(({ id }) => id)).toEqual(['c', 'b', 'a'])
  expect(formatHoldingGroupSummary(group!)).toBe('同一持仓期间跳过3个信号')
  expect([false, true].map((open) => formatHoldingGroupToggle(group!, open))).toEqual(['展开3条', '收起'])
})

// Two signals without a number share the key "holding:*" and fold. Trades 8 and 7 have different
// keys, and the row x has none, so it ends the run. The service's group c has no key either: d
// stays alone, c keeps its 2, and b and a fold after it. Rows that aren't objects are dropped
// before neighbours are compared, so they don't separate b from a.
test.each([
  ['without a trade number', [held('b'), held('a')], [2]],
  ['of two trades', [held('b', 8), held('a', 7)], [1, 1]],
  ['apart from each other', [held('b', 7), { item_id: 'x' }, held('a', 7)], [1, 1, 1]],
  [
    'beside a group of the service',
    [held('d', 7), held('c', 7, { grouped_count: '2' }), held('b', 7), held('a', 7)],
    [1, 2, 2],
  ],
  ['among rows that are none', [null, held('b', 7), 'x', held('a', 7)], [2]],
])('held signals %s', (_, rows, counts) =>
  expect(mergeHoldingSignalRecords(rows).map(({ groupedCount }) => groupedCount)).toEqual(counts),
)

// The flat label "skipped" wins over the nested "held". There is no my_execution_label, so the
// nested "none" stays. The id falls back to signal_id because item_id is absent.
test("the members of the service's own group say flatly what others say in records", () => {
  const member = {
    signal_id: 42,
    label: 'skipped',
    backtest: { label: 'held' },
    my_execution: { label: 'none' },
  }
  const { groupDetails } = normalizeSignalRecord({ grouped_count: 2, grouped_signals: [member] })
  expect(groupDetails).toMatchObject([
    { id: 'SIGNAL:42', backtest: { label: 'skipped' }, myExecution: { label: 'none' } },
  ])
})

const times = { signal_bar_at: '2024-05-01 08:00', expected_execution_time: '2024-05-01 08:15' }

// SELL is read as short. A missing or unfamiliar direction becomes null, which shows as "--" and
// leaves the word out of the sentence.
test.each([
  ['SELL', '空', '做空'],
  ['LONG', '多', '做多'],
  [undefined, '--', ''],
  ['NEUTRAL', '--', ''],
])('a signal with the direction %s is explained as "%s", never as another', (direction, shown, word) => {
  const signal = normalizeSignalRecord({ ...times, direction })
  for (const story of [backtestStory(signal), liveStory(signal)]) {
    expect(story.figures[0]!.value).toBe(shown)
    expect(story.steps[0]!.lines[0]).toBe(`08:00-08:15 K线已收盘，确认${word}信号`)
  }
})

// With no execution time the range is incomplete: the backtest says that the content is pending,
// the live story leaves the line empty. The third live line is "" because clock and label are both
// empty and the space between them is trimmed.
test('a signal of which little is known makes nothing up', () => {
  const signal = normalizeSignalRecord({ signal_bar_at: times.signal_bar_at })
  expect(backtestStory(signal).steps.map(({ lines }) => lines)).toEqual([
    ['内容待更新', ''],
    ['--'],
    ['--', '--'],
    ['这是回测中的结果，不代表用户此时都有持仓。'],
  ])
  expect(liveStory(signal).steps.map(({ lines }) => lines)).toEqual([['', ''], ['--'], ['', '暂无'], ['--']])
})

// Status "failed" is put in capitals before its tone is looked up. 9:05 is padded and gets the
// seconds 00, and the fraction of 14:03:07.512 is cut off. The number 0 means no order time, so
// the label stands alone.
test.each([
  [{ status: 'failed', label: '下单失败', actual_order_at: '2024-05-01 9:05' }, '09:05:00 下单失败', 'down'],
  [{ status: 'OPENED', label: '已开仓', actual_order_at: '14:03:07.512' }, '14:03:07 已开仓', 'up'],
  [{ status: 'PENDING', label: '等待', actual_order_at: 0 }, '等待', undefined],
])("the user's own run is told with its second: %o", (my_execution, line, tone) =>
  expect(liveStory(normalizeSignalRecord({ my_execution })).steps[2]).toMatchObject({
    lines: [line, '暂无'],
    tone,
  }),
)

test("a signal's reason is the backtest's if there is no other", () => {
  // In order of preference. Each round drops one more stage from the front, so the next one has to
  // supply the reason.
  const stages = ['my_execution', 'comparison', 'backtest']
  const reasons = stages.map((_, first) => {
    const known = stages.slice(first).map((stage) => [stage, { brief_reason: stage }])
    return formatComparisonReason(normalizeSignalRecord(Object.fromEntries(known)))
  })
  expect([...reasons, formatComparisonReason(normalizeSignalRecord({}))]).toEqual([...stages, '--'])
})

// NO_LIVE_EXECUTION is an exception, yet an inactive strategy takes the tone away. MATCHED is
// none, hence "up".
test.each([
  ['STRATEGY_INACTIVE', 'NO_LIVE_EXECUTION', undefined],
  ['FAILED', 'EXECUTION_FAILED', 'down'],
  ['OPENED', 'MATCHED', 'up'],
])('what an own run that is %s did shows as %s in the tone %s', (mine, status, tone) =>
  expect(
    comparisonTone(normalizeSignalRecord({ my_execution: { status: mine }, comparison: { status } })),
  ).toBe(tone),
)
