import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { messageApi } from '@/api/message'
import { clearTokens, storeTokens } from '@/api/session'
import { markAllMessagesRead, markMessageRead, useUnreadCount } from './unreadCount'
import { emptyUserState } from '@/session/userState'

vi.mock('@/api/message')
const getUnreadCount = vi.mocked(messageApi.getUnreadCount)
const { unread, unreadCount, hasUnread, fetchUnreadCount } = useUnreadCount()

beforeEach(() => {
  storeTokens('token', '')
  getUnreadCount.mockReset()
})
afterEach(() => {
  clearTokens()
  emptyUserState()
})

test('the service is asked once in ten seconds, at once after a message was read, and never for a visitor', async () => {
  getUnreadCount.mockResolvedValue({ data: { unread_count: 3, by_category: { trade: '2' } } })
  await fetchUnreadCount()
  await fetchUnreadCount()
  expect(getUnreadCount).toHaveBeenCalledTimes(1)
  expect(unread.value).toEqual({ total: 3, byCategory: { trade: 2 } })

  getUnreadCount.mockResolvedValue({ data: 2 })
  await markMessageRead('7')
  await vi.waitFor(() => expect(unreadCount.value).toBe(2))

  clearTokens()
  emptyUserState()
  await fetchUnreadCount()
  expect(getUnreadCount).toHaveBeenCalledTimes(2)
  expect(hasUnread.value).toBe(false)
})

test('a failed count keeps the last one, and one from before "all read" changes nothing', async () => {
  getUnreadCount.mockResolvedValueOnce({ data: { count: 3 } })
  await fetchUnreadCount()
  getUnreadCount.mockRejectedValueOnce(new Error('down'))
  await fetchUnreadCount({ force: true })
  expect(unreadCount.value).toBe(3)

  getUnreadCount.mockResolvedValueOnce({ data: { count: 3 } })
  const late = fetchUnreadCount({ force: true })
  await markAllMessagesRead()
  await late
  expect(unreadCount.value).toBe(0)
})
