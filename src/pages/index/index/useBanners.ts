import { computed, reactive, watch } from 'vue'
import { fetchActivities, type ActivityItem } from '@/activity/activity'
import { buildApplyResultRows, buildJoinedRows, type ActivityRecords } from '@/activity/applyResult'
import { fetchBanners, type BannerItem } from '@/activity/banner'
import { statusByTime, type Application } from '@/activity/status'
import { useActivityApply } from '@/activity/useActivityApply'
import { useRewardClaim } from '@/activity/useRewardClaim'
import { getToken } from '@/api/session'
import { useLoaded } from '@/ui/useLoaded'
import { useServiceTicker } from '@/ui/useTicker'

/** The service's banners, and the user's part in the activities behind them. */
export function useBanners() {
  const loaded = useLoaded(loadBanners, { later: true })
  const banners = computed(() => loaded.data ?? [])

  const apply = useActivityApply({
    hasOpenActivity: () => banners.value.some((banner) => banner.activityId),
    setApplication(activityId, application) {
      for (const banner of banners.value)
        if (banner.activityId === activityId) Object.assign(banner, application)
    },
    resultRows(items, joinedCount) {
      const records = recordsOf(banners.value)
      const requested = [...records.keys()]
      const rows = buildApplyResultRows(items, { records, requested })
      // Without rows, the service has joined all of them or none: its count says which.
      if (rows.length === 0) return joinedCount === 0 ? [] : buildJoinedRows(requested, records)
      const joined = rows.some((row) => row.status === 'applied') || (joinedCount ?? 0) > 0
      return joined ? rows : []
    },
  })
  const claim = useRewardClaim()

  // What the two buttons can do changes with the banners.
  watch(banners, () => {
    void claim.loadClaimStatus()
    if (banners.value.some((banner) => banner.activityId)) void apply.loadBatchApplyStatus()
  })

  const now = useServiceTicker()
  watch(now, () => {
    for (const banner of banners.value) banner.status = statusByTime(banner.startAt, banner.endAt, now.value)
  })

  return { loaded, banners, apply, claim }
}

async function loadBanners(): Promise<BannerItem[] | null> {
  const banners = await fetchBanners(10)
  if (!banners) return null
  const hasActivities = getToken() !== '' && banners.some((banner) => banner.activityId)
  const ongoing = hasActivities
    ? await fetchActivities({ page: 1, size: 99, status: 'ongoing' }).catch(() => [])
    : []
  const activities = new Map(ongoing.map((activity) => [activity.id, activity]))
  return reactive(
    banners.map((banner) => ({ ...banner, ...newerApplication(banner, activities.get(banner.activityId)) })),
  )
}

/** If the activity says anything about the user, it knows better than its banner. */
function newerApplication(banner: BannerItem, activity?: ActivityItem): Partial<Application> {
  if (!activity || !(activity.isApplied || activity.applyStatus || activity.applyRejectReason)) return {}
  const applyStatus = activity.applyStatus || banner.applyStatus
  const isApplied = activity.isApplied || applyStatus === 'applied'
  return {
    applyStatus,
    isApplied,
    applyRejectReason:
      applyStatus === 'applied' ? '' : activity.applyRejectReason || banner.applyRejectReason,
  }
}

/** In the order of the list. If several banners stand for one activity, the first one describes it. */
function recordsOf(banners: readonly BannerItem[]): ActivityRecords {
  const records = new Map<string, BannerItem>()
  for (const banner of banners) {
    if (banner.activityId && !records.has(banner.activityId)) records.set(banner.activityId, banner)
  }
  return records
}
