import { reactive, ref } from 'vue'
import { requireLogin } from '@/account/gates'
import { storeForUser } from '@/account/userState'
import { aiApi } from '@/api/ai'
import type { Id } from '@/api/client'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { findList, unwrapData } from '@/api/reply'
import { forgetLaunchPrompt } from '@/assistant/launchPrompt'
import { toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { formatDate } from '@/platform/time'
import { forgetAiRecommendations } from '@/strategy/ai/aiCache'
import { useLatest } from '@/ui/useLatest'
import { forgetAllOffers, withOffers } from './messageMemory'
import { readConversation, type AssistantMessage, type Conversation } from './messages'

/** What is on screen. */
export interface Chat {
  /** None until the service has named the conversation. */
  id: Id | null
  messages: AssistantMessage[]
  view: 'loading' | 'failed' | 'ready'
  /** A question is on its way: another conversation has to wait. */
  isAnswering: boolean
}

const SCENE = { scene: 'chat' }
const SETTLED_DAY = 'ai_assistant_daily_auto_conversation_date'

const today = () => formatDate(Date.now())
/** Whether the user has had no new conversation today. */
export const isNewDay = () => storage.get(SETTLED_DAY) !== today()

/** Which conversation the assistant shows. One that comes late never takes the place of a newer one, or of an answer. */
export function useConversation() {
  const latest = useLatest()
  const chat: Chat = reactive({ id: null, messages: [], view: 'loading', isAnswering: false })
  const creating = ref(false)

  function show(conversation: Conversation | null): void {
    chat.id = conversation?.id ?? null
    chat.messages = conversation ? withOffers(conversation.id, conversation.messages) : []
    chat.view = 'ready'
  }

  function claimScreen() {
    const wanted = latest()
    return () => wanted() && !chat.isAnswering
  }

  /** The first visit of a day begins with an empty conversation, a later one where the user has stopped. */
  async function begin(how: 'new day' | 'go on'): Promise<void> {
    const mayShow = claimScreen()
    const isNew = how === 'new day'
    // Nobody has to wait for an empty conversation.
    if (isNew) show(null)
    else chat.view = 'loading'
    try {
      const last = await fetchLatest()
      let next = await findEmpty(last)
      if (!next && isNew && mayShow()) next = await create()
      if (!mayShow()) return
      show(next ?? last)
      storeForUser(SETTLED_DAY, today())
    } catch {
      // The first question begins a conversation too.
      if (mayShow() && !isNew) chat.view = 'failed'
    }
  }

  async function startNew(): Promise<void> {
    const isEmpty = chat.view === 'ready' && !chat.messages.length
    if (chat.isAnswering || creating.value || !requireLogin() || isEmpty) return
    const mayShow = claimScreen()
    creating.value = true
    try {
      const empty = await findEmpty(await fetchLatest())
      const next = empty ?? (await create())
      storeForUser(SETTLED_DAY, today())
      if (!mayShow()) return
      forgetLaunchPrompt()
      show(next)
      if (!empty) toast('index_assistant_pages_text77')
    } catch (error) {
      showFailure(error, 'index_assistant_pages_text63')
    } finally {
      creating.value = false
    }
  }

  /** Resolves with whether the conversation is on screen. */
  async function open(id: Id): Promise<boolean> {
    const mayShow = claimScreen()
    try {
      const found = readConversation(unwrapData(await aiApi.getConversationDetail(id)))
      if (!found) throw new Error('no conversation')
      if (!mayShow()) return false
      forgetAiRecommendations()
      show(found)
      return true
    } catch (error) {
      if (mayShow()) showFailure(error, '加载失败')
      return false
    }
  }

  /** An empty screen, such as for a visitor. */
  function reset(): void {
    leave()
    forgetAllOffers()
  }

  /** The conversation on screen has been deleted. */
  function leave(): void {
    latest()
    show(null)
    forgetAiRecommendations()
  }

  return { chat, creating, show, begin, startNew, open, leave, reset }
}

const fetchLatest = async () => readConversation(unwrapData(await aiApi.getLatestConversation(SCENE)))

const create = async () => readConversation(unwrapData(await aiApi.createConversation(SCENE)))

/** A conversation without a message, which can be used in place of a new one. */
async function findEmpty(last: Conversation | null): Promise<Conversation | null> {
  if (!last || !last.messages.length) return last
  const [newest] = findList(await aiApi.getConversationList({ ...SCENE, page: 1, size: 1 })) ?? []
  const field = fieldsOf(newest)
  if (!field.id('id') || field.number('message_count') !== 0) return null
  const found = readConversation(unwrapData(await aiApi.getConversationDetail(field.id('id'))))
  return found?.messages.length ? null : found
}
