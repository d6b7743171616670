import { ref, shallowRef, watch } from 'vue'
import { isAnnounced } from '@/account/notificationSettings'
import { useUnreadCount } from '@/account/unreadCount'
import { belongsToUser } from '@/session/userState'
import { fieldsOf } from '@/api/fields'
import { messageApi } from '@/api/message'
import { unwrapList } from '@/api/reply'
import { currentSession, currentToken } from '@/api/session'
import { getAppSocket } from '@/api/socket'
import { inOwnLanguage } from '@/api/texts'
import { usePage } from '@/platform/pages'
import { useUncovered } from '@/ui/useUncovered'

interface InAppMessage {
  id: number
  category: string
  title: string
  summary: string
}

const POLL_EVERY = 15_000
/** More messages than arrive between two calls. */
const POLL_SIZE = 10
/** Before the first answer. Older messages aren't announced. */
const NONE = -1

const currentToast = shallowRef<InAppMessage | null>(null)
const toastVisible = ref(false)
/** Shows as soon as nothing covers the page. Only the newest message waits here; the others are in the inbox. */
const waiting = shallowRef<InAppMessage | null>(null)
const { fetchUnreadCount } = useUnreadCount()
/** The highest id so far. Newer messages have higher ids. */
let lastSeen = NONE

belongsToUser(() => {
  lastSeen = NONE
  waiting.value = null
  toastVisible.value = false
})

/** Shows the first message whose kind the user hasn't switched off. The unread count includes them all. */
function announce(...messages: InAppMessage[]): void {
  waiting.value = messages.find(({ category }) => isAnnounced(category)) ?? waiting.value
  void fetchUnreadCount({ force: true })
}

async function pollUnreadMessages(): Promise<void> {
  const session = currentSession()
  const query = { page: 1, size: POLL_SIZE, is_read: false }
  const reply = await messageApi.getList(query).catch(() => null)
  const messages = unwrapList(reply).flatMap((row) => readMessage(row) ?? [])
  if (messages.length === 0 || session !== currentSession()) return
  const fresh = lastSeen === NONE ? [] : messages.filter(({ id }) => id > lastSeen)
  lastSeen = Math.max(lastSeen, ...messages.map(({ id }) => id))
  if (fresh.length > 0) announce(...fresh)
}

/** Null for an event of the customer service, which has no id. */
function readMessage(row: unknown): InAppMessage | null {
  const field = fieldsOf(row)
  const id = field.number('id')
  return id === null
    ? null
    : {
        id,
        category: field.line('category', 'type'),
        title: field.text(...inOwnLanguage('title')),
        summary: field.text(...inOwnLanguage('summary')),
      }
}

function handleNotifyPush({ data }: { data: unknown }): void {
  const message = readMessage(data)
  if (!message) return
  lastSeen = Math.max(lastSeen, message.id)
  announce(message)
}

/** Announces new messages while this page shows to a signed-in user. */
export function useMessagePopup() {
  const page = usePage()
  watch(
    () => page.visible.value && currentToken.value !== '',
    (watching, _before, onCleanup) => {
      if (!watching) return
      const release = getAppSocket().subscribeChannel('notify', handleNotifyPush)
      const timer = setInterval(() => void pollUnreadMessages(), POLL_EVERY)
      void pollUnreadMessages()
      onCleanup(() => {
        release()
        clearInterval(timer)
      })
    },
    { immediate: true },
  )

  const uncovered = useUncovered()
  watch(
    () => uncovered.value && waiting.value,
    (next) => {
      if (!next) return
      waiting.value = null
      currentToast.value = next
      toastVisible.value = true
    },
    // Another popup may open as soon as one closes.
    { flush: 'post' },
  )
  return { currentToast, toastVisible }
}
