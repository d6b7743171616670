import { coins, type Coin } from '../market/coins.ts'

/** WEEX numbers its contracts. Records have only the numbers, and the names come along separately. */
export const contractIdOf = (coin: Coin) => String(10_000_001 + coins.indexOf(coin))

export const contractNames = Object.fromEntries(
  coins.map((coin) => [contractIdOf(coin), `${coin.symbol}/USDT`]),
)
