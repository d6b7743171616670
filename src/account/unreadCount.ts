import { computed, readonly, ref } from 'vue'
import { fieldsOf, readNumber } from '@/api/fields'
import { messageApi } from '@/api/message'
import { unwrapData } from '@/api/reply'
import { getToken } from '@/api/session'
import { useLatest } from '@/ui/useLatest'
import { belongsToUser } from './userState'

const ASK_EVERY = 10_000

const unreadCount = ref(0)
const hasUnread = computed(() => unreadCount.value > 0)
const latest = useLatest()
let askedAt = -Infinity

/** Asks the service, unless it has just been asked. `force`: the count is known to have changed. */
async function fetchUnreadCount({ force = false } = {}): Promise<void> {
  if (!getToken() || (!force && performance.now() - askedAt < ASK_EVERY)) return
  askedAt = performance.now()
  const wanted = latest()
  try {
    const data = unwrapData(await messageApi.getUnreadCount())
    if (wanted()) setUnreadCount(readNumber(data) ?? fieldsOf(data).number('count', 'unread_count') ?? 0)
  } catch {
    // The count of before will do.
  }
}

/** For a screen that has learned the count in another way. */
function setUnreadCount(count: number): void {
  latest()
  unreadCount.value = Math.max(0, count)
}

const clearUnread = () => setUnreadCount(0)

belongsToUser(() => {
  askedAt = -Infinity
  clearUnread()
})

/** How many messages the user has not read: one count for the whole app. */
export const useUnreadCount = () => ({
  unreadCount: readonly(unreadCount),
  hasUnread,
  fetchUnreadCount,
  setUnreadCount,
  clearUnread,
})
