import { ref, shallowReactive } from 'vue'
import { buildApplyResultRows } from '@/activity/applyResult'
import { statusNow, type Application } from '@/activity/status'
import { useActivityApply } from '@/activity/useActivityApply'
import { useRewardClaim } from '@/activity/useRewardClaim'
import { serviceNow } from '@/platform/serviceTime'
import type { Entry } from './entries'

/** What the tabs share: the user's part in each activity, joining and claiming. */
export function useActivityCenter() {
  /** Everything that the tabs have shown, by activity. */
  const seen = shallowReactive(new Map<string, Entry>())
  /** The latest news about the user's applications, and when it came. */
  const known = shallowReactive(new Map<string, Application & { at: number }>())
  /** Goes up with each claim that the service has answered. */
  const claims = ref(0)

  function noteBanners(banners: readonly Entry[]) {
    for (const banner of banners)
      if (banner.activityId && !seen.has(banner.activityId)) seen.set(banner.activityId, banner)
  }

  /** What an activity says about the user applies to its banners too, which may not know it. */
  function noteActivities(activities: readonly Entry[]) {
    for (const activity of activities) {
      const { activityId, isApplied, applyStatus, askedAt } = activity
      if (!activityId) continue
      seen.set(activityId, activity)
      const isNews = (isApplied || applyStatus) && applicationOf(activity) === activity
      if (isNews) setApplication(activityId, activity, askedAt)
    }
  }

  function setApplication(
    activityId: string,
    { isApplied, applyStatus, applyRejectReason }: Application,
    at = performance.now(),
  ) {
    known.set(activityId, { isApplied, applyStatus, applyRejectReason, at })
  }

  /** A user who has joined stays joined. A refusal only counts until the service has been asked again. */
  function applicationOf(entry: Entry): Application {
    const own = known.get(entry.activityId)
    return own && (own.isApplied || own.at >= entry.askedAt) ? own : entry
  }

  const running = () => [...seen.values()].filter((entry) => statusNow(entry, serviceNow()) === 'ongoing')
  const isJoined = (entry: Entry) => applicationOf(entry).isApplied

  const apply = useActivityApply({
    hasOpenActivity: () => !running().every(isJoined),
    hasJoinedAll: () => running().length > 0 && running().every(isJoined),
    setApplication,
    resultRows: (items) => buildApplyResultRows(items, { records: seen, newOnly: true }),
    errorIsRefusal: true,
  })
  const claim = useRewardClaim({
    countNames: ['pending_count', 'claimable_count', 'reward_count', 'total', 'total_count'],
    blockedByReason: true,
    nothingText: 'activity_reward_pages_text3',
    failureText: 'activity_reward_pages_text5',
    onAnswered: () => claims.value++,
  })

  return { noteBanners, noteActivities, applicationOf, claims, apply, claim }
}

export type ActivityCenter = ReturnType<typeof useActivityCenter>
