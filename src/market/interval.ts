/** The lengths of bars that the service keeps, as the app and its channels write them. */
export type KlineInterval = '1m' | '5m' | '15m' | '30m' | '1h' | '4h' | '1d' | '1w'

/** In seconds, and as requests and Bitget write them. */
export const INTERVALS: Record<KlineInterval, { seconds: number; granularity: string }> = {
  '1m': { seconds: 60, granularity: '1m' },
  '5m': { seconds: 300, granularity: '5m' },
  '15m': { seconds: 900, granularity: '15m' },
  '30m': { seconds: 1800, granularity: '30m' },
  '1h': { seconds: 3600, granularity: '1H' },
  '4h': { seconds: 14_400, granularity: '4H' },
  '1d': { seconds: 86_400, granularity: '1D' },
  '1w': { seconds: 604_800, granularity: '1W' },
}

export const BG_GRANULARITIES = Object.values(INTERVALS).map(({ granularity }) => granularity)
