/*
 * Feeds lines of the engine's log to the translation and compares the whole text, first in
 * Chinese, then in English. The cases cover amounts, symbols, close reasons, error codes and the
 * punctuation that removed words leave behind.
 */
import { afterEach, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { humanizeStrategyLogMessage } from './logMessage'

// The locale is shared by all tests here, so the English one must not leave its language to the
// next.
afterEach(() => applyAppLocale('zh-Hans'))

// An unknown code in capitals, such as ORDER_X_Y, disappears, while order_x in small letters
// stays. ORDER_REDUCE_ONLY_FAILED must not be read as the shorter ORDER_REDUCE_ONLY.
test.each([
  [
    '平仓 SHORT 10000002 orderId=None, pnl=-12.3456789, reason=tp:partial',
    '平仓 空单 ETH/USDT, 盈亏 -12.35 USDT, 原因 止盈平仓',
  ],
  ['开仓 LONG cmt_btcusdt orderId=789, pnl=1.23456%', '开仓 多单 BTC/USDT 订单号 789, 盈亏 +1.23%'],
  ['平仓 BTC_USDT pnl=-5e-05，reason=sl', '平仓 BTC/USDT 盈亏 -0.00 USDT，原因 止损平仓'],
  ['开仓 cmt_adausdt 均价 0.123456789', '开仓 ADA/USDT 均价 0.12345679'],
  ['order_failed: ORDER_QTY_LESS_THAN_MIN (code=ABC_1)', '下单失败 下单数量低于最小值'],
  ['order_failed: ORDER_REDUCE_ONLY_FAILED', '下单失败 没有可平的持仓'],
  ['order_failed: ORDER_X_Y order_x', '下单失败 order_x'],
  ['止损 reason=trailing:1', '止损 原因 trailing'],
  ['orderId=None', ''],
  ['策略已启动', '策略已启动'],
])('%s reads %s', (message, text) => expect(humanizeStrategyLogMessage(message)).toBe(text))

test('in English the engine keeps its words, and the app says its own', async () => {
  await applyAppLocale('en')
  expect(
    humanizeStrategyLogMessage('Close SHORT 10000002 orderId=12, pnl=-12.3456789, reason=tp:partial'),
  ).toBe('Close short ETH/USDT order 12, PnL -12.35 USDT, reason: take profit')
  expect(humanizeStrategyLogMessage('order_failed: INSUFFICIENT_BALANCE(code=40_1)')).toBe(
    'Order failed: account balance too low',
  )
})

// 400 characters and the ellipsis. The cut comes before the patterns run, so they never see the
// other digits.
test('a trace of any length ends soon', () =>
  expect(humanizeStrategyLogMessage(`Traceback ${'1'.repeat(200_000)}`)).toHaveLength(401))
