import { exchangeApi } from '@/api/exchange'
import { fieldsOf, type Fields } from '@/api/fields'
import { unwrapData } from '@/api/reply'

/** The worth of the user's account at WEEX, in USDT. */
export interface WeexAssets {
  total: number
  /** The wallets for buying and keeping coins, and those for futures. Null if the service doesn't say. */
  spot: number | null
  futures: number | null
  yuan: number | null
  /** At the end of each of the last days. */
  trend: number[]
  /** The time of these figures at WEEX. */
  time: number | null
}

const SPOT = ['spot', 'spotpro', 'otc', 'fund']
const FUTURES = ['contract', 'newcontract', 'copytrade']
const TREND_DAYS = 14

/** Null if the service doesn't say. */
export async function fetchWeexAssets(): Promise<WeexAssets | null> {
  const field = fieldsOf(unwrapData(await exchangeApi.getWeexAssets({ include_contract_pnl: true })))
  const total = field.number('total_usdt')
  if (total === null) return null
  const days = fieldsOf(field.record('contract_pnl')).list('daily_asset_stats')
  return {
    total,
    spot: sumOf(field, SPOT),
    futures: sumOf(field, FUTURES),
    yuan: field.number('total_cny', 'total_rmb', 'cny_estimate', 'fiat_cny'),
    trend: days.slice(-TREND_DAYS).flatMap((day) => fieldsOf(day).number('value') ?? []),
    time: field.time('request_time'),
  }
}

/** A wallet that isn't listed is empty. */
function sumOf(assets: Fields, keys: readonly string[]): number | null {
  const wallets = assets.list('categories').map((row) => fieldsOf(row))
  if (wallets.length === 0) return null
  return wallets
    .filter((wallet) => keys.includes(wallet.line('key').toLowerCase()))
    .reduce((sum, wallet) => sum + (wallet.number('total_usdt') ?? 0), 0)
}
