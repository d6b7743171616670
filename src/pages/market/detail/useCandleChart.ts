import { computed, type Ref } from 'vue'
import type { ChartValue } from '@/charts/value'
import { $tr } from '@/locale'
import { usePriceAge } from '@/market/priceAge'
import { priceDecimals } from '@/market/priceText'
import { useMarketQuote } from '@/market/liveQuote'
import { useMarketKline } from '@/market/useMarketKline'
import { marketVenue } from '@/market/venue'
import { formatCompactAmount, formatNumber } from '@/ui/format'
import { useServiceTicker } from '@/ui/useTicker'
import {
  aggregateKlineBars,
  currentBucket,
  flatBar,
  klineBucketStart,
  summarize,
  withLivePrice,
} from './bars'
import { barTexts } from './barTexts'
import { linesOf, type Indicator } from './lines'
import { DAY, periodOf, type PeriodName } from './periods'

/** A price that is older than the newest bar by more than this is outdated. */
const LIVE_FOR_MS = 5000

/** After this long without news from the exchange, the price on screen may be wrong. */
const PRICE_LIMIT_MS = 30_000

const TONES = { 'is-up': 'var(--up)', 'is-down': 'var(--down)', 'is-flat': 'var(--text)' }

/** The live data of a pair: its last 24 hours, its bars, and the value for the chart. */
export function useCandleChart(
  pair: Readonly<Ref<string>>,
  period: Readonly<Ref<PeriodName>>,
  indicator: Readonly<Ref<Indicator>>,
) {
  const quote = useMarketQuote(() => pair.value)
  const series = useMarketKline(
    () => pair.value,
    () => periodOf(period.value).interval,
  )
  const clock = useServiceTicker()

  const fetched = computed(() => series.value.bars.value)
  const forming = computed(() => series.value.formingBar.value)
  const latestPrice = computed(() => {
    if (forming.value?.close) return forming.value.close
    const { lastPrice, pricedAt } = quote.value
    const close = fetched.value.at(-1)?.close ?? 0
    // When the page shows again, new bars may arrive before a new price.
    return series.value.heardAt - pricedAt > LIVE_FOR_MS ? close || lastPrice : lastPrice || close
  })

  const priceAge = usePriceAge(() => Math.max(quote.value.heardAt, series.value.heardAt), PRICE_LIMIT_MS)

  const grouped = computed(() => {
    const bars = forming.value ? [...fetched.value, forming.value] : fetched.value
    return aggregateKlineBars(bars, period.value)
  })
  const current = computed(() => {
    const now = Math.floor(clock.value / 1000)
    const last = grouped.value.at(-1)
    return last ? currentBucket(last, now, period.value) : klineBucketStart(now, period.value)
  })
  const bars = computed(() => {
    // Nobody knows what the price has done since then.
    if (priceAge.value) return grouped.value
    // A newly listed coin has a price, but no bars yet.
    const isNewlyListed = !grouped.value.length && series.value.state.value === 'empty'
    if (isNewlyListed && latestPrice.value) return [flatBar(current.value, latestPrice.value)]
    return withLivePrice(grouped.value, latestPrice.value, current.value, period.value)
  })
  const lines = computed(() => {
    const isUnfinished = forming.value !== null && (bars.value.at(-1)?.time ?? 0) >= forming.value.time
    return linesOf(indicator.value, bars.value, isUnfinished)
  })

  const minute = computed(() => Math.floor(clock.value / 60_000) * 60)
  const summary = computed(() => {
    const now = summarize(quote.value, latestPrice.value, fetched.value, minute.value)
    return priceAge.value ? { ...now, trend: 'is-flat' as const } : now
  })
  const decimals = computed(() => priceDecimals(latestPrice.value || 0.01))
  const texts = computed(() => barTexts(period.value, decimals.value))

  const value = computed<ChartValue | null>((before) => {
    const now = bars.value
    // After a change of pair or period, the old bars stay until the new ones arrive.
    if (!now.length) return before ?? null
    const { axisTime, rows } = texts.value
    const places = decimals.value
    const latest = latestPrice.value
    return {
      count: now.length,
      label: (index) => axisTime(now[index]!),
      key: (index) => now[index]!.time,
      revision: [marketVenue(), pair.value, period.value, series.value.revision.value].join(),
      window: { start: Math.max(now.length - periodOf(period.value).bars, 0), end: now.length - 1 },
      axis: { format: (at) => formatNumber(at, places) },
      lowerAxis: {
        format: (at) =>
          indicator.value === 'MACD' ? formatNumber(at, places) : formatCompactAmount(at).replace('.00', ''),
      },
      extremes: { high: $tr('market_detail_pages_text13'), low: $tr('market_detail_pages_text14') },
      levels: [
        {
          at: latest,
          color: TONES[summary.value.trend],
          dashed: true,
          text: `${$tr('market_detail_pages_text15')} ${formatNumber(latest, places)}`,
        },
      ],
      series: [
        { kind: 'candles', bars: now, widest: periodOf(period.value).seconds > DAY ? 16 : 10 },
        ...lines.value.main,
        ...lines.value.lower,
      ],
      tip: (index) => (now[index] ? rows(now[index]) : []),
    }
  })

  return { series, bars, lines, value, summary, priceAge, decimals, texts }
}
