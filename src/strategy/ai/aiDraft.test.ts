import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { buildAiStartForm, normalizeAiDraft } from './aiDraft'
import { buildStrategyPayload } from '@/strategy/settings/payload'
import { defaultStartForm } from '@/strategy/settings/startForm'
import { buildStartSavePayload } from '@/strategy/start/startSave'

beforeAll(() => applyAppLocale('en'))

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
  [{ position_mode: 'hedge' }, { openMode: 'Long & short' }],
  [{ positionMode: '做空' }, { openMode: 'Short only' }],
  [{ position_mode: 'one_way', direction: 'short' }, { openMode: 'Short only' }],
  [{ position_mode: 'one_way' }, { openMode: 'Long only' }],
  [{ direction: 'short' }, { openMode: 'Long & short' }],
  [{ source: ' AI_GENERATED ' }, { source: 'ai_generated' }],
  [{}, { name: '', symbol: 'BTC/USDT', engine: 'pine', filters: [], source: undefined }],
])('%j is drafted as %j', (config, draft) => expect(normalizeAiDraft(config)).toMatchObject(draft))

const start = (config: object) => buildAiStartForm(normalizeAiDraft(config))

test('what a draft leaves out, the defaults of a start decide: none trades without a stop-loss', () => {
  const draft = { symbol: 'SOLUSDT', leverage: 4, takeProfitPct: 6, stopLossPct: null, initialMargin: '' }
  expect(start(draft)).toMatchObject({
    ...defaultStartForm(),
    symbol: 'SOL/USDT',
    leverage: '4',
    takeProfit: '6',
  })
})

test.each([
  [
    { orderInputMode: 'quantity', orderQuantityUnit: 'base' },
    { orderInputMode: 'quote', initialMargin: '100' },
  ],
  [
    { orderInputMode: 'quantity', orderQuantityUnit: 'base', orderQuantityValue: 0.02 },
    { orderInputMode: 'base', positionSize: '0.02' },
  ],
  [{ orderQuantityPercent: 20 }, { orderInputMode: 'percent', orderQuantityPercent: '20' }],
])('orders of %j are sized by %j', (config, size) => expect(start(config)).toMatchObject(size))

test('the strategy that comes of a draft has its code', () => {
  const form = start({ pineSource: 'strategy("x")', pineVersion: 'v6' })
  expect(buildStrategyPayload(buildStartSavePayload('x', '', form, []))).toMatchObject({
    engine: 'pine',
    pine_source: 'strategy("x")',
    pine_version: 'v6',
    stop_loss_pct: 3,
  })
})
