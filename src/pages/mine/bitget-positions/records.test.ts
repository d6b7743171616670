/*
 * Checks how rows from the service become records, and how the age of the account's copy is told.
 * Only the API is mocked, so the rows pass through the same shared readers as in the app. The
 * expected numbers fix the margin behind a rate, and the other cases show what appears when a
 * side, a list or a connection is missing.
 */
import { expect, test, vi } from 'vitest'
import { positionHead } from '@/account/records/recordHead'
import { bitgetApi } from '@/api/bitget'
import { fetchRecords, freshnessText, readClosed, readFillRow, readOpen } from './records'

vi.mock('@/api/bitget')

test('a closed position has the net gain of the exchange, as a share of what it had put in', () => {
  const { position, more } = readClosed({
    symbol: 'BTCUSDT',
    pos_side: 'SHORT',
    quantity: '0.01',
    realized_pnl: '10',
    gross_pnl: '12',
    open_fees: '1',
    close_fees: '0.9',
    funding: '-0.1',
    open_price: '100000',
    close_price: '80000',
    close_value: '800',
    leverage: 5,
    margin_mode: 'isolated',
    updated_at_ms: 1_740_758_400_000,
  })
  // 800 at the close was 1000 at the open, as the price fell from 100,000 to 80,000. With leverage
  // 5 that took a margin of 200, of which 10 is 5 percent.
  expect(position).toMatchObject({ side: 'short', pnl: 10, realized: 12, rate: 5, isFullyClosed: true })
  expect(more.map(({ value }) => value)).toEqual(['1.00', '0.90', '逐仓'])
  const opened = {
    realized_pnl: 10,
    open_price: 50_000,
    close_price: 51_000,
    close_value: '510',
    leverage: 5,
  }
  // 510 × 50,000 / 51,000 is 500, and the margin 100. Here the price rose, so scaling the wrong
  // way round would show.
  expect(readClosed(opened).position.rate).toBeCloseTo(10)
})

test('small prices and fees keep their digits, and nobody is said to have bought where the side is missing', () => {
  expect(readOpen({ symbol: 'PEPEUSDT', quantity: 5, avg_price: '0.00001234' })).toMatchObject({
    entryPrice: 0.00001234,
    side: null,
  })
  const row = { symbol: 'BTCUSDT', fee: '0.000000123456', fee_currency: 'USDT', order_id: '71-3-o' }
  const { head, figures } = readFillRow(row)
  // Without a side, only the word for opening remains.
  expect(head.direction).toBe('开仓')
  expect(figures.map(({ value }) => value)).toEqual(expect.arrayContaining(['0.000000123456 USDT', '71-3-o']))
})

test('an account with one position for both sides says so, and whether it has bought', () => {
  const row = { symbol: 'BTCUSDT', pos_side: '', quantity: '1' }
  expect(positionHead(readOpen(row))).toMatchObject({ direction: '单向', tone: undefined })
  expect(positionHead(readClosed(row).position).direction).toBe('单向')
  // A fill still names its own side, so the sale shows although the position has none.
  expect(readFillRow({ ...row, side: 'SELL', is_close: true }).head.direction).toBe('平仓 · 卖出')
  expect(positionHead(readOpen({ ...row, pos_side: 'SHORT' }))).toMatchObject({
    direction: '做空',
    tone: 'down',
  })
})

test('a reply without a list is a failure, and the copy ages on until the next one', async () => {
  const query = { credentialId: '61', page: 1, size: 20, start: 0, end: 1 }
  const snapshot = { source: 'mirror', snapshot_age_seconds: 94.6, stale: true }
  vi.mocked(bitgetApi.getPositions).mockResolvedValueOnce({ data: { items: [] }, meta: { snapshot } })
  const { rows, summary } = await fetchRecords('current', query)
  expect(rows).toEqual([])
  // The age of 94.6 seconds was taken off when the reply came, so 95 seconds after `copiedAt` the
  // text says 95.
  expect(freshnessText(summary!, summary!.copiedAt + 95_000)).toBe('95 秒前更新（已过时）')
  expect(freshnessText({ copiedAt: 0 }, 2000)).toBe('2 秒前更新')
  expect(freshnessText({ copiedAt: 0, isLive: true }, 2000)).toBe('实时数据')
  // A live answer also becomes outdated once 60 seconds have passed.
  expect(freshnessText({ copiedAt: 0, isLive: true }, 120_000)).toBe('120 秒前更新（已过时）')
  vi.mocked(bitgetApi.getPositions).mockResolvedValueOnce({ data: null })
  // Undefined, unlike the empty list above, so that a failure doesn't look like an account without
  // positions.
  expect((await fetchRecords('current', query)).rows).toBeUndefined()
})
