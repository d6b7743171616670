import { useLoaded } from '@/ui/useLoaded'
import { usePoll } from '@/ui/usePoll'
import { getSymbolLastPrice } from './lastPrice'

interface LastPriceOptions {
  /** Nothing is asked while this is false. */
  when: () => boolean
  api?: Parameters<typeof getSymbolLastPrice>[1]
}

/** The last price of a pair, for as long as its page or popup shows what something is worth now. */
export function useLastPrice(symbol: () => string, { when, api }: LastPriceOptions) {
  const price = useLoaded(() => getSymbolLastPrice(symbol(), api), { about: symbol, when })
  usePoll(() => price.reload({ silent: true }), { every: 5000, when })
  return price
}
