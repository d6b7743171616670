import { fieldsOf } from '@/api/fields'
import { marketApi } from '@/api/market'
import { unwrapData, unwrapList } from '@/api/reply'
import { cleanMarketSymbol } from './pair'

/**
 * The last price. It is asked for each time, because orders are sized by it. At WEEX, unless another exchange is
 * given.
 */
export async function getSymbolLastPrice(
  symbol: string,
  api: Pick<typeof marketApi, 'getTickers'> = marketApi,
): Promise<number> {
  const wanted = cleanMarketSymbol(symbol)
  if (!wanted) throw new Error('Strategy symbol is missing')
  const reply = await api.getTickers({ symbols: wanted })
  const rows = unwrapList(reply)
  for (const row of rows.length ? rows : [unwrapData(reply)]) {
    const field = fieldsOf(row)
    const name = field.line('symbol', 'ws_symbol', 'ticker_symbol', 'pair', 'market_symbol')
    const price = field.number('last_price', 'last', 'price', 'close') ?? 0
    if (price > 0 && (!name || cleanMarketSymbol(name) === wanted)) return price
  }
  throw new Error('Strategy symbol last price is missing')
}
