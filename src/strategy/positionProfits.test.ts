/*
 * Checks how a row of the profits reply is read when fields are missing.
 */
import { expect, test } from 'vitest'
import { readPositionProfit } from './positionProfits'

test('a last close without a zone was in UTC, and what the service leaves out is unknown', () => {
  const profit = readPositionProfit(
    { strategy_id: 7, last_closed_at: '2024-05-01T10:00:00', win_rate: null },
    0,
  )
  // Months count from 0 in `Date.UTC`, so 4 is May.
  expect(profit).toMatchObject({ id: '7', lastClosedAt: Date.UTC(2024, 4, 1, 10), winRate: null, pnl: null })
  expect(readPositionProfit({ symbol: 'BTCUSDT' }, 3).id).toBe('BTCUSDT-3')
})
