/*
 * Feeds raw replies through the report reader and checks what screens get from them: times,
 * positions at a newer price, the curve, the joint list of orders, and figures before or after
 * fees. Small helpers wrap a fragment into a full reply, so each case names only the fields that
 * matter to it.
 */
import { expect, test } from 'vitest'
import { positionNow } from '@/market/positionNow'
import { createEmptyQuote } from '@/market/quote'
import { batchName, batchStatus, batchTime, orderTimes } from '@/strategy/trades/orderTexts'
import { MONTH_DAY_SECOND } from '@/strategy/trades/writtenTime'
import { earnedChart, formatReportTime, readEarnedCurve } from './earnedCurve'
import { readPerformanceReport } from './report'
import { ordersOfReport } from './reportTrades'

const reportOf = (data: object) => readPerformanceReport(data, '7d', 'BTC_USDT')

// A time with a zone moves to UTC+8, one without is taken as it stands, and a bare date is
// midnight. Numbers work in seconds and in milliseconds, also as text.
test.each([
  ['2024-05-01T02:03:04Z', '2024-05-01 10:03'],
  ['2024-05-01T02:03:04', '2024-05-01 02:03'],
  ['2024-05-01 02:03:04', '2024-05-01 02:03'],
  [1714528984, '2024-05-01 10:03'],
  ['1714528984000', '2024-05-01 10:03'],
  ['2024-05-01', '2024-05-01 00:00'],
])('a report of %s is from %s, wherever the phone is', (last_updated_at, text) =>
  expect(formatReportTime(reportOf({ last_updated_at }).updatedAt!)).toBe(text),
)

/**
 * Dated a second ahead, so that the quote is newer than a position read during the test.
 */
const priced = (lastPrice: number, pricedAt = Date.now() + 1000) => ({
  ...createEmptyQuote('BTCUSDT'),
  lastPrice,
  pricedAt,
})
/**
 * The mark price of 0 is read as unknown. The row is spread last, so a case can replace any
 * default.
 */
const held = (row: object) =>
  reportOf({ position: { items: [{ entry_price: '100', mark_price: 0, size: 2, side: 'LONG', ...row }] } })
    .positions[0]!

// Two coins from 100 to 120 gain 40. Leverage 5 means a margin of 200 / 5 = 40, hence 100%.
// Without leverage the margin comes from the service's pair: 25 at 50% is 50, and -40 on that is
// -80%. The pair 0.1 and 0.2 is expected to give no margin.
test.each([
  [{ side: 'LONG', leverage: 5 }, 40, 100],
  [{ side: 'SHORT', leverage: 5 }, -40, -100],
  [{ side: 'sell' }, -40, null],
  [{ side: 'SHORT', size: '-2' }, -40, null],
  // A profit from an earlier price doesn't stay beside this one, but it says how much margin there is.
  [{ side: 'SHORT', unrealized_pnl: 25, roe_pct: 50 }, -40, -80],
  [{ unrealized_pnl: 0.1, roe_pct: 0.2 }, 40, null],
  [{ unrealized_pnl: 0, roe_pct: 0 }, 40, null],
  [{ entry_price: null, unrealized_pnl: 0 }, null, null],
  [{ size: null }, null, null],
])('a position without a mark price is worth the latest one, 120: %o gains %s, %s %%', (row, pnl, roe) =>
  expect(positionNow(held(row), priced(120))).toMatchObject({ pair: 'BTC/USDT', markPrice: 120, pnl, roe }),
)

test('a newer price moves all figures of a position, or none', () => {
  // From 110 to 105 two coins lose 10, so 19 becomes 9; the missing 1 against the entry price is
  // kept. The margin is 19 / 95% = 20, the same as 200 / 10, so both positions come to 45%.
  const row = { mark_price: 110, unrealized_pnl: 19, roe_pct: 95, leverage: 10 }
  for (const position of [held(row), held({ ...row, leverage: null })]) {
    expect(positionNow(position, priced(105))).toMatchObject({ markPrice: 105, pnl: 9, roe: 45 })
  }
  // Each pair lacks something: a usable margin, an entry price, a size, a quote newer than the
  // position, or a price above 0.
  for (const [position, quote] of [
    [held({ ...row, leverage: null, roe_pct: 0.5 }), priced(105)],
    [held({ ...row, entry_price: null }), priced(105)],
    [held({ ...row, mark_price: null, size: null }), priced(105)],
    [held(row), priced(105, Date.now() - 60_000)],
    [held(row), priced(0)],
  ] as const) {
    // Checks identity: the very same object comes back, not a partly updated copy.
    expect(positionNow(position, quote)).toBe(position)
  }
})

const curveOf = (navs: unknown[], more = {}) =>
  readEarnedCurve({ series: navs.map((nav, i) => ({ captured_at: 1714528984 + i, nav })), ...more })

