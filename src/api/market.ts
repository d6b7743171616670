/*
 * Read-only calls for symbols, prices, candles and the fear-greed figure, made without `auth`.
 * Ticker and price queries pass through `symbolsQuery`; the others go on unchanged.
 */
import { client } from './client'
import { hasValue } from './reply'

interface Symbols {
  /** Without any, the service chooses. */
  symbols?: string | string[] | null
}

interface Candles {
  symbol?: string
  granularity?: string
  limit?: number
  end_time?: string | number
}

/** Quotes of WEEX. */
export const marketApi = {
  getSymbols: () => client.get('/api/v1/market/symbols'),
  searchSymbols: (query?: { keyword?: string; limit?: number }) =>
    client.get('/api/v1/market/search', { query }),
  getTickers: (query?: Symbols) => client.get('/api/v1/market/tickers', { query: symbolsQuery(query) }),
  getPrices: (query?: Symbols) => client.get('/api/v1/market/prices', { query: symbolsQuery(query) }),
  getCandles: (query?: Candles) => client.get('/api/v1/market/candles', { query }),
  getFearGreed: () => client.get('/api/v1/market/fear-greed'),
}

/**
 * One symbol or a list take the same path: `['a', '', 'b']` gives "a,b". Null gives "", which
 * `sendRequest` leaves out of the address.
 */
const symbolsQuery = ({ symbols }: Symbols = {}) => ({ symbols: [symbols].flat().filter(hasValue).join(',') })
