import { getAppSocket } from '@/api/socket'
import { subscribeBgMarket } from './bgMarketSocket'
import { normalizeCandle, type KlineBar } from './candle'
import { INTERVALS, type KlineInterval } from './interval'
import { klineChannel, toExchangeSymbol } from './pair'
import { isBitgetMarket } from './venue'

interface LiveCandleHandlers {
  /** A new or updated bar; Bitget sends the one in progress separately. */
  onCandle: (bar: KlineBar | null, forming: KlineBar | null) => void
  /** The connection was lost or is new, so candles may be missing. */
  onGap: () => void
}

/** Subscribes to a pair's candles at the current exchange until the returned function is called. */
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
  // Any change of status means that the connection ended or starts again.
  const stopListening = socket.onCommand('status', onGap)
  return () => {
    leave()
    stopListening()
  }
}
