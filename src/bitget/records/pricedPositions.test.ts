/*
 * Runs positions through `withPrices` and then `attributeBgPositions`, as the displayed gain
 * depends on both, and checks that the gain fits the price next to it.
 */
import { expect, test, vi } from 'vitest'
import { marketQuotes, type refreshQuotes } from '@/market/quotes'
import { attributeBgPositions } from './attributedPositions'
import { withPrices } from './pricedPositions'

// The rest of the module stays real; only the request for new quotes is replaced.
vi.mock('@/market/quotes', async (load) => ({
  ...(await load<object>()),
  refreshQuotes: vi.fn<typeof refreshQuotes>(),
}))

const short = {
  symbol: 'ETHUSDT',
  pos_side: 'SHORT',
  quantity: '2',
  avg_price: '3000',
  unrealized_pnl_usdt: '25',
}
const holder = { instance_id: 'i1', remaining_quantity: '0.5', avg_entry_price: '3000', strategy_pnl: '9' }

// The short loses (3100 − 3000) × 2 = 200, and the share of 0.5 loses 50. With a price from the
// service, its gain of 25 stays.
test.each([
  ['at the market’s price', short, 3100, ['-200.00', '3,100']],
  [
    'for its own share',
    { ...short, contributors: [holder, { instance_id: 'i2' }] },
    3100,
    ['-50.00', '3,100'],
  ],
  ['as the service has them', { ...short, mark_price: '2987.5' }, 3100, ['+25.00', '2,987.5']],
])('a position’s price and gain belong together: %s', async (_, row, lastPrice, shown) => {
  vi.spyOn(marketQuotes(), 'get').mockReturnValue({ ...marketQuotes().get(''), lastPrice })
  const [item] = attributeBgPositions(await withPrices([row]), 'i1').items
  expect([item!.main![0]!.value, item!.figures!.at(-1)!.value]).toEqual(shown)
})
