/*
 * Checks the texts that users see for a range grid: the ledger with its totals and legs, and the
 * groups of the profile. Both readers get plain objects, so no request is involved.
 */
import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { readLedger } from './ledger'
import { readProfile } from './profile'

beforeAll(() => applyAppLocale('en'))

test('a ledger has legs; what nobody has checked is no empty position', () => {
  expect(readLedger({ code: 0, data: { summary: {} } })).toBeUndefined()
  const legs = [
    { symbol: 'BTCUSDT', side: 'LONG', state: 'HALTED', venue_state: 'NOT_VERIFIED', venue_remaining: '0' },
    {
      symbol: 'BTCUSDT',
      side: 'SHORT',
      state: 'ACTIVE',
      regime: 'EDGE',
      remaining: '13',
      venue_remaining: '13',
      tranches: [{ stage: 1, target: '6', filled: '0' }],
    },
  ]
  const ledger = readLedger({
    code: 0,
    data: { legs, summary: { realized_net: '1.50', total_fees: '-0.36' } },
  })!
  // In order: realized net, closed notional, fees, unrealized. The missing notional shows as "--",
  // the fee of -0.36 loses its sign, and the missing unrealized gain gets words of its own.
  expect(ledger.totals?.map(({ value }) => value)).toEqual(['+1.50', '--', '0.36', 'Not checked yet'])
  // The unverified leg doesn't show its "0". There is no profile here, so 13 stays a bare number
  // of contracts.
  expect(ledger.legs).toMatchObject([
    { side: 'long', state: 'HALTED', venue: 'Position at the exchange: Not checked yet' },
    { side: 'short', state: 'In position', venue: 'Position at the exchange: 13' },
  ])
  expect(ledger.legs.map(({ figures }) => figures[0]?.value)).toEqual([
    'Unknown (not running yet)',
    'At the edge (just out)',
  ])

  // Contracts say nothing to most users.
  const profile = { symbols: { BTCUSDT: { instrument: { contract_size: '0.0001' } } } }
  const [, short] = readLedger({ code: 0, data: { legs, profile } })!.legs
  // 13 contracts of 0.0001 are 0.0013 BTC, and the target of 6 is 0.0006 BTC.
  expect([short?.figures[1]?.value, short?.venue, short?.tranches]).toEqual([
    '0.0013 BTC',
    'Position at the exchange: 0.0013 BTC',
    ['Step 1: target 0.0006 BTC, filled 0 BTC'],
  ])
})

test('each coin of a profile shows its own leverage, and the settings that apply, in words', () => {
  const [account, coin] = readProfile({
    account: { margin_limit: '600', new_limit: null },
    symbols: {
      ETHUSDT: {
        leverage: 20,
        entry_notional: '120',
        add_notionals: ['120', '180'],
        rescue_notionals: ['200'],
        rules: { enable_recovery_add: false, reach_rank: 3 },
        sizing: { entry_pct: '0.04', add_pcts: ['0.07'] },
      },
    },
  })
  // A setting without a known label shows under its own name.
  expect(account?.rows).toEqual([
    { label: 'Shared margin limit (USDT)', value: '600' },
    { label: 'new_limit', value: '--' },
  ])
  expect(coin?.title).toBe('ETH/USDT · 20x · Both sides')
  // entry_pct and add_pcts take the place of their amounts. No share belongs to rescue_notionals,
  // so its 200 stays.
  expect(coin?.rows.map(({ value }) => value)).toEqual([
    '20',
    '4% of the margin limit',
    '7% of the margin limit',
    '200',
  ])
  // The coin has no instrument, so only the rules and the shares make a part.
  expect(coin?.parts.map(({ rows }) => rows.map(({ value }) => value))).toEqual([
    ['No', '3'],
    ['4%', '7%'],
  ])
})
