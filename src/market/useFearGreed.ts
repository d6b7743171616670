import { computed, ref } from 'vue'
import { fieldsOf } from '@/api/fields'
import { marketApi } from '@/api/market'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'

export interface FearGreedReading {
  /** From 0, extreme fear, to 100, extreme greed. */
  value: number
  /** In the service's words. */
  label: string
  timestamp: number
}

const ASK_EVERY = 5 * 60_000
const MOMENTS = ['now', 'yesterday', 'last_week', 'last_month'] as const
const HISTORY = [
  ['yesterday', 'composables_usefeargreed_composables_text6'],
  ['last_week', 'composables_usefeargreed_composables_text7'],
  ['last_month', 'composables_usefeargreed_composables_text8'],
] as const

/** From the lowest; only exactly 50 is neutral. */
const MOODS = [
  { upTo: 24, name: 'Extreme Fear', text: 'composables_usefeargreed_composables_text1' },
  { upTo: 49, name: 'Fear', text: 'composables_usefeargreed_composables_text2' },
  { only: 50, name: 'Neutral', text: 'composables_usefeargreed_composables_text3' },
  { upTo: 74, name: 'Greed', text: 'composables_usefeargreed_composables_text4' },
  { upTo: Infinity, name: 'Extreme Greed', text: 'composables_usefeargreed_composables_text5' },
]
const moodOf = (value: number) =>
  MOODS.find(({ upTo, only }) => value === only || (upTo !== undefined && value <= upTo))!

type FearGreed = Partial<Record<(typeof MOMENTS)[number], FearGreedReading>>

const fearGreed = ref<FearGreed>({})
let askedAt = -Infinity
let pending: Promise<void> | null = null

/** Asks at most every five minutes, and one call serves everybody. What fails keeps the last reading. */
async function fetchFearGreed({ force = false } = {}): Promise<void> {
  if (!force && performance.now() - askedAt < ASK_EVERY) return pending ?? undefined
  pending ??= load().finally(() => (pending = null))
  return pending
}

async function load(): Promise<void> {
  askedAt = performance.now()
  try {
    const reply = unwrapData(await marketApi.getFearGreed())
    if (!isPlainObject(reply)) return
    const readings = MOMENTS.flatMap((moment) => {
      const reading = readReading(fieldsOf(reply).record(moment))
      return reading ? [[moment, reading]] : []
    })
    fearGreed.value = Object.fromEntries(readings)
  } catch {
    // The reading of before will do.
  }
}

function readReading(entry: unknown): FearGreedReading | null {
  const field = fieldsOf(entry)
  const value = field.number('value')
  if (value === null) return null
  return { value, label: field.text('label'), timestamp: field.number('timestamp') ?? 0 }
}

/** The mood of the market, one reading for the whole app. */
export function useFearGreed() {
  const now = computed(() => fearGreed.value.now)
  return {
    fearGreed,
    /** null while there is no reading. */
    currentValue: computed(() => now.value?.value ?? null),
    currentLabel: computed(() => (now.value ? $tr(moodOf(now.value.value).text) : '--')),
    /** Such as "Greed 62", in every language. */
    displayText: computed(() => (now.value ? `${moodOf(now.value.value).name} ${now.value.value}` : '--')),
    historyItems: computed(() =>
      HISTORY.flatMap(([moment, label]) => {
        const value = fearGreed.value[moment]?.value
        return value === undefined ? [] : [{ label: $tr(label), status: $tr(moodOf(value).text), value }]
      }),
    ),
    fetchFearGreed,
  }
}
