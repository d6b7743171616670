/*
 * Checks how rows in the exchange's varying field names become positions, orders, fills and
 * display text, and that unknown values stay unknown instead of turning into zeros. The readers
 * and formatters get literal input. The fetching tests replace single methods of `exchangeApi`
 * with spies, so the code between the request and the finished rows really runs.
 */
import { expect, test, vi } from 'vitest'
import { exchangeApi } from '@/api/exchange'
import { closedTotal } from './closedTotal'
import { formatOrderDirection, orderDirectionTone, orderTypeLabel } from './codeTexts'
import {
  formatCosts,
  formatGain,
  formatRatio,
  formatTradeNumber,
  formatTradeShortTime,
  formatTradeTime,
} from './figures'
import { fetchFills, fetchOrderHistory, fetchPositionHistory } from './history'
import { feeOf, readOrder, realizedBy } from './orders'
import { readClosedPosition, readOpenPosition } from './positions'
import { fetchWeexSnapshot } from './snapshot'

// Trailing zeros go unless `minimumFractionDigits` asks for them, and unreadable text becomes
// dashes even then.
test.each([
  [-1000000.5, {}, '-1,000,000.5'],
  ['1234.50000', {}, '1,234.5'],
  [0.000123, {}, '0.000123'],
  [5, { minimumFractionDigits: 4, useGrouping: false }, '5.0000'],
  [1234.56789, { maximumFractionDigits: 2, useGrouping: false }, '1234.57'],
  [100, {}, '100'],
  ['', {}, '--'],
  ['abc', { minimumFractionDigits: 4 }, '--'],
])('%j with %j is written %s', (value, options, text) => expect(formatTradeNumber(value, options)).toBe(text))

test('a ratio comes as a fraction or in percent', () => {
  // 1 still counts as a fraction and gives 100%, while 1.5 is already taken as percent.
  expect([0.005, 1, 1.5, null].map(formatRatio)).toEqual(['0.50%', '100.00%', '1.50%', '--'])
})

test('the times of trades follow the service’s clock, also abroad', () => {
  // In New York this moment is 13:30 on April 30. The expected text is eight hours ahead of UTC,
  // so using the device's zone would fail here.
  vi.stubEnv('TZ', 'America/New_York')
  const time = Date.UTC(2024, 3, 30, 17, 30)
  expect(formatTradeTime(time)).toBe('2024-05-01 01:30:00')
  expect(formatTradeShortTime(time)).toBe('05/01 01:30:00')
  vi.unstubAllEnvs()
})

test('a position that is closed in part is reckoned by that part', () => {
  // Half of the size is closed, so the cost is 1000 × 1/2 = 500 and the gain 520 − 500 = 20. Fees
  // of 0.8 and funding of −0.1 leave 19.1. The keys mix camel and snake case because both must be
  // read.
  const position = readClosedPosition({
    side: 'LONG',
    leverage: 10,
    cumOpenValue: '1000',
    cumOpenSize: '2',
    cumCloseValue: '520',
    cumCloseSize: '1',
    cumOpenFee: '0.5',
    cum_close_fee: 0.3,
    cumFundingFee: '-0.1',
    closeTime: 1714527000,
  })
  expect([formatGain(position.realized), formatCosts(position), formatGain(position.pnl)]).toEqual([
    '+20.0000',
    '0.80 / -0.10',
    '+19.1000',
  ])
  expect(position).toMatchObject({ beforeFees: false, isFullyClosed: false })
  // The margin is that of the closed half too: 500 / 10 = 50, and 19.1 / 50 is 38.2%.
  expect(position.rate).toBeCloseTo(38.2)
  // The closing time came in seconds and must be in milliseconds here.
  expect(position).toMatchObject({ entryPrice: 500, exitPrice: 520, closedAt: 1714527000_000 })
})

test('of a closed position nothing is made up', () => {
  // The closed size falls short of the opened one by 5e-13, which is below `DUST`, so the position
  // counts as fully closed.
  const sold = {
    cum_open_value: 500,
    cum_open_size: 1,
    cum_close_value: 520,
    cum_close_size: 0.9999999999995,
  }
  expect(readClosedPosition({ ...sold, side: 'short', leverage: 5 })).toMatchObject({
    fee: 0,
    isFullyClosed: true,
  })
  // A short gains when the price falls, so buying back at 520 what was sold for 500 loses 20.
  expect(readClosedPosition({ ...sold, side: 'short' }).realized).toBeCloseTo(-20)
  // With nothing closed, the closed part is 0 and so is its cost. Taking the whole 500 as cost
  // would report a loss of 500.
  expect(readClosedPosition({ ...sold, cum_close_value: 0, cum_close_size: 0 })).toMatchObject({
    realized: 0,
    isFullyClosed: false,
  })
  // A fee that is there but unreadable is unknown, unlike an absent one, which is 0. The net
  // result is then unknown as well, and the gross 3 takes its place, marked as before fees.
  expect(readClosedPosition({ cum_open_fee: 'n/a', realize_pnl: 3 })).toMatchObject({
    fee: null,
    pnl: 3,
    beforeFees: true,
  })
  // The rate that the exchange sends is before fees, like the 4 that it belongs to.
  const rated = { realize_pnl: 4, cum_close_fee: 5, profit_rate: 8 }
  // A gain of 4 at 8% implies a margin of 50. After the fee of 5 the result is −1, which is −2% of
  // it.
  expect(readClosedPosition(rated)).toMatchObject({ pnl: -1, rate: -2 })
})

