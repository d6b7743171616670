import { normalizeMarketPair } from '@/market/pair'
import type { StrategyRef } from '@/strategy/record/strategyRef'

/** The whole time, for the page with all trades: the service looks back a year at most. */
export const ALL_DAYS = 365

/** What the pages with all signals and all trades need to know about their strategy. */
export const listQuery = ({ id, title, symbol, period }: StrategyRef) => ({
  id,
  name: title,
  // A grid may trade several pairs.
  symbol: symbol.split(' · ').map(normalizeMarketPair).join(' · '),
  period,
})
