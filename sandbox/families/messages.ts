/*
 * Serves a user's inbox: a filtered list, unread counts, single messages and marking as read. Each
 * handler gets its messages through mine, which limits it to the calling user. Reading and marking
 * share row for the reply shape, and marking everything answers with the same counts as the unread
 * request.
 */
import { notFound, type Call } from '../call.ts'
import { messagesOf, type Message } from '../messages.ts'
import { pageOf } from '../paging.ts'
import { get, put } from '../router.ts'

const CATEGORIES = ['trade', 'asset', 'system', 'activity'] as const

const row = (call: Call, message: Message) => ({
  id: message.id,
  title: call.say(message.title),
  summary: call.say(message.summary),
  category: message.category,
  type: message.category,
  is_read: message.read,
  created_at: new Date(message.createdAt).toISOString(),
})

const mine = (call: Call) => messagesOf(call.world, call.user.id)

function list(call: Call) {
  const read = call.query.get('is_read')
  const category = call.query.get('category')
  // The flag is compared as text, so is_read takes exactly "true" or "false", and other text
  // matches nothing. An empty category, in contrast, means no filter.
  const found = mine(call).filter(
    (message) =>
      (read === null || String(message.read) === read) && (!category || message.category === category),
  )
  const page = pageOf(call, found)
  return { ...page, items: page.items.map((message) => row(call, message)) }
}

function unread(call: Call) {
  const waiting = mine(call).filter((message) => !message.read)
  const count = (category: string) => waiting.filter((message) => message.category === category).length
  // Categories without unread messages still appear, with 0.
  return {
    unread_count: waiting.length,
    by_category: Object.fromEntries(CATEGORIES.map((category) => [category, count(category)])),
  }
}

function one(call: Call): Message {
  // The search covers the caller's own messages, so another user's id ends in the same not-found
  // reply as an unknown one.
  const message = mine(call).find((it) => String(it.id) === call.params.id)
  if (!message) throw notFound(['消息不存在', 'There is no such message'])
  return message
}

const V = '/api/v1/messages'

export const messageCalls = [
  get(`${V}/`, 'required', list),
  get(`${V}/categories`, 'required', () => CATEGORIES.map((code) => ({ code }))),
  get(`${V}/unread-count`, 'required', unread),
  get(`${V}/{id}`, 'required', (call) => {
    const message = one(call)
    return {
      ...row(call, message),
      content: call.say(message.body ?? message.summary),
      thumbnail: message.picture ?? null,
      link_url: message.link ?? null,
    }
  }),
  put(`${V}/{id}/read`, 'required', (call) => {
    const message = one(call)
    message.read = true
    return row(call, message)
  }),
  put(`${V}/read-all`, 'required', (call) => {
    // The loop has to finish before unread runs, since the reply counts what is still unread.
    for (const message of mine(call)) message.read = true
    return unread(call)
  }),
]
