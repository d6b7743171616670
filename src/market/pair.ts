/**
 * A trading pair has three forms: `BTC/USDT` on screens and in forms, `BTCUSDT` at the exchange, `BTCUSDT@ticker` as a
 * channel of the socket.
 */
const DEFAULT_QUOTE = 'USDT'

/** Letters and digits only, upper case; some coins have Chinese names. */
const normalizeSymbolText = (value: unknown) =>
  String(value ?? '')
    .toUpperCase()
    .replace(/[^A-Z0-9\u4e00-\u9fff]/g, '')

/** Any form without slash, dash, spaces and channel: `btc/usdt@ticker` gives `BTCUSDT`, `btc` gives `BTC`. */
export const cleanMarketSymbol = (value: unknown) =>
  normalizeSymbolText(String(value ?? '').replace(/@.*$/s, ''))

/** `BTCUSDT` without its quote gives `BTC`; the quote alone stays. */
export const stripQuoteSuffix = (symbol: string, quote: string) =>
  quote && symbol.length > quote.length && symbol.endsWith(quote) ? symbol.slice(0, -quote.length) : symbol

/** The pair, or "". Without a slash, only USDT counts as a quote. */
export function normalizeMarketPair(value: unknown): string {
  const [base, quote] = String(value ?? '').split('/')
  if (quote === undefined) return pairFromExchangeSymbol(value)
  const symbol = normalizeSymbolText(base)
  return symbol && `${symbol}/${normalizeSymbolText(quote.replace(/@.*$/s, '')) || DEFAULT_QUOTE}`
}

/**
 * What a strategy trades, for people to read: "BTCUSDT" becomes "BTC/USDT", even among several symbols with dots
 * between them. Anything that isn't a pair with USDT stays as it is.
 */
export const pairText = (symbols: string) =>
  symbols
    .split(' · ')
    .map((symbol) => symbol.trim().replace(/(?<=[^/])USDT$/i, '/USDT'))
    .join(' · ')

export function splitMarketPair(value: unknown): { base: string; quote: string } {
  const [base = '', quote = DEFAULT_QUOTE] = normalizeMarketPair(value).split('/')
  return { base, quote }
}

export const toExchangeSymbol = (value: unknown) => normalizeMarketPair(value).replace('/', '')

/** The pair of an exchange symbol whose quote is known: `ETHBTC` with `BTC` gives `ETH/BTC`. */
export function pairFromExchangeSymbol(value: unknown, quote: unknown = DEFAULT_QUOTE): string {
  const symbol = cleanMarketSymbol(value)
  const suffix = normalizeSymbolText(quote) || DEFAULT_QUOTE
  return symbol && `${stripQuoteSuffix(symbol, suffix)}/${suffix}`
}

export function tickerChannel(pair: unknown): string {
  const symbol = toExchangeSymbol(pair)
  return symbol && `${symbol}@ticker`
}

export function klineChannel(pair: unknown, interval: string): string {
  const symbol = toExchangeSymbol(pair)
  return symbol && interval && `${symbol}@kline_${interval}`
}
