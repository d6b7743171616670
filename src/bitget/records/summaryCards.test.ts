/*
 * Checks the cards that sum up an instance: its daily earnings, the figures of a period, its live
 * metrics and its limits. Raw rows go through `aggregateBgDaily` and, for the curve, on through
 * `dailyChart`, while the other cards are built straight from a reply. A rule that runs through
 * the tests is that something unknown shows as unknown and is not counted as zero.
 */
import { beforeEach, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { dailyChart } from './dailyChart'
import { aggregateBgDaily } from './dailyRows'
import { buildLimitsCard } from './limitsCard'
import { buildMetricsCard } from './metricsCard'
import { buildDailyCard, buildStatsCard } from './statsCards'

beforeEach(() => applyAppLocale('en'))

/**
 * The default lets a card without this part read as an empty list.
 */
const textsOf = (figures: readonly { label: string; value: string }[] = []) =>
  figures.map(({ value }) => value)

// The sums are exact decimals: as floating-point numbers, 1.1 + 2.2 and 0.1 + 0.2 would not come
// out as 3.3 and 0.3. The rate of 75 is 3 wins out of 4 trades.
test('a day has the trades of both its sides', () => {
  const day = { day: '2025-03-01', trades: 2, net_pnl: '1.1', volume_usdt: '0.1' }
  const [row] = aggregateBgDaily([
    { ...day, wins: 1, losses: 1 },
    { ...day, wins: 2, losses: 0, net_pnl: '2.2', volume_usdt: '0.2' },
  ])
  expect(row).toMatchObject({ trades: 4, wins: 3, losses: 1, winRate: 75, netPnl: '3.3', volume: '0.3' })
})

/**
 * The reply has one day, so any other date asks for a day without a row.
 */
const earnedOn = (today: string) =>
  buildDailyCard({ daily: [{ day: '2025-03-01', net_pnl: '-2.5' }] }, today)!.today

test('what was earned today stands by itself, unless nothing was traded yet', () => {
  expect(earnedOn('2025-03-01')).toMatchObject([{ value: '-2.50', tone: 'down' }])
  expect(earnedOn('2025-03-02')).toEqual([])
})

// One unknown part makes a sum unknown: on the second day 1 win and null give null, and so do "5"
// and a blank result. The volumes are both known and make 18. A partial day keeps its count of
// wins but loses its rate, result and volume.
test('what is missing of a day is unknown, not zero', () => {
  const known = { trades: 1, wins: 1, losses: 0, net_pnl: '5', volume_usdt: '9' }
  const rows = aggregateBgDaily([
    { ...known, day: '2025-03-01', partial: true, missing: ['fees'] },
    { ...known, day: '2025-03-02' },
    { ...known, day: '2025-03-02', wins: null, net_pnl: ' ' },
  ])
  // The rows come out with the latest day first, although they went in the other way round.
  expect(rows).toMatchObject([
    { day: '2025-03-02', wins: null, losses: 0, winRate: null, netPnl: null, volume: '18', partial: false },
    { day: '2025-03-01', wins: 1, winRate: null, netPnl: null, volume: null, missing: ['fees'] },
  ])
  const chart = dailyChart(rows)
  // Two unknown results leave two gaps in the curve, not two zeros.
  expect(chart.series).toMatchObject([{ values: [null, null] }])
  // Place 0 of the chart is the earlier day, the one that lacks its fees, so the chart runs in the
  // opposite order to the rows.
  expect(chart.tip!(0).at(-1)!.label).toBe('Some line items are unknown: fees')
  expect(buildDailyCard({ daily: [] })).toMatchObject({ emptyText: 'No daily PnL data yet' })
  expect(buildDailyCard({})).toBeNull()
})

/**
 * The index of a day is also its place in the chart, so the days have to be given from the
 * earliest on.
 */
function labelsOf(...days: string[]) {
  const chart = dailyChart(aggregateBgDaily(days.map((day) => ({ day }))))
  return days.map((_, index) => chart.label(index))
}

test('days of more than a year are written with it', () => {
  // A new year between two days isn't enough: these are 3 days apart and go without the year. The
  // next two are 365 days apart and have it.
  expect(labelsOf('2024-12-30', '2025-01-02')).toEqual(['12-30', '01-02'])
  expect(labelsOf('2024-12-30', '2025-12-30')).toEqual(['2024-12-30', '2025-12-30'])
})

// The blank name among the missing ones leaves no empty place between the slashes. Of the six
// counts and sums, the 0 wins are known and the rest are dashes.
test('figures of a period say what they lack', () => {
  const card = buildStatsCard({ partial: true, missing: ['fees', ' ', 'funding'], wins: 0 }, 7)!
  expect(card.note).toBe('Some line items are unknown: fees / funding')
  expect(card.chosen).toBe('7')
  expect(textsOf(card.figures)).toEqual(['--', '0', '--', '--', '--', '--'])
})

// The choices have an order of their own, whatever that of the reply. A key that isn't there falls
// back to the first choice, "24h", which has no figures here but still offers the others.
test('a window of the live figures is chosen, and one without figures leaves the others to choose', () => {
  const windows = { '30d': { net_pnl: '5', profit_factor: null, payoff_ratio: 2 }, custom: {}, '24h': {} }
  const card = (key?: string) => buildMetricsCard({ windows }, key)!
  expect(card().choices!.map(({ value }) => value)).toEqual(['24h', '30d', 'custom'])
  expect(card('gone')).toMatchObject({ chosen: '24h', main: [], emptyText: 'No metrics' })
  expect(card('30d').emptyText).toBeUndefined()
  // `profit_factor` is null and takes no place, so one main figure and one other are left.
  expect([...textsOf(card('30d').main), ...textsOf(card('30d').figures)]).toEqual(['+5.00', '2.00'])
  // The state "infinite" outranks the number, which is "0" here.
  const unbeaten = { '7d': { trades: 1, profit_factor: '0', profit_factor_state: 'infinite' } }
  expect(textsOf(buildMetricsCard({ windows: unbeaten })!.figures)).toEqual(['1', '∞'])
  expect(buildMetricsCard({ windows: {} })).toBeNull()
})

// The second window has only its days and becomes "14d". The null gives no choice, and the last
// window, with neither key nor days, is named by its place.
test('a window of a list is known by its key, else by its days or its place', () => {
  const windows = [{ key: '24h' }, { days: 14 }, null, { label: 'Since May' }]
  expect(buildMetricsCard({ windows })!.choices).toMatchObject([
    { value: '24h' },
    { value: '14d', label: '14d' },
    { value: 'w3', label: 'Since May' },
  ])
})

/**
 * `instance` is laid over a default symbol, and `more` adds fields to the reply beside
 * `effective`.
 */
const limitsOf = (effective: unknown, instance: object = {}, more = {}) =>
  buildLimitsCard({ effective, ...more }, { catalogue: null, instance: { symbol: 'BTCUSDT', ...instance } })!

// Ratios are fractions: 0.005 reads 0.50%. The fixed margin of the instance shows if no
// `sizing_percent` is sent and gives way to it otherwise. Fields that the card doesn't know are
// shown raw, together in one row.
test.each([
  [{ max_leverage: 20, daily_loss_limit_ratio: '0.005' }, {}, ['20x', '0.50%']],
  [{ max_leverage: null }, {}, ['--']],
  [{ max_leverage: 5 }, { fixed_margin_usdt: '50' }, ['5x', '50']],
  [{ sizing_percent: '0.25' }, { fixed_margin_usdt: '50' }, ['25%']],
  [{ foo: 1, bar: { a: 1 } }, {}, ['foo: 1\nbar: {"a":1}']],
])('the limits %j of an instance with %j are %j', (effective, instance, texts) =>
  expect(textsOf(limitsOf(effective, instance).rows)).toEqual(texts),
)

// Null means that the limits couldn't be told and brings a badge; an empty object gives a single
// row that says "Unknown".
test('limits that the service can’t tell are unknown, with its reason', () => {
  const card = limitsOf(null, {}, { usage_error: 'SOMETHING_NEW' })
  expect(card).toMatchObject({ badge: { text: 'Limits unknown' }, note: 'SOMETHING_NEW' })
  expect(textsOf(limitsOf({}).rows)).toEqual(['Unknown'])
})
