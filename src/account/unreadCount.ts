import { computed } from 'vue'
import { fieldsOf, readNumber } from '@/api/fields'
import { messageApi } from '@/api/message'
import { unwrapData } from '@/api/reply'
import { getToken } from '@/api/session'
import { sharedAnswer } from '@/session/sharedAnswer'
import { sharedChanges } from '@/session/sharedChanges'

interface Unread {
  total: number
  /** By the category's code. A category without unread messages may be missing. */
  byCategory: Record<string, number>
}

const count = sharedAnswer(requestCount, { fresh: 10_000 })
/** Null until the service has said it. */
const unread = computed(() => count.answer.value)
const unreadCount = computed(() => unread.value?.total ?? 0)
const hasUnread = computed(() => unreadCount.value > 0)

async function requestCount(): Promise<Unread> {
  const data = unwrapData(await messageApi.getUnreadCount())
  const field = fieldsOf(data)
  const total = readNumber(data) ?? field.number('count', 'unread_count') ?? 0
  const counts = Object.entries(field.record('by_category'))
  const byCategory = Object.fromEntries(counts.map(([code, value]) => [code, readNumber(value) ?? 0]))
  return { total: Math.max(0, total), byCategory }
}

/** Asks the service, unless it was asked a moment ago. `force`: the count is known to have changed. */
async function fetchUnreadCount({ force = false } = {}): Promise<void> {
  if (!getToken()) return
  if (force) count.expire()
  // After a failure the last count stays.
  await count.get().catch(() => {})
}

/** How many messages the user has not read: one count for the whole app. */
export const useUnreadCount = () => ({ unread, unreadCount, hasUnread, fetchUnreadCount })

const reading = sharedChanges()
/** Tells which message has been read; null means all of them. */
export const followReading = reading.follow

export async function markMessageRead(id: string): Promise<void> {
  await messageApi.markRead(id)
  reading.tell({ id })
  void fetchUnreadCount({ force: true })
}

export async function markAllMessagesRead(): Promise<void> {
  await messageApi.markAllRead()
  count.keep({ total: 0, byCategory: {} })
  reading.tell({ id: null })
}
