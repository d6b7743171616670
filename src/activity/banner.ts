import { pickImageUrl } from '@/api/assets'
import { bannerApi } from '@/api/banner'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData, unwrapList } from '@/api/reply'
import { textLines } from '@/api/texts'
import { formatDate, parseTimestamp, readTime } from '@/platform/time'
import {
  activityStatusText,
  cleanIdText,
  readApplication,
  statusByTime,
  type ActivityStatus,
  type Application,
} from './status'

export interface BannerItem extends Application {
  id: string
  activityId: string
  image: string
  title: string
  desc: string
  date: string
  content: string[]
  linkUrl: string
  startAt: number
  endAt: number
  /** When it was read; pages compute it again from `startAt` and `endAt`. */
  status: ActivityStatus
  statusText: string
}

export function normalizeBanner(reply: unknown): BannerItem {
  const row = unwrapData(reply)
  const field = fieldsOf(row)
  // In UTC, like the times of the activity that it stands for.
  const startAt = parseTimestamp(field.value('start_time', 'start_date'), 'utc')
  const endAt = parseTimestamp(field.value('end_time', 'end_date'), 'utc')
  const status = statusByTime(startAt, endAt)
  return {
    id: cleanIdText(field.id('id', 'banner_id')),
    activityId: cleanIdText(field.id('activity_id')),
    image: pickImageUrl(row),
    title: field.text('title', 'name'),
    desc: field.text('desc', 'summary', 'description'),
    date: dayOf(field.value('date', 'published_at', 'created_at')),
    content: textLines(field.value('content', 'body', 'detail', 'description')),
    linkUrl: field.line('link_url', 'url', 'jump_url'),
    startAt,
    endAt,
    status,
    statusText: activityStatusText(status),
    ...readApplication(field),
  }
}

/** The local day of a moment in UTC; a day alone stays that day. */
const dayOf = (value: unknown) => formatDate((/:/.test(String(value)) && readTime(value, 'utc')) || value)

/** Null when the reply names no banner. */
export async function fetchBanner(id: string): Promise<BannerItem | null> {
  const banner = normalizeBanner(await bannerApi.getDetail(id))
  return banner.title ? banner : null
}

export const normalizeBannerList = (reply: unknown) =>
  unwrapList(reply).filter(isPlainObject).map(normalizeBanner)

/** The first banners, at most as many as asked for; null when the reply doesn't say whether there are any. */
export async function fetchBanners(size: number): Promise<BannerItem[] | null> {
  const rows = findList(await bannerApi.getList({ page: 1, size }))
  return rows && normalizeBannerList(rows).slice(0, size)
}