test('closed positions are added up only if the result of each is known', () => {
  // The fees leave 2.8 of the 3, and with the loss of 1.5 the total is 1.3.
  const won = readClosedPosition({ realize_pnl: '3', cum_open_fee: '0.1', cum_close_fee: '0.1' })
  const lost = readClosedPosition({ realize_pnl: '-1.5' })
  expect(closedTotal([won, lost])).toBe('共 2 笔 · 净盈亏 +1.30 USDT')
  expect(closedTotal([won, { ...lost, pnl: null }])).toBe('共 2 笔')
  expect(closedTotal([won, { ...lost, beforeFees: true }])).toContain('未计手续费')
})

test('an open position is reckoned from what the exchange gives of it', () => {
  const position = {
    side: 'Short',
    size: -2,
    open_value: '100',
    leverage: 5,
    unrealized_pnl: '4',
    symbol: 'ETH_USDT',
  }
  // The entry price is 100 / 2 = 50, the margin 100 / 5 = 20, and a gain of 4 on it makes 20%.
  expect(readOpenPosition(position)).toMatchObject({
    side: 'short',
    size: 2,
    entryPrice: 50,
    margin: 20,
    roe: 20,
    markPrice: null,
    contract: { name: 'ETH/USDT', asset: 'ETH', pair: 'ETHUSDT' },
  })
  // Without a price, its gain can't have been calculated.
  const unpriced = { ...position, unrealized_pnl: 0, return_rate: 0 }
  // A zero gain is believed only beside a mark price, as in the last check of this test.
  expect(readOpenPosition(unpriced)).toMatchObject({ pnl: null, roe: null })
  const { open_value: _, ...withoutValue } = position
  // The open value is rebuilt as 50 × 2, which again gives a margin of 20.
  expect(readOpenPosition({ ...withoutValue, open_price: 50 }).margin).toBe(20)
  expect(readOpenPosition({ ...position, unrealized_pnl: 0, mark_price: 50 }).pnl).toBe(0)
})

// An explicit direction wins over the sides. Without an order side, a take-profit type means a
// close and a plain limit an open. The tone follows buying or selling, so closing a short is up.
test.each([
  [{ positionSide: 'long', orderSide: 'buy' }, 'OPEN_LONG', '开多', 'up'],
  [{ position_side: 'LONG', side: 'SELL' }, 'CLOSE_LONG', '平多', 'down'],
  [{ positionSide: 'SHORT', type: 'take_profit_market' }, 'CLOSE_SHORT', '平空', 'up'],
  [{ positionSide: 'SHORT', type: 'LIMIT' }, 'OPEN_SHORT', '做空', 'down'],
  [{ side: 'SELL' }, 'OPEN_SHORT', '卖出', 'down'],
  [{ legacyOrderDirection: 'close_short', orderSide: 'BUY' }, 'CLOSE_SHORT', '平空', 'up'],
  [{ legacyOrderDirectionDesc: '平多仓', positionSide: 'LONG', side: 'SELL' }, 'CLOSE_LONG', '平多', 'down'],
  [{}, '', '--', undefined],
])('the direction of %j', (row, direction, text, tone) => {
  const order = readOrder(row)
  expect([order.direction, formatOrderDirection(order)]).toEqual([direction, text])
  expect(orderDirectionTone(order.direction)).toBe(tone)
})

test('an order that waits with a limit is no market order', () => {
  expect(['STOP_LIMIT', 'STOP', 'ICEBERG', ''].map(orderTypeLabel)).toEqual([
    '止损限价',
    '止损市价',
    'ICEBERG',
    '--',
  ])
})

test('only an order that was filled has cost a fee, and only a close realizes something', () => {
  const order = { cumFillSize: 1, cumFillFee: -0.5, cumRealizePnl: '0', legacyOrderDirection: 'OPEN_LONG' }
  const filled = readOrder(order)
  // The zero gain of an opening order is dropped, while the same zero on a close is a real result.
  expect([feeOf(filled), realizedBy(filled)]).toEqual([-0.5, null])
  expect(realizedBy(readOrder({ ...order, legacyOrderDirection: 'CLOSE_LONG' }))).toBe(0)
  expect(feeOf(readOrder({ ...order, cumFillSize: 0 }))).toBeNull()
})

