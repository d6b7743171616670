/*
 * Asks the service for one account's overview and turns the named fields of the reply into
 * numbers, with one request per call and nothing kept in between.
 */
import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'

/** The worth and the earnings of an account, in USDT; null is unknown. */
export interface Portfolio {
  total: number | null
  available: number | null
  margin: number | null
  unrealized: number | null
  positions: number | null
  yesterdayTrades: number | null
  totalPnl: number | null
}

export async function fetchPortfolio(credentialId: string): Promise<Portfolio | null> {
  const data = unwrapData(await bitgetApi.getPortfolioOverview(credentialId))
  // Unknown comes in two grades: data that isn't an object makes the whole result null, while in a
  // usable reply a single figure can be null next to known ones.
  if (!isPlainObject(data)) return null
  const field = fieldsOf(data)
  return {
    total: field.number('total_assets_usdt'),
    available: field.number('available_usdt'),
    margin: field.number('margin_used_usdt'),
    unrealized: field.number('unrealized_pnl_usdt'),
    positions: field.number('position_count'),
    yesterdayTrades: field.number('yesterday_trade_order_count'),
    totalPnl: field.number('total_pnl'),
  }
}
