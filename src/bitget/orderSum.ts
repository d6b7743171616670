import { readNumber } from '@/api/fields'
import { splitMarketPair } from '@/market/pair'
import { sumText } from '@/strategy/settings/orderSum'
import { movePoint } from '@/ui/decimal'
import type { InstanceForm } from './config/record'
import { resolveSizingMode, SIZING_FIELD_BY_MODE } from './config/sizing'
import { formatDecimalText } from './format'

/** What has to be asked to know it; null while nobody does. */
interface Known {
  price: number | null
  /** Available on the account that trades. */
  funds: number | null
}

/** What each opening puts in, in USDT, with its leverage, whatever it is counted in: "0.5 ETH ≈ 171.00 USDT · 10x". */
export function instanceSum(values: InstanceForm, { price, funds }: Known): string {
  const mode = resolveSizingMode(values)
  const given = values[SIZING_FIELD_BY_MODE[mode]] ?? ''
  const leverage = values.leverage ?? ''
  const size = readNumber(given) ?? 0
  const times = readNumber(leverage) ?? 0
  const marginOf = (position: number | null) => (position && times ? position / times : null)
  if (!size) return sumText(null, leverage)
  if (mode === 'margin') return sumText(size, leverage)
  if (mode === 'notional') return sumText(marginOf(size), leverage)
  if (mode === 'equity_percent') return sumText(funds && size * funds, leverage, `${movePoint(given, 2)}%`)
  const coins = `${formatDecimalText(given)} ${splitMarketPair(values.symbol).base}`
  return sumText(marginOf(price && size * price), leverage, coins)
}
