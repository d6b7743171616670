/*
 * Follows the AI's loosely written configurations into drafts, and from there into the form for a
 * start. The first table covers the spelling of pairs, intervals and directions; the later tests
 * cover exits, order sizes and a second pass over a finished draft.
 */
import { expect, test } from 'vitest'
import { buildAiStartForm, normalizeAiDraft } from './aiDraft'
import { DEFAULT_START_FORM } from '@/strategy/settings/startForm'

// BTCUSD is split before USD, which then becomes USDT, while a quote of USDC is kept. One day
// becomes 4h, but other unlisted intervals such as 30m and 2h fall back to 15m. A direction counts
// only beside a one-way mode: alone, it still gives both.
test.each([
  [
    { symbol: 'eth-usdt', timeframe: '1D' },
    { symbol: 'ETH/USDT', period: '4h' },
  ],
  [
    { symbol: 'dogeusdt', timeframe: '1H' },
    { symbol: 'DOGE/USDT', period: '1h' },
  ],
  [
    { symbol: 'BTC/USDC', timeframe: '30m' },
    { symbol: 'BTC/USDC', period: '15m' },
  ],
  // The exchange trades a thousand of these as one.
  [
    { symbol: '1000PEPEUSDT', period: '2h' },
    { symbol: '1000PEPE/USDT', period: '15m' },
  ],
  [{ symbol: 'BTCUSD' }, { symbol: 'BTC/USDT', period: '15m' }],
  [{ symbol: 'BTC-USDC' }, { symbol: 'BTC/USDC' }],
  [{ symbol: 'ethusdc' }, { symbol: 'ETH/USDC' }],
  [{ symbol: 'BTC/USDT:USDT' }, { symbol: 'BTC/USDT' }],
  [{ position_mode: 'hedge' }, { openMode: 'both' }],
  [{ positionMode: '做空' }, { openMode: 'short' }],
  [{ position_mode: 'one_way', direction: 'short' }, { openMode: 'short' }],
  [{ position_mode: 'one_way' }, { openMode: 'long' }],
  [{ direction: 'short' }, { openMode: 'both' }],
  [{ source: ' AI_GENERATED ' }, { source: 'ai_generated' }],
  [{}, { name: '', symbol: 'BTC/USDT', engine: 'pine', filters: [], source: undefined }],
])('%j is drafted as %j', (config, draft) => expect(normalizeAiDraft(config)).toMatchObject(draft))

/**
 * Takes the whole path, so the expectations below include what the defaults fill in.
 */
const start = (config: object) => buildAiStartForm(normalizeAiDraft(config))

test('what a draft leaves out, the defaults of a start decide: none trades without a stop-loss', () => {
  const draft = { symbol: 'SOLUSDT', leverage: 4, takeProfitPct: 6, stopLossPct: null, initialMargin: '' }
  // The null stop-loss and the empty margin must not overwrite the defaults, which are spread
  // first and would otherwise be lost.
  expect(start(draft)).toMatchObject({
    ...DEFAULT_START_FORM,
    symbol: 'SOL/USDT',
    leverage: '4',
    takeProfit: '6',
  })
  // Without any percentage, only signals can close a position.
  const exits = { takeProfitPct: 0, stopLossPct: 0 }
  // A zero is a stated value, unlike null: it stays, and the default stop-loss doesn't replace it.
  expect(start(exits)).toMatchObject({ stopLoss: '0', exitExecutionMode: 'signal_close' })
})

test.each([
  ['sl_only', ['0', '3', 'exchange_tpsl']],
  ['signal', ['0', '0', 'signal_close']],
])('a draft whose exits are "%s" starts with %j', (tp_sl_mode, exits) => {
  // Both rows share these percentages, so the mode alone decides: sl_only drops the 6 and keeps
  // the 3, signal drops both and overrides the exchange's exits.
  const percents = { take_profit_pct: 6, stop_loss_pct: 3, exit_execution_mode: 'exchange_tpsl' }
  const { takeProfit, stopLoss, exitExecutionMode } = start({ ...percents, tp_sl_mode })
  expect([takeProfit, stopLoss, exitExecutionMode]).toEqual(exits)
})

// The whole order is compared, so an amount left over from the defaults would fail the rows that
// size by coins or by percentage.
test.each([
  [{ orderInputMode: '', orderQuantityValue: null }, DEFAULT_START_FORM.order],
  [
    { orderInputMode: 'quantity', orderQuantityUnit: 'base', orderQuantityValue: 0.02 },
    { mode: 'base', amount: '0.02', percent: '' },
  ],
  // An amount in coins is missing, which the user has to fill in.
  [
    { orderInputMode: 'quantity', orderQuantityUnit: 'base' },
    { mode: 'base', amount: '', percent: '' },
  ],
  [{ orderQuantityPercent: 20 }, { mode: 'percent', amount: '', percent: '20' }],
])('orders of %j are sized by %j', (config, order) => expect(start(config).order).toEqual(order))

test('a draft comes out of an address as it went in', () => {
  const draft = normalizeAiDraft({ name: 'x', symbol: 'SOLUSDT', orderQuantityPercent: 20, run_days: [2, 4] })
  // JSON leaves out undefined members, and toEqual treats those as equal to missing ones.
  // Everything else has to survive being normalized twice.
  expect(normalizeAiDraft(JSON.parse(JSON.stringify(draft)))).toEqual(draft)
})
