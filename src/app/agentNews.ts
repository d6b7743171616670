/*
 * Turns what an agent does in the user's support talk into a popup. Frames from the `notify`
 * channel bring status changes and messages, and a poll every 15 seconds catches a missed joining
 * while the talk still waits. Both put their news into `waiting`, which holds only the latest
 * item, and a second watcher moves it to `shown` once nothing covers the top page. Opening the
 * support page or signing out hides the popup.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { customerServiceApi } from '@/api/customerService'
import { fieldsOf, type Fields } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { currentToken } from '@/api/session'
import { getAppSocket } from '@/api/socket'
import { noteTalk, normalizeSupportStatus, personalTalk } from '@/assistant/supportTalk'
import { $tr } from '@/locale'
import { foreground } from '@/platform/foreground'
import { pages } from '@/platform/pages'
import { plainTextOf } from '@/ui/plainText'
import { isUncovered } from '@/ui/useUncovered'

export const SUPPORT = '/pages/mine/customer-service'
const POLL_EVERY = 15_000

interface News {
  title: string
  summary?: string
}

/** What a person of the support does or writes while the user is elsewhere in the app. */
export function useAgentNews() {
  const waiting = shallowRef<News | null>(null)
  const shown = shallowRef<News>({ title: '' })
  const isShown = ref(false)
  const top = computed(() => pages.value.at(-1))
  const isThere = computed(() => top.value?.path === SUPPORT)

  /** Also from the record of a conversation, for when the socket has missed something. */
  function followStatus(id: string, record: Fields) {
    const status = normalizeSupportStatus(record.value('status'))
    // This must be read before `noteTalk` stores the new status, because afterwards the talk no
    // longer waits and the joining would go unannounced. It also keeps a repeated status from
    // being announced twice.
    const hasJoined = status === 'agent_handling' && personalTalk()?.isWaiting
    noteTalk(id, status)
    const name = record.line('agent_name') || $tr('mine_customer_service_pages_text37')
    if (hasJoined)
      waiting.value = { title: $tr('support_joined_title', { name }), summary: $tr('support_joined_text') }
  }

  function follow(id: string, data: unknown) {
    const frame = fieldsOf(data)
    if (frame.id('conversation_id') !== id) return
    if (frame.line('type') === 'chat_status') followStatus(id, frame)
    const message = fieldsOf(frame.record('message'))
    // Frames without a message end here, as do messages from anyone but an agent.
    if (message.line('role') !== 'agent') return
    const title = message.line('sender_name') || $tr('mine_customer_service_pages_text37')
    waiting.value = { title, summary: plainTextOf(message.value('content')) }
  }

  async function poll(id: string) {
    // In the background the timer goes on, but its ticks ask nothing.
    if (!personalTalk()?.isWaiting || !foreground.value) return
    const reply = await customerServiceApi.getMessages(id, { limit: 1 }).catch(() => null)
    // The talk may have ended or changed during the call, and then the answer is ignored. After a
    // failed call the next tick tries again.
    if (reply && personalTalk()?.id === id) followStatus(id, fieldsOf(unwrapData(reply)))
  }

  // The empty string covers three cases: nobody is signed in, the support page is on top, or there
  // is no talk. Any change of the value first releases the old subscription and timer, so one
  // talk's frames never reach another's handler.
  watch(
    () => (currentToken.value && !isThere.value && personalTalk()?.id) || '',
    (id, _before, onCleanup) => {
      waiting.value = null
      if (!id) return
      const release = getAppSocket().subscribeChannel('notify', ({ data }) => follow(id, data))
      const timer = setInterval(() => void poll(id), POLL_EVERY)
      void poll(id)
      onCleanup(() => {
        release()
        clearInterval(timer)
      })
    },
    { immediate: true },
  )

  // Setting `waiting` to null triggers this watcher once more, and it then returns at once. News
  // that arrives under a popup stays in `waiting` until the page is uncovered.
  watch(
    () => top.value && isUncovered(top.value.id) && waiting.value,
    (news) => {
      if (!news) return
      waiting.value = null
      shown.value = news
      isShown.value = true
    },
    { flush: 'post' },
  )
  watch(
    () => isThere.value || currentToken.value === '',
    (isOver) => isOver && (isShown.value = false),
  )

  return { shown, isShown }
}
