/*
 * Checks which part of an account's positions is attributed to one instance, here "mine". Most
 * cases vary the contributors of one shared sample position and compare either the displayed
 * figures or the `own` list, which feed different uses: items may include positions that name
 * nobody, `own` may not. The numbers are chosen so that the instance's share, the whole position
 * and an unknown share give different results.
 */
import { expect, test } from 'vitest'
import { attributeBgPositions } from './attributedPositions'
import type { BgRecordItem } from './recordCard'

/**
 * The figures fit together: 10 coins from 150 to 200 gain 500. Seeing 500, 10 or 150 in a result
 * therefore means that the whole position was used.
 */
const POSITION = {
  symbol: 'BTCUSDT',
  pos_side: 'LONG',
  quantity: '10',
  avg_price: '150',
  mark_price: '200',
  unrealized_pnl_usdt: '500',
}
const own = (more: object) => ({ instance_id: 'mine', ...more })
const OTHER = { instance_id: 'other', remaining_quantity: '6', avg_entry_price: '140', strategy_pnl: '360' }
/**
 * Together 4 coins, at an average of (1 × 100 + 3 × 200) / 4 = 175. With the 6 of the other
 * instance they make up the position's 10.
 */
const LOTS = [
  own({ remaining_quantity: '1', avg_entry_price: '100', strategy_pnl: '0.1' }),
  own({ remaining_quantity: '3', avg_entry_price: '200', strategy_pnl: '0.2' }),
]

/**
 * Gives the values in the order gain, quantity, entry price, market price. The spaces around the
 * id check that it is trimmed before the comparison.
 */
const figuresOf = (contributors?: object[]) =>
  attributeBgPositions([{ ...POSITION, contributors }], ' mine ').items.map(({ main, figures }) =>
    [...main!, ...figures!].map(({ value }) => value),
  )

test.each([
  ['its own lots only, also of a shared position', [OTHER, ...LOTS], ['+0.30', '4', '175', '200']],
  ['nothing of the whole where its own share is unknown', [OTHER, own({})], ['--', '--', '--', '200']],
  [
    'no sum where a part of it is unknown',
    [OTHER, ...LOTS, own({ avg_entry_price: '1' })],
    ['--', '--', '--', '200'],
  ],
  ['the whole position where it holds that alone', [own({})], ['+500.00', '10', '150', '200']],
  ['what nobody is named for', undefined, ['+500.00', '10', '150', '200']],
])('an instance is shown %s', (_, contributors, figures) =>
  expect(figuresOf(contributors)).toEqual([figures]),
)

const inCoin = (symbol: string) => attributeBgPositions([POSITION], 'mine', symbol)

test('positions of other instances are left out, and so is nobody’s in another coin', () => {
  expect(figuresOf([OTHER])).toEqual([])
  // "btc/usdt" has to match "BTCUSDT", as both are normalised before they are compared. The `{}`
  // only demands that there is one item.
  expect(inCoin('btc/usdt')).toMatchObject({ loaded: true, unattributed: true, items: [{}] })
  expect(inCoin('ETHUSDT')).toEqual({ loaded: true, unattributed: false, items: [], own: [] })
})

const ownOf = (contributors: object[]) => attributeBgPositions([{ ...POSITION, contributors }], 'mine').own

test('only what names the instance is its own for sure', () => {
  const long = { pair: 'BTC/USDT', side: 'long' }
  expect(ownOf([OTHER, ...LOTS])).toMatchObject([{ ...long, size: 4, entryPrice: 175 }])
  expect(ownOf([own({})])).toEqual([{ ...long, size: 10, entryPrice: 150, pnl: 500 }])
  // An empty list of contributors names nobody, so the position can't be in `own`, although it
  // would be among the items.
  expect(ownOf([])).toEqual([])
})

test('in an account with one position for both sides, a minus means short', () => {
  // Without a side in words, the sign of the quantity decides. The size then loses its minus, both
  // in `own` and in the displayed figure.
  const short = { ...POSITION, pos_side: '', quantity: '-10', contributors: [own({})] }
  const { own: held, items } = attributeBgPositions([short], 'mine')
  expect(held).toEqual([{ pair: 'BTC/USDT', side: 'short', size: 10, pnl: 500, entryPrice: 150 }])
  expect([items[0]!.sides![0]!.tone, items[0]!.figures![0]!.value]).toEqual(['down', '10'])
})

test('a price of 0 is none, and so is the gain from it', () => {
  // Size and entry price stay known here; only the two figures that depend on the market price
  // become "--".
  const unpriced = { ...POSITION, mark_price: '0', unrealized_pnl_usdt: '0', contributors: [own({})] }
  const [{ main, figures }] = attributeBgPositions([unpriced], 'mine').items as [BgRecordItem]
  expect([...main!, ...figures!].map(({ value }) => value)).toEqual(['--', '10', '150', '--'])
})

test('without a list nobody knows whether there are any', () =>
  expect(attributeBgPositions(null, 'mine').loaded).toBe(false))
