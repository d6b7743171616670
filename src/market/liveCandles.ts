import { getAppSocket } from '@/api/socket'
import { subscribeBgMarket } from './bgMarketSocket'
import { normalizeCandle, type KlineBar } from './candle'
import { INTERVALS, type KlineInterval } from './interval'
import { klineChannel, toExchangeSymbol } from './pair'
import { isBitgetMarket } from './venue'

interface LiveCandleHandlers {
  /** A bar as it stands now; Bitget tells the one in progress apart. */
  onCandle: (bar: KlineBar | null, forming: KlineBar | null) => void
  /** The connection is lost or new: candles may have been missed. */
  onGap: () => void
}

/** Listens to the candles of a pair, by either exchange's connection, until the returned function is called. */
export function joinLiveCandles(
  pair: string,
  interval: KlineInterval,
  { onCandle, onGap }: LiveCandleHandlers,
): () => void {
  if (isBitgetMarket()) {
    const target = { symbol: toExchangeSymbol(pair), granularity: INTERVALS[interval].granularity }
    return subscribeBgMarket(target, {
      onCandle: ({ bar, forming }) => onCandle(normalizeCandle(bar), normalizeCandle(forming)),
      onOpen: onGap,
      onClose: onGap,
    })
  }

  const socket = getAppSocket()
  const leave = socket.subscribeChannel(klineChannel(pair, interval), ({ data }) =>
    onCandle(normalizeCandle(data), null),
  )
  // Whatever it tells: it has ended, or begins anew.
  const stopListening = socket.onCommand('status', onGap)
  return () => {
    leave()
    stopListening()
  }
}
