import { useExchangeStore, type Venue } from '@/account/venue'

/** The exchange whose market the app shows; can be watched. */
export const marketVenue = (): Venue => useExchangeStore().venue
export const isBitgetMarket = () => marketVenue() === 'bitget'

/**
 * Declares a state that holds for one exchange: made anew on the first use after a change. Who writes after a
 * wait takes the state before it: what is late then goes to the old exchange's state, which nobody reads.
 */
export function venueState<T>(make: () => T): () => T {
  let held: { venue: Venue; state: T } | undefined
  return () => {
    const venue = marketVenue()
    if (held?.venue !== venue) held = { venue, state: make() }
    return held.state
  }
}
