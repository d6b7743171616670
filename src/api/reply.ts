type PlainObject = Record<string, unknown>

/** True unless the value is null, missing or "". Zero and false are values. */
export const hasValue = (value: unknown) => value !== null && value !== undefined && value !== ''

export const firstDefined = (...values: unknown[]): unknown => values.find(hasValue)

/** A record with named members, not a list or a date. */
export const isPlainObject = (value: unknown): value is PlainObject =>
  Object.prototype.toString.call(value) === '[object Object]'

/** A copy without the members that have no value; anything but a plain object comes back as it is. */
export function compactBody<T>(
  value: T,
  { preserveNullKeys = [] }: { preserveNullKeys?: readonly string[] } = {},
): Partial<T> {
  if (!isPlainObject(value)) return value
  const kept = Object.entries(value).filter(
    ([key, member]) => hasValue(member) || (member === null && preserveNullKeys.includes(key)),
  )
  return Object.fromEntries(kept) as Partial<T>
}

/** What a reply is about: its `data`, or else its `result`, or else the reply itself. */
export function unwrapData(reply: unknown): unknown {
  if (!isPlainObject(reply)) return reply
  if (Object.hasOwn(reply, 'data')) return reply.data
  return Object.hasOwn(reply, 'result') ? reply.result : reply
}

/** Where the service may put its lists, the most likely places first. */
const LIST_KEYS = [
  'items',
  'records',
  'list',
  'rows',
  'questions',
  'banners',
  'news',
  'activities',
  'strategies',
  'messages',
  'articles',
  'feedbacks',
  'data',
]

/**
 * The rows of a reply, or null if it doesn't say whether there are any. Only an empty list allows the app to say
 * "nothing found" or "no account".
 */
export function findList(reply: unknown): unknown[] | null {
  const data = unwrapData(reply)
  if (Array.isArray(data)) return data
  if (!isPlainObject(data)) return null
  const key = LIST_KEYS.find((name) => Array.isArray(data[name]))
  if (key) return data[key] as unknown[]
  return [data.total, data.count].includes(0) ? [] : null
}

/** For rows that are needed: rejects a reply without a list. */
export function readList(reply: unknown): unknown[] {
  const rows = findList(reply)
  if (!rows) throw new Error('the reply has no list')
  return rows
}

/** For rows that are nice to have: a reply without a list counts as empty. */
export const unwrapList = (reply: unknown): unknown[] => findList(reply) ?? []
