import { ref, watch } from 'vue'
import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { reloadOnInstanceChange } from '@/bitget/instances/instanceChanges'
import { findListed } from '@/bitget/instances/listedInstances'
import { noteUnlisted } from '@/bitget/plaza/unlisted'
import { USUAL_STATS_DAYS } from '@/bitget/records/statsCards'
import { useLoaded } from '@/ui/useLoaded'
import { liveAtFirst } from './useInstance'

export type InstanceRecords = ReturnType<typeof useInstanceRecords>

const LATEST = { page: 1, page_size: 5 }
const SIGNALS = 10

/** Everything that has happened on an instance, as the service sent it. The builders of record cards read it. */
export function useInstanceRecords(id: string, plazaId: () => string, isThere: () => boolean) {
  const when = isThere

  /** The period of the figures and days. While a new period loads, the previous one shows. */
  const days = ref(USUAL_STATS_DAYS)
  const period = useLoaded(
    async () => {
      const query = { days: days.value }
      const [stats, daily] = await Promise.all([
        bitgetApi.getInstanceStats(id, query),
        bitgetApi.getInstanceStatsDaily(id, query),
      ])
      return { ...query, stats, daily }
    },
    { when },
  )
  function choosePeriod(wanted: number) {
    if (wanted === days.value) return
    days.value = wanted
    void period.reload()
  }
  watch(
    () => period.failed && period.data,
    (kept) => {
      if (kept) days.value = kept.days
    },
  )

  const metrics = useLoaded(() => bitgetApi.getInstanceMetrics(id), { when, later: true })
  const fills = useLoaded(() => bitgetApi.getInstanceFills(id, LATEST), { when, later: true })
  const fromExchange = liveAtFirst()
  const lots = useLoaded((how) => bitgetApi.getInstanceLots(id, { ...LATEST, ...fromExchange(how) }), {
    when,
    later: true,
  })
  const signals = useLoaded(
    async () => {
      const strategy = plazaId() || (await findListed(id))?.plazaId
      // Its strategy has left the plaza, and so have the signals.
      if (!strategy) return {}
      return bitgetApi
        .getStrategySignals(strategy, { limit: SIGNALS, instance_id: id })
        .catch((error: unknown) => {
          if (noteUnlisted(strategy, error)) return {}
          throw error
        })
    },
    { when, later: true },
  )

  reloadOnInstanceChange(() => id, period, fills, lots)
  // All these count what was traded, so they follow every new fill.
  watch(
    () => fieldsOf(unwrapData(fills.data)).number('total'),
    (_total, before) => {
      if (before === null) return
      for (const part of [period, metrics, signals]) void part.reload({ force: false, silent: true })
    },
  )

  return { days, choosePeriod, period, metrics, fills, lots, signals }
}
