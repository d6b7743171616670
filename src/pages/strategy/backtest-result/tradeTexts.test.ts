/*
 * Checks the texts of single trades, each read from a raw row: the note on a loss, and the title,
 * times and end.
 */
import { expect, test } from 'vitest'
import { readBacktest } from '@/strategy/backtest/record'
import { lossNote, tradeEnd, tradeTimes, tradeTitle } from './tradeTexts'

const tradeOf = (row: object) => readBacktest({ trades: [row] })!.trades[0]!
/**
 * The margin is 0.1 * 20,000 / 10 = 200 USDT.
 */
const SIZE = { size: 0.1, entry_price: 20_000, leverage: 10 }

// A loss of 400 is exactly twice the margin and brings no warning yet.
test.each([
  [
    -500,
    '亏损为该笔保证金（200.00 USDT）的 2.5 倍，占初始资金的 100.00% · 风险较高：亏损已超过保证金的 2 倍',
  ],
  [-400, '亏损为该笔保证金（200.00 USDT）的 2.0 倍，占初始资金的 80.00%'],
  [-2, '亏损为该笔保证金（200.00 USDT）的 1.00%，占初始资金的 0.40%'],
  [100, undefined],
])('a trade that brought %d has the note "%s"', (pnl, note) =>
  expect(lossNote(tradeOf({ ...SIZE, pnl }), 500)?.text).toBe(note),
)

// Without a trade_no the only trade counts as number 1, and an exit reason without a text of its
// own gets the general one.
test.each([
  [
    {
      direction: 'long',
      entry_time: '2024-05-01 09:30',
      exit_time: '2024-05-01 10:00',
      exit_reason: 'signal',
    },
    ['做多 / 第 1 笔', '05-01 09:30 - 05-01 10:00', '信号平仓'],
  ],
  [{ direction: 'short', trade_no: 7, is_open: 1 }, ['做空 / 第 7 笔', '-- - 持仓中', '持仓中']],
  [{ is_open: '0', exit_reason: 'liquidated' }, ['持仓 / 第 1 笔', '-- - --', '平仓']],
])('the trade %o is told as %j', (row, texts) => {
  const trade = tradeOf(row)
  expect([tradeTitle(trade), tradeTimes(trade), tradeEnd(trade)]).toEqual(texts)
})
