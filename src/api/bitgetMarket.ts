/*
 * Reads coins, symbols, tickers, prices and candles; none of the calls passes a login option.
 */
import { client } from './client'

interface CoinsQuery {
  page?: number
  size?: number
  keyword?: string
  with_quote?: boolean
  rank?: string
}

interface Candles {
  symbol?: string
  granularity?: string
  limit?: number
  before_time?: number | string
}

interface Symbols {
  /** Without any, the service chooses. */
  symbols?: string | string[] | null
}

/** Quotes of Bitget. */
export const bitgetMarketApi = {
  getCoins: ({ keyword, ...query }: CoinsQuery = {}) =>
    client.get('/api/bg/v1/market/coins', { query: { ...query, keyword: keyword?.trim() } }),
  getSymbols: () => client.get('/api/bg/v1/market/symbols'),
  getTickers: (query?: Symbols) =>
    client.get('/api/bg/v1/market/tickers', { query: { symbols: joinSymbols(query) } }),
  getPrices: (query?: Symbols) =>
    client.get('/api/bg/v1/market/prices', { query: { symbols: joinSymbols(query) } }),
  // `closed_only` stands after the spread, so a query can't override it.
  getCandles: (query?: Candles) =>
    client.get('/api/bg/v1/market/candles', { query: { ...query, closed_only: true } }),
}

function joinSymbols({ symbols }: Symbols = {}): string {
  // A single text, a list and nothing at all become one flat list. Blank names are dropped:
  // ['BTCUSDT', '', 'ETHUSDT'] gives 'BTCUSDT,ETHUSDT', and no symbols give an empty text.
  const names = [symbols].flat().map((symbol) => (symbol ?? '').trim())
  return names.filter(Boolean).join(',')
}
