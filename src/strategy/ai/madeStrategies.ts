import { computed, ref, watch } from 'vue'
import { belongsToUser, storeForUser } from '@/session/userState'
import { isPlainObject } from '@/api/reply'
import { usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { soon } from '@/platform/system'
import type { StrategyCard } from '@/strategy/card/card'
import { fetchRunStatus } from '@/strategy/card/fetchRunStatus'
import type { RunStatus } from '@/strategy/card/runStatus'

/**
 * The user's strategy that was made from a recommendation of the AI. If that came from the library, it is the
 * library's strategy itself.
 */
export interface MadeStrategy {
  id: string
  status: RunStatus
}

/** By the recommendation's key. Any answer may show the same recommendation again. */
type MadeStrategies = Record<string, MadeStrategy>

const KEY = 'ai-made-strategies'

/** Goes up with every change, so that cards follow it. */
const changes = ref(0)
belongsToUser(() => changes.value++, KEY)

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

/** If its strategy has been deleted, a recommendation can be started again. */
export function noteRunStatus(id: string, status: RunStatus | 'deleted'): void {
  const before = readAll()
  const now = Object.entries(before).flatMap(([key, made]) => {
    if (made.id !== id) return [[key, made]]
    return status === 'deleted' ? [] : [[key, { id, status }]]
  })
  if (JSON.stringify(Object.values(before)) !== JSON.stringify(now.map(([, made]) => made)))
    keep(Object.fromEntries(now) as MadeStrategies)
}

/** The strategy's current status at the service. Rejects if that doesn't say. */
export async function fetchMade(key: string): Promise<MadeStrategy | undefined> {
  const made = madeOf(key)
  const status = made && (await fetchRunStatus(made.id))
  // Anything that the user has done in the meantime is newer.
  if (status !== undefined && madeOf(key)?.status === made?.status) noteRunStatus(made!.id, status)
  return madeOf(key)
}

const keyOf = ({ id, _syntheticDraft: draft }: StrategyCard) => draft?.aiCacheKey ?? `strategy:${id}`

/** For screens with recommendations: the user may have paused or deleted their strategies elsewhere. */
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
