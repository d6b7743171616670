import { computed, ref, shallowRef } from 'vue'
import { mergeBars, requestKlineCandles, type KlineBar } from './candle'
import type { KlineInterval } from './interval'
import { joinLiveCandles } from './liveCandles'
import { isBitgetMarket } from './venue'

const BARS = 500
const OLDER_BARS = 600
/** So long an answer counts as new: the live candles tell what has come since. */
const NEW_FOR = 10_000
/** So often the service is asked while the live candles leave something open. */
const ASK_EVERY = 30_000

/** The candles of one pair and length at one exchange; they stay when their screen is left. */
export class CandleSeries {
  readonly #pair: string
  readonly #interval: KlineInterval
  readonly #isBitget = isBitgetMarket()

  readonly bars = shallowRef<readonly KlineBar[]>([])
  /** The bar in progress, at Bitget; WEEX has it among the others, as the last. */
  readonly formingBar = shallowRef<KlineBar | null>(null)
  /** Rises when bars have come that don't follow on those of before. */
  readonly revision = ref(0)
  /** Of the older bars. */
  readonly history = ref<'open' | 'loading' | 'failed' | 'ended'>('open')
  readonly #answer = ref<'loading' | 'failed' | 'empty'>('loading')
  readonly state = computed(() => (this.bars.value.length > 0 ? 'ready' : this.#answer.value))
  /** When the newest bar was heard, in ms. */
  heardAt = 0

  /** While an answer is on its way: the live candles that have come since the question. */
  #newer: { bars: readonly KlineBar[]; forming: KlineBar | null } | null = null
  /** Start of the bar in progress at the last answer, and of the first live one since the connection stands. */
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
    if (performance.now() - this.#answeredAt > NEW_FOR) void this.load()
    const leave = joinLiveCandles(this.#pair, this.#interval, { onCandle: this.#take, onGap })
    const timer = setInterval(() => this.#isWhole() || this.load(), ASK_EVERY)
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
      // Other bars may have taken the place of all meanwhile.
      const isWanted = this.bars.value[0]?.time === first
      if (isWanted) this.bars.value = [...older, ...this.bars.value]
      this.history.value = isWanted && isLast ? 'ended' : 'open'
    } catch (error) {
      console.warn('[market] no older candles', error)
      this.history.value = 'failed'
    }
  }

  /**
   * Whether nothing is missing before the live candles: an answer must be no older than the first of them, else
   * a bar is left out, or stays as it was when the connection was lost.
   */
  #isWhole(): boolean {
    return this.#liveSince !== null && this.#answeredUpTo >= this.#liveSince
  }

  readonly #take = (bar: KlineBar | null, forming: KlineBar | null) => {
    const before = this.formingBar.value
    // The next bar has begun, and nobody has told how this one ended.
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
    // One candle alone is no chart.
    if (!this.bars.value.length) return
    this.heardAt = Date.now()
    if (bars.length) this.bars.value = mergeBars(this.bars.value, bars)
    if (this.#isBitget) this.formingBar.value = forming
  }

  /** What the service answers stands, also over bars that were held half finished. */
  #accept(bars: readonly KlineBar[], hasMore: boolean | null): void {
    const [first] = bars
    const last = bars.at(-1)
    if (!first || !last) return
    this.heardAt = Date.now()
    const held = this.bars.value
    const followsOn = held.length > 0 && held.at(-1)!.time >= first.time
    if (held.length && !followsOn) this.revision.value++
    if (!followsOn || held[0]!.time >= first.time) this.history.value = hasMore === false ? 'ended' : 'open'
    const others = followsOn ? held.filter(({ time }) => time < first.time || time > last.time) : []
    this.bars.value = mergeBars(others, bars)
  }
}
