import { storeForUser } from '@/account/userState'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import type { SupportMessage } from './support'

const KEY = 'support-unsent'

/** What the user has written and the service has not got: it waits here, through a reload too. */
export function readUnsent(): SupportMessage[] {
  const kept = storage.get(KEY)
  return Array.isArray(kept) ? kept.filter((it) => isPlainObject(it) && typeof it.content === 'string') : []
}

export const keepUnsent = (messages: SupportMessage[]) =>
  storeForUser(
    KEY,
    messages.filter(({ isUnsent }) => isUnsent),
  )
