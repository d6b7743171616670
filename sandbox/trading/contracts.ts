import { coins, type Coin } from '../market/coins.ts'

/** WEEX counts its contracts, and tells their names beside the records that name them by number. */
export const contractIdOf = (coin: Coin) => String(10_000_001 + coins.indexOf(coin))

export const contractNames = Object.fromEntries(
  coins.map((coin) => [contractIdOf(coin), `${coin.symbol}/USDT`]),
)
