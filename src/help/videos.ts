/*
 * Turns the video service's loosely typed replies into typed categories, pages and single videos.
 * Lists and details pass through the same row reader, so a video has the same shape wherever it
 * comes from. Choosing the next video works on a list that the caller already has and makes no
 * request.
 */
import { sharedAnswer } from '@/session/sharedAnswer'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { videoApi } from '@/api/video'
import type { PagedReply } from '@/ui/usePagedList'

export interface TutorialVideo {
  id: string
  categoryId: string
  title: string
  summary: string
  url: string
  poster: string
  /** Such as "1:20". */
  duration: string
  /**
   * True just for the orientation "horizontal"; a different or absent value counts as not wide.
   */
  isWide: boolean
}

export interface VideoCategory {
  id: string
  name: string
}

export function readVideo(row: unknown): TutorialVideo {
  const field = fieldsOf(row)
  return {
    id: field.id('id'),
    categoryId: field.id('category_id'),
    title: field.line('title'),
    summary: field.line('summary'),
    url: field.line('video_url'),
    poster: field.line('poster_url'),
    duration: field.line('duration_text'),
    isWide: field.line('orientation') === 'horizontal',
  }
}

/** Only those that have videos. */
export const videoCategories = sharedAnswer(
  async (): Promise<VideoCategory[]> =>
    (findList(await videoApi.getCategories()) ?? [])
      .map((row) => fieldsOf(row))
      .filter((field) => (field.number('video_count') ?? 0) > 0)
      .map((field) => ({ id: field.id('id'), name: field.line('name') })),
  { fresh: 60_000 },
)

/**
 * Stands for no filter: fetchVideos replaces it with undefined before it calls the service.
 */
export const ALL_VIDEOS = 'all'

export async function fetchVideos(
  categoryId: string,
  { page = 1, size = 20 } = {},
): Promise<PagedReply<TutorialVideo>> {
  const category = categoryId === ALL_VIDEOS ? undefined : categoryId
  const reply = await videoApi.getVideos({ page, size, category_id: category })
  return {
    rows: findList(reply)?.map(readVideo),
    total: fieldsOf(unwrapData(reply)).number('total'),
  }
}

/** Null for a video that the service doesn't have. */
export async function fetchVideo(id: string): Promise<TutorialVideo | null> {
  // A reply without an object, or with one whose id reads as empty, gives null.
  const row = unwrapData(await videoApi.getVideoDetail(id))
  const video = isPlainObject(row) ? readVideo(row) : null
  return video?.id ? video : null
}

/** The next video of its category in the service's order. After the last one comes the first. */
export function nextVideo(videos: readonly TutorialVideo[], current: string): TutorialVideo | null {
  // With three videos, the last has index 2, and (2 + 1) % 3 leads back to 0. An unknown id gives
  // -1 and so the first video. An empty list gives NaN as index, hence null, as does a list with
  // nothing but the current video.
  const next = videos[(videos.findIndex(({ id }) => id === current) + 1) % videos.length]
  return next && next.id !== current ? next : null
}
