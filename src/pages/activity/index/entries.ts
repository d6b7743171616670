import { normalizeActivityList, type ActivityItem } from '@/activity/activity'
import { fetchBanners, type BannerItem } from '@/activity/banner'
import type { ActivityStatus, Application } from '@/activity/status'
import { activityApi } from '@/api/activity'
import { fieldsOf } from '@/api/fields'
import { findList, unwrapData } from '@/api/reply'
import type { PageUrl } from '@/platform/pageTable'
import { pageUrl } from '@/platform/pages'

export const TABS = [
  { value: 'all', label: 'activity_index_pages_text9' },
  { value: 'ongoing', label: 'activity_index_pages_text10' },
  { value: 'upcoming', label: 'activity_index_pages_text11' },
  { value: 'mine', label: 'activity_index_pages_text20' },
] as const

export type Tab = (typeof TABS)[number]['value']

/** A card in the activity centre: an activity, or a banner that may stand for one. */
export interface Entry extends Application {
  key: string
  /** Empty when there is nothing to join. */
  activityId: string
  title: string
  desc: string
  image: string
  startAt: number
  endAt: number
  /** As the service gave it; see `statusNow`. */
  status: ActivityStatus
  link: string
  /** Where a tap leads if there is no link. */
  page: PageUrl | null
  /** When the service was asked, by the page's clock. */
  askedAt: number
}

const ofActivity = (activity: ActivityItem, askedAt: number): Entry => ({
  ...activity,
  key: `activity-${activity.id || activity.title}`,
  activityId: activity.id,
  link: activity.linkUrl,
  page: activity.id ? pageUrl('/pages/activity/detail', { id: activity.id }) : null,
  askedAt,
})

const ofBanner = (banner: BannerItem, askedAt: number): Entry => ({
  ...banner,
  key: `banner-${banner.id || banner.activityId || banner.title}`,
  link: banner.linkUrl,
  page: banner.id ? pageUrl('/pages/banner-article/index', { id: banner.id }) : null,
  askedAt,
})

const MOST_BANNERS = 99

/** The banners. They come first on every tab except the user's own. */
export async function fetchBannerEntries(askedAt: number): Promise<Entry[]> {
  const banners = await fetchBanners(MOST_BANNERS)
  if (!banners) throw new Error('the reply has no banners')
  return banners.map((banner) => ofBanner(banner, askedAt))
}

export async function fetchActivityEntries(
  tab: Tab,
  page: number,
  size: number,
  askedAt = performance.now(),
) {
  const reply = await (tab === 'mine'
    ? activityApi.getMine({ page, size })
    : activityApi.getList({ page, size, ...(tab !== 'all' && { status: tab }) }))
  const found = findList(reply)
  return {
    rows: found && normalizeActivityList(found).map((activity) => ofActivity(activity, askedAt)),
    received: found?.length,
    // If there are rows, a count of 0 must be wrong.
    total: fieldsOf(unwrapData(reply)).number('total', 'count') || null,
  }
}

/**
 * How many events only banners tell of. As long as pages are missing, a banner's activity is taken to be on one of them.
 */
export function countUnlisted(
  banners: readonly Entry[],
  { rows, ended }: { rows: readonly Entry[]; ended: boolean },
): number {
  const listed = new Set(rows.map((activity) => activity.activityId))
  const alone = banners.filter(({ activityId }) => !activityId || (ended && !listed.has(activityId)))
  return new Set(alone.map(({ key, activityId }) => activityId || key)).size
}
