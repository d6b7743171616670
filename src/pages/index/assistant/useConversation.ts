import { reactive, ref, watch } from 'vue'
import { requireLogin } from '@/account/gates'
import { storeForUser } from '@/session/userState'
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
import { useIsLeft, useLatest } from '@/ui/useLatest'
import { forgetAllOffers, withOffers } from './messageMemory'
import { readConversation, withLostAnswer, type AssistantMessage, type Conversation } from './messages'

/** What is on screen. */
export interface Chat {
  /** Null until the service has given the conversation an id. */
  id: Id | null
  messages: AssistantMessage[]
  view: 'loading' | 'failed' | 'ready'
  /** An answer is on its way, so another conversation has to wait. */
  isAnswering: boolean
}

const SCENE = { scene: 'chat' }
const SETTLED_DAY = 'ai_assistant_daily_auto_conversation_date'

const today = () => formatDate(Date.now())
/** From now on, the user finds what is on screen again, until tomorrow. */
export const settleDay = () => storeForUser(SETTLED_DAY, today())
/** Whether the user has not started a conversation today. */
export const isNewDay = () => storage.get(SETTLED_DAY) !== today()

/** Which conversation the assistant shows. One that arrives late never replaces a newer one, or an answer. */
export function useConversation() {
  const latest = useLatest()
  const isLeft = useIsLeft()
  const chat: Chat = reactive({ id: null, messages: [], view: 'loading', isAnswering: false })
  const creating = ref(false)

  /** A question decides which conversation it is: anything that was loading before that comes too late. */
  let questions = 0
  watch(
    () => chat.isAnswering,
    (isAnswering) => {
      if (!isAnswering) return
      questions += 1
      settleDay()
    },
    { flush: 'sync' },
  )

  function show(conversation: Conversation | null): void {
    chat.id = conversation?.id ?? null
    chat.messages = conversation ? withLostAnswer(withOffers(conversation.id, conversation.messages)) : []
    chat.view = 'ready'
  }

  function claimScreen() {
    const wanted = latest()
    const asked = questions
    return () => wanted() && asked === questions
  }

  /** Continues where the user stopped. */
  async function goOn(): Promise<void> {
    const mayShow = claimScreen()
    chat.view = 'loading'
    try {
      const { empty, last } = await findConversations()
      if (!mayShow()) return
      show(empty ?? last)
      settleDay()
    } catch {
      if (mayShow()) chat.view = 'failed'
    }
  }

  /** Shows an empty conversation at once. Resolves with whether the service had to create one. */
  async function beginAnew(): Promise<boolean> {
    const before = { id: chat.id, messages: chat.messages }
    const mayShow = claimScreen()
    show(null)
    try {
      const { conversation, isMade } = await findOrMakeEmpty()
      if (!mayShow()) return false
      show(conversation)
      settleDay()
      return isMade
    } catch (error) {
      // If the screen was empty before, the first question starts a conversation anyway.
      if (mayShow() && before.messages.length) Object.assign(chat, before)
      throw error
    }
  }

  let search: ReturnType<typeof findOrMake> | undefined
  let creation: Promise<Conversation | null> | undefined
  /** Runs only once, however many ask for it. */
  const findOrMakeEmpty = () => (search ??= findOrMake().finally(() => (search = undefined)))

  async function findOrMake() {
    const asked = questions
    const { empty } = await findConversations()
    if (empty || asked !== questions || isLeft()) return { conversation: empty, isMade: false }
    creation = create().finally(() => (creation = undefined))
    return { conversation: await creation, isMade: true }
  }

  /**
   * Decides where a question without a conversation goes: into the one being created, or else the service starts one.
   */
  async function takeCreated(): Promise<void> {
    const made = await creation?.catch(() => null)
    if (made) chat.id = made.id
  }

  async function startNew(): Promise<void> {
    const isEmpty = chat.view === 'ready' && !chat.messages.length
    if (chat.isAnswering || creating.value || !requireLogin() || isEmpty) return
    forgetLaunchPrompt()
    creating.value = true
    try {
      if (await beginAnew()) toast('index_assistant_pages_text77')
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
      if (!mayShow()) return false
      showFailure(error, '加载失败')
      // It has replaced what was being loaded.
      if (chat.view === 'loading') chat.view = 'failed'
      return false
    }
  }

  /** Shows an empty screen, for example for a visitor. */
  function reset(): void {
    leave()
    forgetAllOffers()
  }

  /** Call it when the conversation on screen has been deleted. */
  function leave(): void {
    latest()
    show(null)
    forgetAiRecommendations()
  }

  return { chat, creating, show, goOn, beginAnew, takeCreated, startNew, open, leave, reset }
}

export const fetchLatest = async () => readConversation(unwrapData(await aiApi.getLatestConversation(SCENE)))

const create = async () => readConversation(unwrapData(await aiApi.createConversation(SCENE)))

/** The latest conversation, and an empty one that can be used instead of creating another. */
async function findConversations() {
  const [last, newest] = await Promise.all([fetchLatest(), fetchNewest().catch(() => null)])
  return { last, empty: last && !last.messages.length ? last : newest }
}

async function fetchNewest(): Promise<Conversation | null> {
  const [newest] = findList(await aiApi.getConversationList({ ...SCENE, page: 1, size: 1 })) ?? []
  const field = fieldsOf(newest)
  if (!field.id('id') || field.number('message_count') !== 0) return null
  const found = readConversation(unwrapData(await aiApi.getConversationDetail(field.id('id'))))
  return found?.messages.length ? null : found
}
