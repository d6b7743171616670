import { pickImageUrl } from '@/api/assets'
import { fieldsOf } from '@/api/fields'
import { messageApi } from '@/api/message'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { formatCardDateTime } from '@/platform/time'
import { lineOf } from '@/ui/plainText'

export interface Message {
  title: string
  time: string
  /** On one line, without markup. */
  summary: string
  /** As it came, which may be HTML. */
  content: string
  picture: string
  /** Where the message leads, as the service wrote it. */
  link: string
  isRead: boolean
}

export async function fetchMessage(id: string): Promise<Message | null> {
  const row = unwrapData(await messageApi.getDetail(id))
  if (!isPlainObject(row)) return null
  const field = fieldsOf(row)
  const content = field.line('content', 'body', 'summary')
  const summary = lineOf(field.text('summary', 'description'))
  return {
    title: field.line('title', 'subject') || $tr('mine_message_center_pages_text12'),
    time: formatCardDateTime(field.value('created_at', 'updated_at')),
    // Many messages contain no more than their summary.
    summary: summary === lineOf(content) ? '' : summary,
    content,
    picture: pickImageUrl({ thumbnail: field.value('thumbnail', 'image', 'cover') }),
    link: field.line('link_url', 'url'),
    isRead: field.flag('is_read'),
  }
}
