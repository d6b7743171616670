/*
 * Turns the rows of the message service into what the inbox shows, and counts messages.
 * fetchMessages asks for one page and passes each row through readMessage, which tolerates several
 * field names and fills gaps with defaults. If the reply holds no list, rows is undefined rather
 * than empty, so callers can tell a bad reply from an empty inbox.
 */
import { fieldsOf } from '@/api/fields'
import { messageApi } from '@/api/message'
import { findList, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import type { IconName } from '@/ui/icons'
import { lineOf } from '@/ui/plainText'

export interface InboxMessage {
  id: string
  title: string
  /** On one line, without markup. */
  content: string
  /** The day on which it arrived. */
  time: string
  isRead: boolean
  icon: IconName
  category: string
}

/** The categories to filter by. */
export const CATEGORIES: { value: string; label: string; icon: IconName }[] = [
  { value: 'trade', label: 'mine_message_center_category_trade', icon: 'bell' },
  { value: 'asset', label: 'mine_message_center_category_asset', icon: 'gift' },
  { value: 'system', label: 'mine_message_center_category_system', icon: 'broadcast' },
  { value: 'activity', label: 'mine_message_center_category_activity', icon: 'gift' },
]

export function readMessage(row: unknown): InboxMessage {
  const field = fieldsOf(row)
  const code = field.line('category').toLowerCase()
  // An unknown or missing category still gives a message: it gets the bell and the label of
  // "system".
  const category = CATEGORIES.find(({ value }) => value === code)
  return {
    id: field.id('id', 'message_id'),
    title: field.line('title', 'subject', 'name') || $tr('mine_message_center_pages_text12'),
    content: lineOf(field.text('summary', 'content', 'body', 'description')),
    time: dayOf(row),
    isRead: field.flag('is_read'),
    icon: category?.icon ?? 'bell',
    category: $tr(category?.label ?? 'mine_message_center_category_system'),
  }
}

function dayOf(row: unknown): string {
  const field = fieldsOf(row)
  const names = ['created_at', 'updated_at', 'time']
  const time = field.time(...names)
  // A time that can't be read as one is shown as the service wrote it.
  if (time === null) return field.line(...names)
  const date = new Date(time)
  // getMonth() counts from 0, so March is 2 and needs the 1 added. Month and day follow the
  // device's time zone.
  return $tr('mine_message_center_pages_text11', { month: date.getMonth() + 1, day: date.getDate() })
}

interface Question {
  page: number
  size: number
  read: boolean
  category: string
}

export async function fetchMessages({ page, size, read, category }: Question) {
  const reply = await messageApi.getList({ page, size, is_read: read, category })
  const rows = findList(reply)
  return {
    rows: rows?.map(readMessage),
    total: fieldsOf(unwrapData(reply)).number('total'),
  }
}

/**
 * Asks for a single row because the total is what matters. Without a total, the number of rows
 * received stands in; null means that neither is known.
 */
export async function fetchReadCount(): Promise<number | null> {
  const { total, rows } = await fetchMessages({ page: 1, size: 1, read: true, category: '' })
  return total ?? rows?.length ?? null
}
