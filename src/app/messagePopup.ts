import { ref, shallowRef, watch } from 'vue'
import { isAnnounced } from '@/account/notificationSettings'
import { useUnreadCount } from '@/account/unreadCount'
import { belongsToUser } from '@/account/userState'
import { fieldsOf, type Fields } from '@/api/fields'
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
/** Before the first answer: older messages are not announced. */
const NONE = -1

const currentToast = shallowRef<InAppMessage | null>(null)
const toastVisible = ref(false)
/** Shown as soon as nothing covers the page. Only the newest waits; the others are in the inbox. */
const waiting = shallowRef<InAppMessage | null>(null)
const { fetchUnreadCount } = useUnreadCount()
/** The highest id so far; newer messages have higher ones. */
let lastSeen = NONE

belongsToUser(() => {
  lastSeen = NONE
  waiting.value = null
  toastVisible.value = false
})

/** One that the user has switched off is counted all the same. */
function announce(next: InAppMessage): void {
  if (isAnnounced(next.category)) waiting.value = next
  void fetchUnreadCount({ force: true })
}

const categoryOf = (field: Fields) => field.line('category', 'type')

async function pollNewestUnreadMessage(): Promise<void> {
  const session = currentSession()
  const query = { page: 1, size: 1, is_read: false }
  const reply = await messageApi.getList(query, { silent: true }).catch(() => null)
  const field = fieldsOf(unwrapList(reply)[0])
  const id = field.number('id')
  if (id === null || session !== currentSession()) return
  const isNew = lastSeen !== NONE && id > lastSeen
  lastSeen = Math.max(lastSeen, id)
  if (isNew)
    announce({ id, category: categoryOf(field), title: field.text('title'), summary: field.text('summary') })
}

/** The same channel brings events of the customer service, which have no id. */
function handleNotifyPush({ data }: { data: unknown }): void {
  const field = fieldsOf(data)
  const id = field.number('id')
  if (id === null) return
  lastSeen = Math.max(lastSeen, id)
  announce({
    id,
    category: categoryOf(field),
    title: field.text(...inOwnLanguage('title')),
    summary: field.text(...inOwnLanguage('summary')),
  })
}

/** Announces new messages while this page shows to a signed-in user. */
export function useMessagePopup() {
  const page = usePage()
  watch(
    () => page.visible.value && currentToken.value !== '',
    (watching, _before, onCleanup) => {
      if (!watching) return
      const release = getAppSocket().subscribeChannel('notify', handleNotifyPush)
      const timer = setInterval(() => void pollNewestUnreadMessage(), POLL_EVERY)
      void pollNewestUnreadMessage()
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