test('return and drawdown follow from the net values', () => {
  // The null is left out, so 1 is the base. 0.9 is 10% below that, but 25% below the peak of 1.2.
  const curve = curveOf([null, 1, 1.2, 0.9], { initial_equity: 200 })
  expect(curve.map((point) => Math.round(point.return))).toEqual([0, 20, -10])
  expect(curve.map((point) => Math.round(point.drawdown))).toEqual([0, 0, -25])
  expect(curve.map((point) => point.equity)).toEqual([200, 240, 180])
  // Without an initial equity, net values alone give no amount in USDT.
  expect(earnedChart(curveOf([1, 2]), 'equity').series).toMatchObject([{ values: [null, null] }])
})

test('without a net value to begin with, the curve has what the service says', () => {
  // A net value of 0 keeps its point but offers no base and no peak, so both percentages come from
  // the service.
  const point = { captured_at: '2024-05-01', nav: 0, return_pct: 3, drawdown_pct: 4 }
  expect(readEarnedCurve({ series: [point] })).toMatchObject([{ return: 3, drawdown: -4, equity: null }])
})

test('open positions and closed trades are one list, the latest first', () => {
  const { positions, trades } = reportOf({
    position: { items: [{ side: 'SELL', opened_at: '2024-05-02 08:00:00' }, { side: 'LONG' }] },
    trades: [
      {},
      { side: '', direction: 'SELL', status: 'closed', pnl: 0, closed_at: '2024-05-01T01:00:00Z' },
      { result: 'win', pnl: -1, closed_at: '2024-05-03' },
      ...Array.from({ length: 9 }, (_, i) => ({ closed_at: 1714000000 + i, pnl: -2 })),
    ],
  })
  const orders = ordersOfReport(positions, trades)
  expect(orders).toHaveLength(14)
  // The position without an opening time leads, even before the trade of 3 May. A stated result
  // outranks the sign of the profit, a profit of 0 is flat, and an empty side gives way to the
  // direction.
  expect(orders.slice(0, 5).map(({ side, status }) => [side, status])).toEqual([
    ['long', 'open'],
    [null, 'win'],
    ['short', 'open'],
    ['short', 'flat'],
    [null, 'lose'],
  ])
  // The rows carry no ids, yet the list needs distinct ones.
  expect(new Set(orders.map(({ id }) => id)).size).toBe(14)
})

test('the orders of a cycle show the clock of their cycle', () => {
  // The closing order has no zone and is read as Shanghai time, which makes it the same moment as
  // the cycle's 03:00 UTC.
  const [trade] = reportOf({
    trades: [
      {
        type: 'cycle',
        opened_at: '2024-05-01T02:03:04Z',
        closed_at: '2024-05-01T03:00:00Z',
        orders: [
          { batch_index: 0, order_type: 'limit', filled_at: '2024-05-01T02:03:04Z', order_status: 'FILLED' },
          { batch_index: 1, order_status: 'SUBMITTED' },
          { action: 'CLOSE', filled_at: '2024-05-01 11:00:00' },
        ],
      },
    ],
  }).trades
  expect(orderTimes(trade!.order, MONTH_DAY_SECOND)).toBe('05/01 10:03:04 → 11:00:00')
  expect(
    trade!.order.batches.map((batch) => [batchName(batch), batchStatus(batch), batchTime(batch)]),
  ).toEqual([
    ['首仓', '已成交', '05/01 10:03:04'],
    ['加仓 #1', '待成交', '--'],
    ['平仓', '离场', '05/01 11:00:00'],
  ])
})

test('what the service leaves out is unknown, not 0', () => {
  // The count is found under the last of the names tried for it. Only an explicit false would mark
  // the report as incomplete.
  const { summary, updatedAt, isIncomplete } = reportOf({ summary: { closed_trade_count: 9 } })
  expect(summary).toMatchObject({ realized: null, winRate: null, trades: 9 })
  expect([updatedAt, isIncomplete]).toEqual([null, false])
})

// A report with fees prefers the net profit and falls back on the gross one, marked as before
// fees. A report without fees prefers the gross one and marks either.
test.each([
  [true, { gross_pnl: 2, pnl: -1 }, -1, false],
  [true, { gross_pnl: 2 }, 2, true],
  [false, { gross_pnl: 2, pnl: -1 }, 2, true],
  [false, { pnl: -1 }, -1, true],
])('with fees in the report: %s, the trade %o has brought %s', (fees_included, row, pnl, beforeFees) => {
  const { summary, trades } = reportOf({ data_quality: { fees_included }, trades: [row] })
  // The summary follows the report's flag alone, while a single trade can be before fees in a
  // report that includes them.
  expect(summary.beforeFees).toBe(!fees_included)
  expect(trades[0]!.order).toMatchObject({ pnl, beforeFees })
})