test('a contract that is only a number gets its name from the snapshot, asked for once', async () => {
  const snapshot = vi.spyOn(exchangeApi, 'getWeexSnapshot')
  snapshot.mockResolvedValue({ data: { contract_names: { 77: ' SOL/USDT ', 78: '' } } })
  vi.spyOn(exchangeApi, 'getWeexPositions').mockResolvedValue({
    data: { positions: [{ symbol: '77', closeTime: 1 }] },
  })
  vi.spyOn(exchangeApi, 'getWeexHistoryOrders').mockResolvedValue({
    data: { data_list: [{ contractId: 78 }] },
  })
  // Both requests run at once and both need names, yet they must share a single snapshot call.
  const [positions, orders] = await Promise.all([
    fetchPositionHistory({ start: 0, end: 2000 }, 1, 50),
    fetchOrderHistory(1, 50),
  ])
  expect(positions.rows![0]!.contract).toEqual({ id: '77', name: 'SOL/USDT', asset: 'SOL', pair: 'SOLUSDT' })
  // An empty name in the snapshot doesn't count, so the number stays in the label and there is no
  // pair.
  expect(orders.rows![0]!.contract).toMatchObject({ id: '78', name: '合约 78', pair: '' })
  expect(snapshot).toHaveBeenCalledTimes(1)
})

const at = (minute = 0) => Date.UTC(2026, 0, 1, 0, minute)

// Each pair is the minute of opening and of closing; the range starts at 50. Only a page clearly
// sorted by closing, whose last row closed before that, proves that nothing follows. In the other
// cases the answer must stay open.
test.each([
  ['in order of closing', [5, 90], [8, 40], false],
  ['in order of closing, all of them in the range', [5, 90], [8, 60], undefined],
  ['in order of opening', [8, 40], [5, 90], undefined],
  ['in both orders', [8, 90], [5, 40], undefined],
  ['all closed at once', [5, 40], [8, 40], undefined],
])('positions %s say whether more of the range may follow', async (_, first, second, hasMore) => {
  const positions = [first, second].map(([open, close]) => ({ openTime: at(open), closeTime: at(close) }))
  vi.spyOn(exchangeApi, 'getWeexPositions').mockResolvedValue({ data: { positions } })
  expect((await fetchPositionHistory({ start: at(50), end: at(100) }, 1, 2)).hasMore).toBe(hasMore)
})

test('a reply that says nothing is no empty account', async () => {
  const snapshot = vi.spyOn(exchangeApi, 'getWeexSnapshot').mockResolvedValue({ data: {} })
  // `force` is needed in both calls, or the second could get an answer that is still fresh from
  // before.
  await expect(fetchWeexSnapshot({ force: true })).rejects.toThrow('no snapshot')
  snapshot.mockResolvedValue({ data: { positions: null, contract_names: {} } })
  expect(await fetchWeexSnapshot({ force: true })).toEqual({ positions: [], orders: [] })
  vi.spyOn(exchangeApi, 'getWeexHistoryOrders').mockResolvedValue({ data: null })
  expect((await fetchOrderHistory(1, 50)).rows).toBeUndefined()
})

test('the fills of an order stand in their order, in whichever names they come', async () => {
  // Fill 3 has its time in seconds and fill 1 in milliseconds; only after conversion do they sort
  // correctly. A value of 0 gives no price, while 100 / 2 gives 50.
  const fills = vi.spyOn(exchangeApi, 'getWeexHistoryFills').mockResolvedValue({
    dataList: [
      { id: 3, order_id: 12, match_time: 1714527003, fill_size: '2', fill_value: '100' },
      { id: 2, orderId: '13', matchTime: 1714527002000 },
      { id: 1, orderId: '12', matchTime: 1714527001000, fillSize: 1, fillValue: 0 },
    ],
  })
  const order = readOrder({ order_id: 12, contract_id: '77' })
  expect(await fetchFills(order)).toMatchObject([
    { id: '1', price: null },
    { id: '3', price: 50 },
  ])
  expect(fills).toHaveBeenCalledWith({ contract_ids: [77], limit: 100 })
})

test('the fills of an old order are found behind those of newer ones', async () => {
  const all = Array.from({ length: 250 }, (_, at) => ({
    id: at,
    order_id: at,
    match_time: 1714527000000 - at,
  }))
  const fills = vi.spyOn(exchangeApi, 'getWeexHistoryFills')
  fills.mockImplementation(async ({ page_no = 1 } = {}) => ({
    data: { data_list: all.slice((page_no - 1) * 100, page_no * 100) },
  }))
  // Fill 130 is on the second page, which also reaches back past the order's creation, so a third
  // request would be wasted.
  const order = readOrder({ id: 130, contract_id: 77, created_time: 1714527000000 - 130 })
  expect(await fetchFills(order)).toMatchObject([{ id: '130' }])
  expect(fills).toHaveBeenCalledTimes(2)
})
