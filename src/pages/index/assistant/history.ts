/*
 * Fetches one page of the chat conversations and reduces each row to its id and title.
 */
import { aiApi } from '@/api/ai'
import { fieldsOf } from '@/api/fields'
import { findList } from '@/api/reply'

export interface ConversationHistoryEntry {
  id: string
  /** Empty until somebody has written something. */
  title: string
}

export async function fetchHistory(page: number, size: number) {
  const rows = findList(await aiApi.getConversationList({ scene: 'chat', page, size }))
  const entries = rows?.map((row): ConversationHistoryEntry => {
    const field = fieldsOf(row)
    return { id: field.id('id'), title: field.line('title') }
  })
  // Rows without an id are dropped, but received still counts them, so it can differ from
  // rows.length. Both are undefined if the reply has no list.
  return { rows: entries?.filter(({ id }) => id), received: rows?.length }
}
