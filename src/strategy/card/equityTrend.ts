import { reactive, watch } from 'vue'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { serviceNow } from '@/platform/serviceTime'
import type { StrategyCard } from '@/strategy/record/card'

const DAYS = 30
const POINTS = 32

/** A strategy's equity over the last month, for the small curve on its card; empty if unknown. */
async function loadEquityTrend(id: string): Promise<number[]> {
  const reply = await strategyApi.getEquityCurve(id).catch(() => null)
  const all = fieldsOf(unwrapData(reply))
    .list('points')
    .map((point) => fieldsOf(point))
  const first = all.findIndex((point) => (point.time('timestamp') ?? 0) > serviceNow() - DAYS * 86_400_000)
  if (first < 0) return []
  // Starts with the equity at the beginning of the month. Without it, the curve might rise although the month was a
  // loss.
  const points = all.slice(Math.max(0, first - 1)).flatMap((point) => point.number('equity') ?? [])
  const step = Math.max(1, (points.length - 1) / (POINTS - 1))
  return Array.from({ length: Math.min(points.length, POINTS) }, (_, at) => points[Math.round(at * step)]!)
}

/** The curves of all strategies that have been in sight, by id. */
export function useEquityTrends(
  inSight: () => StrategyCard | undefined,
): ReadonlyMap<string, readonly number[]> {
  const curves = reactive(new Map<string, readonly number[]>())
  const asked = new Set<string>()
  // This also runs after each load of the cards, so that a missing curve is asked for again.
  watch(
    inSight,
    async (card) => {
      if (!card || card._syntheticDraft || curves.has(card.id) || asked.has(card.id)) return
      asked.add(card.id)
      const curve = await loadEquityTrend(card.id)
      asked.delete(card.id)
      if (curve.length) curves.set(card.id, curve)
    },
    { immediate: true },
  )
  return curves
}
