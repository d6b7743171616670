/*
 * Checks how waiting exit orders become the text shown for open positions, and which of the
 * exchange's orders count as a strategy's exits. The text tests pass in plain objects, while the
 * last one goes through a mocked exchange API. Non-breaking spaces are replaced before comparing,
 * so the expected texts can be typed with plain ones.
 */
import { expect, test, vi } from 'vitest'
import { exchangeApi } from '@/api/exchange'
import { fetchExitsAtWeex } from './exitsAtWeex'
import { exitsInForce, exitsText, type WaitingExit } from './waitingExits'

vi.mock('@/api/exchange')

const held = (size: number | null) => ({ pair: 'BTC/USDT', side: 'long', size, entryPrice: 80_000 }) as const
/**
 * `more` is spread last, so that a case can replace the pair or the side.
 */
const exit = (kind: WaitingExit['kind'], price: number, size: number | null, more = {}): WaitingExit => ({
  ...held(size),
  kind,
  price,
  ...more,
})

// An exit names its size only when it covers less than 95% of what is held. For 0.05 held the
// limit is 0.0475, so 0.02 is named. An unknown size counts as infinite: an unknown holding makes
// 0.05 a part, but an unknown exit covers everything. Exits at one price are added up, so 0.02 and
// 0.03 cover both positions.
test.each([
  [
    [held(0.05)],
    [exit('takeProfit', 82_000, 0.05), exit('stopLoss', 79_088, 0.0501)],
    '止损 79,088 · 止盈 82,000',
  ],
  // Sizes are rounded, and may be unknown.
  [[held(0.0053)], [exit('stopLoss', 79_088.5, 0.005251)], '止损 79,088.5'],
  [[held(null)], [exit('stopLoss', 79_088, 0.05)], '止损 79,088（0.05 BTC）'],
  [[held(0.05)], [exit('stopLoss', 79_088, null)], '止损 79,088'],
  [[held(0.05)], [exit('stopLoss', 79_088, 0.02)], '止损 79,088（0.02 BTC）'],
  [[held(0.02), held(0.03)], [exit('stopLoss', 79_088, 0.02), exit('stopLoss', 79_088, 0.03)], '止损 79,088'],
  [
    [held(0.05)],
    [exit('stopLoss', 81_000, 0.05, { side: 'short' }), exit('stopLoss', 1, 1, { pair: 'A/USDT' })],
    '',
  ],
])('%j with %j waiting reads "%s"', (positions, exits, text) =>
  expect(exitsText(positions, exits).replaceAll('\u00a0', ' ')).toBe(text),
)

test('positions in several coins have their exits beside them', () => {
  const other = { pair: 'ETH/USDT', side: 'short', size: 1 } as const
  const exits = [exit('stopLoss', 79_088, 0.05), exit('stopLoss', 3500, 1, other)]
  // SOL has no exit and gets no line, but it still counts as a group.
  const text = exitsInForce([held(0.05), other, { ...other, pair: 'SOL/USDT' }], exits)
  expect(text.replaceAll('\u00a0', ' ')).toBe('仍然有效：BTC/USDT 止损 79,088\nETH/USDT 止损 3,500')
  expect(exitsInForce([other], exits.slice(0, 1))).toBe('')
})

test('of the orders at WEEX, those count that name the strategy and close something at a price', async () => {
  const stop = {
    symbol: 'BTCUSDT',
    strategyName: 'Mine',
    type: 'STOP_MARKET',
    positionSide: 'LONG',
    triggerPrice: '79088',
    size: '0.05',
  }
  // The strategy's id decides when an order has one, otherwise its name does. Each order to be
  // left out has its own price from 1 to 5, which shows up in the result if it slips through.
  const orders = [
    stop,
    { ...stop, strategyId: '7', strategyName: 'Named before', triggerPrice: '79089' },
    { ...stop, strategyId: '8', triggerPrice: '1' },
    { ...stop, strategyName: 'Other', triggerPrice: '2' },
    { ...stop, strategyName: '', triggerPrice: '3' },
    { ...stop, orderSide: 'BUY', triggerPrice: '4' },
    { ...stop, type: 'LIMIT', orderSide: 'SELL', price: '5' },
  ]
  vi.mocked(exchangeApi).getWeexSnapshot.mockResolvedValue({ code: 0, data: { positions: [], orders } })
  const exits = await fetchExitsAtWeex({ id: '7', name: 'Mine' })
  expect(exits.map(({ kind, price }) => [kind, price])).toEqual([
    ['stopLoss', 79_088],
    ['stopLoss', 79_089],
  ])
})
