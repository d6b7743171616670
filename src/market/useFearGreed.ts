/*
 * Offers the market's fear and greed index as computed values and texts on top of one shared
 * answer. A fetch asks the service and keeps the moments that have a usable value; the computed
 * fields follow from that answer. The name of a mood is worked out from the number, not from the
 * service's label. useFearGreed itself starts no request: a caller has to run fetchFearGreed, and
 * until one succeeds the texts read "--".
 */
import { computed } from 'vue'
import { sharedAnswer } from '@/session/sharedAnswer'
import { fieldsOf } from '@/api/fields'
import { marketApi } from '@/api/market'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'

export interface FearGreedReading {
  /** From 0, extreme fear, to 100, extreme greed. */
  value: number
  /** The service's own word for it. */
  label: string
  /**
   * 0 when the service leaves it out.
   */
  timestamp: number
}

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
/**
 * Takes the first match, so the order of MOODS counts: 49.5 is above 49 and isn't 50, which makes
 * it Greed. Infinity catches what lies above 74, hence the "!".
 */
const moodOf = (value: number) =>
  MOODS.find(({ upTo, only }) => value === only || (upTo !== undefined && value <= upTo))!

type FearGreed = Partial<Record<(typeof MOMENTS)[number], FearGreedReading>>

/**
 * Stands outside useFearGreed, so that its users share one reading and one request. Within five
 * minutes, only a forced call asks again.
 */
const mood = sharedAnswer(requestMood, { fresh: 5 * 60_000 })
const fearGreed = computed(() => mood.answer.value ?? {})

async function requestMood(): Promise<FearGreed> {
  const reply = unwrapData(await marketApi.getFearGreed())
  // Throwing instead of returning {} is what lets the last reading stay.
  if (!isPlainObject(reply)) throw new Error('The service tells no mood')
  return Object.fromEntries(
    MOMENTS.flatMap((moment) => {
      // A moment without a value is left out rather than stored as null.
      const reading = readReading(fieldsOf(reply).record(moment))
      return reading ? [[moment, reading]] : []
    }),
  )
}

/** Null when the request fails; the last reading then stays. */
const fetchFearGreed = (how?: { force?: boolean }) => mood.get(how).catch(() => null)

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
        // Compared with undefined below, because a reading of 0 belongs in the list too.
        const value = fearGreed.value[moment]?.value
        return value === undefined ? [] : [{ label: $tr(label), status: $tr(moodOf(value).text), value }]
      }),
    ),
    fetchFearGreed,
  }
}
