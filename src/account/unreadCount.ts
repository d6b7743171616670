import { computed } from 'vue'
import { fieldsOf, readNumber } from '@/api/fields'
import { messageApi } from '@/api/message'
import { unwrapData } from '@/api/reply'
import { getToken } from '@/api/session'
import { sharedAnswer } from './sharedAnswer'

const count = sharedAnswer(requestCount, { fresh: 10_000 })
const unreadCount = computed(() => count.answer.value ?? 0)
const hasUnread = computed(() => unreadCount.value > 0)

async function requestCount(): Promise<number> {
  const data = unwrapData(await messageApi.getUnreadCount())
  return Math.max(0, readNumber(data) ?? fieldsOf(data).number('count', 'unread_count') ?? 0)
}

/** Asks the service, unless it has just been asked. `force`: the count is known to have changed. */
async function fetchUnreadCount({ force = false } = {}): Promise<void> {
  if (!getToken()) return
  if (force) count.expire()
  // After a failure the last count stays.
  await count.get().catch(() => {})
}

/** For a screen that has learned the count in another way. */
const setUnreadCount = (known: number) => count.keep(Math.max(0, known))

const clearUnread = () => setUnreadCount(0)

/** How many messages the user has not read: one count for the whole app. */
export const useUnreadCount = () => ({
  unreadCount,
  hasUnread,
  fetchUnreadCount,
  setUnreadCount,
  clearUnread,
})
