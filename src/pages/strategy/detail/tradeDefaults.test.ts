import { expect, test } from 'vitest'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { higherStartLeverage, readTradeDefaults } from './tradeDefaults'

const COUNTED = {
  symbol: 'SOL/USDT',
  leverage: 10,
  order_input_mode: 'quantity',
  order_quantity_unit: 'contracts',
  order_quantity_value: 1000,
}

test.each([
  [0, '1,000 张'],
  // What a share came to for the author says nothing of another account.
  [10, '10%'],
])('with a share of %s percent, an order of 1000 contracts reads "%s"', (order_quantity_percent, text) => {
  const { own } = readTradeDefaults({ ...COUNTED, order_quantity_percent }, [])
  expect(own.find(({ label }) => label === 'strategy.detail.btcfg.entryCost')?.value).toBe(text)
})

test.each([
  [{ leverage: 20, backtest_config: { leverage: 3 } }, '20x'],
  [{ leverage: 20, backtest_config: { init_cash: 1000 } }, ''],
  [{ leverage: 5, backtest_config: { leverage: 20 } }, ''],
  // Without a leverage, a start uses that of a new strategy.
  [{ backtest_config: { leverage: 3 } }, '10x'],
  [{ leverage: 20 }, ''],
])('a start of %j takes more risk than its test with "%s"', (row, leverage) =>
  expect(higherStartLeverage(normalizeStrategyCard(row))).toBe(leverage),
)
