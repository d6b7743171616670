import { useExchangeStore, type Venue } from '@/session/venue'

/** The exchange whose market the app shows; can be watched. */
export const marketVenue = (): Venue => useExchangeStore().venue
export const isBitgetMarket = () => marketVenue() === 'bitget'

/**
 * Declares state that belongs to one exchange and starts empty after a switch. Get it before an `await`: a late
 * reply then goes to the old exchange's state, which nobody reads any more.
 */
export function venueState<T>(make: () => T): () => T {
  let held: { venue: Venue; state: T } | undefined
  return () => {
    const venue = marketVenue()
    if (held?.venue !== venue) held = { venue, state: make() }
    return held.state
  }
}
