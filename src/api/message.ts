/*
 * Lists, counts and opens the user's messages and marks them as read. Each call asks for `auth`,
 * and both PUTs share one set of options.
 */
import { client, path, type CallOptions, type Id, type Paging } from './client'

interface MessagesQuery extends Paging {
  is_read?: boolean
  category?: string
}

/**
 * Marking as read twice ends in the same state as once.
 */
const repeatable: CallOptions = { auth: true, repeatable: true }

export const messageApi = {
  getList: (query?: MessagesQuery) => client.get('/api/v1/messages/', { auth: true, query }),
  getCategories: () => client.get('/api/v1/messages/categories', { auth: true }),
  getUnreadCount: () => client.get('/api/v1/messages/unread-count', { auth: true }),
  getDetail: (id: Id) => client.get(path`/api/v1/messages/${id}`, { auth: true }),
  markRead: (id: Id) => client.put(path`/api/v1/messages/${id}/read`, {}, repeatable),
  markAllRead: () => client.put('/api/v1/messages/read-all', {}, repeatable),
}
