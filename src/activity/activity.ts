/*
 * Turns the service's activity records, whose field names vary, into one shape for the screens.
 * Detail and list replies both end in normalizeActivity, which reads a row through its alternative
 * names and fills gaps from other fields. Button and status texts are translated while reading, so
 * an item holds finished strings and needs reading again after a change of language.
 */
import { activityApi } from '@/api/activity'
import { pickImageUrl } from '@/api/assets'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData, unwrapList } from '@/api/reply'
import { splitTags, textLines } from '@/api/texts'
import { $tr } from '@/locale'
import { formatCardDateTime, parseTimestamp } from '@/platform/time'
import {
  activityStatusOf,
  activityStatusText,
  readApplication,
  type ActivityStatus,
  type Application,
} from './status'

export interface ActivityItem extends Application {
  id: string
  title: string
  desc: string
  content: string[]
  image: string
  sourceUrl: string
  linkUrl: string
  ctaText: string
  country: string
  city: string
  address: string
  /** Country, city and address in one line. */
  location: string
  /**
   * Read as UTC. If this is 0, startDateText is formatted from the service's own value instead;
   * the end works the same way.
   */
  startAt: number
  endAt: number
  startDateText: string
  endDateText: string
  /** From the service, not from the clock. */
  status: ActivityStatus
  statusText: string
  keywords: string[]
}

export function normalizeActivity(reply: unknown): ActivityItem {
  const row = unwrapData(reply)
  const field = fieldsOf(row)
  // Without a summary or description, the first of these lines also serves as desc.
  const content = textLines(field.value('body', 'content', 'detail', 'description'))
  // The order of the keys is the order in location, and empty parts drop out: "Japan", "" and
  // "Hall 2" give "Japan · Hall 2".
  const place = { country: field.line('country'), city: field.line('city'), address: field.line('address') }
  const start = field.value('start_date', 'starts_at', 'start_time')
  const end = field.value('end_date', 'ends_at', 'end_time')
  const startAt = parseTimestamp(start, 'utc')
  const endAt = parseTimestamp(end, 'utc')
  const status = activityStatusOf(field.value('status', 'activity_status'))
  return {
    id: field.id('id', 'activity_id'),
    title: field.text('title', 'name'),
    desc: field.text('summary', 'description') || (content[0] ?? ''),
    content,
    image: pickImageUrl(row),
    sourceUrl: field.line('source_url'),
    linkUrl: field.line('link', 'url', 'link_url'),
    ctaText: $tr(field.text('cta') || 'api_adapters_api_text31'),
    ...place,
    location: Object.values(place).filter(Boolean).join(' · '),
    startAt,
    endAt,
    startDateText: formatCardDateTime(startAt || start),
    endDateText: formatCardDateTime(endAt || end),
    status,
    statusText: activityStatusText(status),
    keywords: splitTags(field.value('keywords', 'tags')),
    ...readApplication(field),
  }
}

/** Null when the reply names no activity. */
export async function fetchActivity(id: string): Promise<ActivityItem | null> {
  const activity = normalizeActivity(await activityApi.getDetail(id))
  // Normalizing gives an item even for an empty reply, so a missing title is what marks it as not
  // found. A failed request rejects instead.
  return activity.title ? activity : null
}

/**
 * Unlike fetchActivity, this keeps rows without a title.
 */
export const normalizeActivityList = (reply: unknown) =>
  unwrapList(reply).filter(isPlainObject).map(normalizeActivity)

export const fetchActivities = async (
  query: Parameters<typeof activityApi.getList>[0],
): Promise<ActivityItem[]> => normalizeActivityList(await activityApi.getList(query))
