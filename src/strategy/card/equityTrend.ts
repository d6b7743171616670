import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'

const DAYS = 30
const POINTS = 32

/** A strategy's equity over the last month, for the small curve of its card; empty when unknown. */
export async function loadEquityTrend(id: string): Promise<number[]> {
  const reply = await strategyApi.getEquityCurve(id).catch(() => null)
  const points = fieldsOf(unwrapData(reply))
    .list('points')
    .map((point) => fieldsOf(point))
    .filter((point) => (point.time('timestamp') ?? 0) > Date.now() - DAYS * 86_400_000)
    .flatMap((point) => point.number('equity') ?? [])
  const step = Math.max(1, (points.length - 1) / (POINTS - 1))
  return Array.from({ length: Math.min(points.length, POINTS) }, (_, at) => points[Math.round(at * step)]!)
}
