import { computed, ref, shallowRef } from 'vue'
import { steadyNow } from '@/platform/steadyClock'
import { mergeBars, requestKlineCandles, type KlineBar } from './candle'
import type { KlineInterval } from './interval'
import { joinLiveCandles } from './liveCandles'
import { isBitgetMarket } from './venue'

const BARS = 500
const OLDER_BARS = 600
/** In ms. A more recent answer isn't asked for again: live candles bring whatever is newer. */
const FRESH_MS = 10_000
const GAP_CHECK_MS = 30_000

/** The candles of one pair and interval at one exchange, kept when their page closes. */
export class CandleSeries {
  readonly #pair: string
  readonly #interval: KlineInterval
  readonly #isBitget = isBitgetMarket()

  readonly bars = shallowRef<readonly KlineBar[]>([])
  /** The bar in progress at Bitget. At WEEX it is simply the last of `bars`. */
  readonly formingBar = shallowRef<KlineBar | null>(null)
  /** Rises when all bars were replaced because the new ones left a gap. */
  readonly revision = ref(0)
  /** Loading of older bars. */
  readonly history = ref<'open' | 'loading' | 'failed' | 'ended'>('open')
  readonly #answer = ref<'loading' | 'failed' | 'empty'>('loading')
  /** What the last request for the newest bars has failed with. */
  readonly error = shallowRef<unknown>(null)
  readonly state = computed(() => (this.bars.value.length > 0 ? 'ready' : this.#answer.value))
  /** When the newest bar arrived, in ms. */
  heardAt = 0

  /** Live candles that arrive during a request; they are applied after its answer. */
  #newer: { bars: readonly KlineBar[]; forming: KlineBar | null } | null = null
  /** Start of the newest bar in the last answer, and of the first live bar since the connection opened. */
  #answeredUpTo = 0
  #answeredAt = -Infinity
  #liveSince: number | null = null

  constructor(pair: string, interval: KlineInterval) {
    this.#pair = pair
    this.#interval = interval
  }

  /** Keeps the candles live until the returned function is called. */
  follow(): () => void {
    const onGap = () => (this.#liveSince = null)
    onGap()
    if (performance.now() - this.#answeredAt > FRESH_MS) void this.load()
    const leave = joinLiveCandles(this.#pair, this.#interval, { onCandle: this.#take, onGap })
    const timer = setInterval(() => this.#isWhole() || this.load(), GAP_CHECK_MS)
    return () => {
      leave()
      clearInterval(timer)
    }
  }

  /** Asks for the newest bars. */
  async load(): Promise<void> {
    if (this.#newer) return
    this.#newer = { bars: [], forming: null }
    if (this.#answer.value === 'failed') this.#answer.value = 'loading'
    try {
      const { bars, forming, hasMore } = await requestKlineCandles(this.#pair, this.#interval, {
        limit: BARS,
      })
      this.#answeredAt = performance.now()
      this.#answeredUpTo = (forming ?? bars.at(-1))?.time ?? 0
      this.#accept(forming && !this.#isBitget ? mergeBars(bars, [forming]) : bars, hasMore)
      if (this.#isBitget) this.formingBar.value = forming
      this.#answer.value = 'empty'
    } catch (error) {
      console.warn('[market] no candles', error)
      this.error.value = error
      this.#answer.value = 'failed'
    }
    const { bars, forming } = this.#newer
    this.#newer = null
    if (bars.length || forming) this.#show(bars, forming)
  }

  /** Puts older bars in front. */
  async loadOlder(): Promise<void> {
    const first = this.bars.value[0]?.time
    if (first === undefined || this.history.value === 'loading' || this.history.value === 'ended') return
    this.history.value = 'loading'
    try {
      const wanted = { limit: OLDER_BARS, beforeTime: first }
      const { bars, hasMore } = await requestKlineCandles(this.#pair, this.#interval, wanted)
      const older = bars.filter((bar) => bar.time < first)
      const isLast = !older.length || !(hasMore ?? bars.length >= OLDER_BARS)
      // All bars may have been replaced in the meantime.
      const isWanted = this.bars.value[0]?.time === first
      if (isWanted) this.bars.value = [...older, ...this.bars.value]
      this.history.value = isWanted && isLast ? 'ended' : 'open'
    } catch (error) {
      console.warn('[market] no older candles', error)
      this.history.value = 'failed'
    }
  }

  /** Whether the last answer reaches up to the first live candle. If not, bars between them are missing or half done. */
  #isWhole(): boolean {
    return this.#liveSince !== null && this.#answeredUpTo >= this.#liveSince
  }

  readonly #take = (bar: KlineBar | null, forming: KlineBar | null) => {
    const before = this.formingBar.value
    // The next bar has begun, but the final state of this one never came.
    if (before && forming && forming.time > before.time && bar?.time !== before.time) this.#liveSince = null
    if (this.#liveSince === null) {
      this.#liveSince = (forming ?? bar)?.time ?? null
      if (!this.#isWhole()) void this.load()
    }
    const bars = bar ? [bar] : []
    if (this.#newer) this.#newer = { bars: mergeBars(this.#newer.bars, bars), forming }
    else this.#show(bars, forming)
  }

  #show(bars: readonly KlineBar[], forming: KlineBar | null): void {
    // A single candle makes no chart.
    if (!this.bars.value.length) return
    this.heardAt = steadyNow()
    if (bars.length) this.bars.value = mergeBars(this.bars.value, bars)
    if (this.#isBitget) this.formingBar.value = forming
  }

  /** The answer replaces the bars that it covers: some of them may have been unfinished. */
  #accept(bars: readonly KlineBar[], hasMore: boolean | null): void {
    const [first] = bars
    const last = bars.at(-1)
    if (!first || !last) return
    this.heardAt = steadyNow()
    const held = this.bars.value
    const followsOn = held.length > 0 && held.at(-1)!.time >= first.time
    if (held.length && !followsOn) this.revision.value++
    if (!followsOn || held[0]!.time >= first.time) this.history.value = hasMore === false ? 'ended' : 'open'
    const others = followsOn ? held.filter(({ time }) => time < first.time || time > last.time) : []
    this.bars.value = mergeBars(others, bars)
  }
}
