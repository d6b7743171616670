import { computed, ref, watch } from 'vue'
import { belongsToUser, storeForUser } from '@/session/userState'
import { isPlainObject } from '@/api/reply'
import { usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { soon } from '@/platform/system'
import type { StrategyCard } from '@/strategy/card/card'
import { fetchRunStatus } from '@/strategy/card/fetchRunStatus'
import type { RunStatus } from '@/strategy/card/runStatus'

/** The user's strategy that has come of a recommendation of the AI; of one of the library, that one itself. */
export interface MadeStrategy {
  id: string
  status: RunStatus
}

/** By the key of the recommendation, which any answer may show again as long as there is one. */
type MadeStrategies = Record<string, MadeStrategy>

const KEY = 'ai-made-strategies'

/** Rises with every change, so that cards follow it. */
const changes = ref(0)
belongsToUser(() => changes.value++)

function readAll(): MadeStrategies {
  void changes.value
  const kept = storage.get(KEY)
  return isPlainObject(kept) ? (kept as MadeStrategies) : {}
}

function keep(made: MadeStrategies): void {
  storeForUser(KEY, made)
  changes.value++
}

/** As far as the app knows. */
export const madeOf = (key: string): MadeStrategy | undefined => readAll()[key]

export const noteMade = (key: string, made: MadeStrategy) => keep({ ...readAll(), [key]: made })

/** A recommendation whose strategy has been deleted may start anew. */
export function noteRunStatus(id: string, status: RunStatus | 'deleted'): void {
  const before = readAll()
  const now = Object.entries(before).flatMap(([key, made]) => {
    if (made.id !== id) return [[key, made]]
    return status === 'deleted' ? [] : [[key, { id, status }]]
  })
  if (JSON.stringify(Object.values(before)) !== JSON.stringify(now.map(([, made]) => made)))
    keep(Object.fromEntries(now) as MadeStrategies)
}

/** As the service has it now. Rejects where it doesn't say. */
export async function fetchMade(key: string): Promise<MadeStrategy | undefined> {
  const made = madeOf(key)
  const status = made && (await fetchRunStatus(made.id))
  // What the user has done meanwhile is newer.
  if (status !== undefined && madeOf(key)?.status === made?.status) noteRunStatus(made!.id, status)
  return madeOf(key)
}

const keyOf = ({ id, _syntheticDraft: draft }: StrategyCard) => draft?.aiCacheKey ?? `strategy:${id}`

/** Where recommendations show: the user may have paused or deleted elsewhere what has come of them. */
export function renewMadeStrategies(cards: () => readonly StrategyCard[]): void {
  const { visible } = usePage()
  const made = computed(() =>
    visible.value
      ? cards()
          .map(keyOf)
          .filter((key) => madeOf(key)?.status)
      : [],
  )
  watch(
    () => made.value.join(),
    () => soon(() => made.value.forEach((key) => void fetchMade(key).catch(() => {}))),
    { immediate: true },
  )
}
