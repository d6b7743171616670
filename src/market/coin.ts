import { pickImageUrl } from '@/api/assets'
import { fieldsOf } from '@/api/fields'
import { unwrapData, unwrapList } from '@/api/reply'
import { cleanMarketSymbol, stripQuoteSuffix } from './pair'

/** A coin with its quote. Figures that the service doesn't know are null. */
export interface CoinTicker {
  id: string
  coingeckoId: string
  /** Such as BTC. */
  symbol: string
  name: string
  image: string
  marketCapRank: number | null
  /** Such as BTC/USDT. */
  pair: string
  /** Such as BTCUSDT. */
  wsSymbol: string
  quoteSymbol: string
  lastPrice: number | null
  changePercent: number | null
  high24: number | null
  low24: number | null
  volume24Quote: number | null
}

const EXCHANGE_SYMBOLS = [
  'ws_symbol',
  'market_symbol',
  'trade_symbol',
  'ticker_symbol',
  'pair',
  'symbol_pair',
]

/** Reads a coin from lists, tickers and searches, which all use different fields for its symbols. */
export function normalizeCoin(reply: unknown): CoinTicker {
  const row = unwrapData(reply)
  const field = fieldsOf(row)
  const quoteSymbol = cleanMarketSymbol(field.value('quote_symbol', 'quote')) || 'USDT'
  const baseOf = (value: unknown) => stripQuoteSuffix(cleanMarketSymbol(value), quoteSymbol)
  const tradedAs = (value: unknown) => baseOf(value) && baseOf(value) + quoteSymbol

  const shown = field.value('display_symbol', 'symbol', 'base_symbol')
  const wsSymbol =
    cleanMarketSymbol(field.value(...EXCHANGE_SYMBOLS)) ||
    tradedAs(field.value('base_symbol')) ||
    tradedAs(field.value('symbol')) ||
    tradedAs(shown)
  const symbol = baseOf(shown) || baseOf(wsSymbol)
  return {
    id: field.id('id', 'coin_id') || symbol || wsSymbol,
    coingeckoId: field.id('coingecko_id'),
    symbol,
    name: field.line('name', 'full_name') || symbol,
    image: pickImageUrl(row),
    marketCapRank: field.number('market_cap_rank'),
    pair: symbol && `${symbol}/${quoteSymbol}`,
    wsSymbol,
    quoteSymbol,
    lastPrice: field.number('last_price', 'price', 'close'),
    changePercent: field.number('change_pct_24h', 'change_percent', 'priceChangePercent'),
    high24: field.number('high_24h', 'high24', 'highPrice24h'),
    low24: field.number('low_24h', 'low24', 'lowPrice24h'),
    volume24Quote: field.number('volume_24h_quote', 'volume24Quote', 'quoteVolume24h', 'quoteVolume'),
  }
}

/** Only coins that can be traded and shown. */
export const normalizeCoinList = (reply: unknown) =>
  unwrapList(reply)
    .map(normalizeCoin)
    .filter((coin) => coin.symbol && coin.wsSymbol)
