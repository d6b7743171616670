/** Coins in one contract, as far as they are known: no call of the service says so. The sandbox uses these too. */
export const CONTRACT_SIZES: Readonly<Record<string, number>> = {
  BTCUSDT: 0.0001,
  ETHUSDT: 0.001,
  SOLUSDT: 0.01,
  XRPUSDT: 1,
  DOGEUSDT: 10,
}
