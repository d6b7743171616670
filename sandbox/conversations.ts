/*
 * Keeps the chat conversations of each world in memory, with two earlier ones for the demo user.
 * Handlers find or open a conversation here, then pass that same object to say or
 * removeConversation, which change it or the list in place.
 */
import { DEMO_ID } from './accounts.ts'
import { notFound, type Call } from './call.ts'
import { worldState } from './world.ts'

export interface Message {
  id: number
  role: 'user' | 'assistant' | 'agent' | 'system'
  content: string
  sender_name?: string
  created_at: string
}

export interface Conversation {
  id: number
  userId: string
  scene: string
  title: string
  status: string
  agentName: string
  messages: Message[]
}

/** The demo user's earlier conversations. */
const EARLIER = [
  ['止损设多少合适？', '先看策略的**历史最大回撤**，再留出一倍余量。\n\n> 以上内容由 AI 生成，仅供参考。'],
  ['What is a grid?', 'A grid buys a little at each step down, and sells at each step up.'],
]

const earlierConversations = (): Conversation[] =>
  EARLIER.map(([question, answer], i) => ({
    id: 290 - i,
    userId: DEMO_ID,
    scene: 'chat',
    title: question,
    status: 'ai_handling',
    agentName: '',
    messages: [
      { id: 3000 + 2 * i, role: 'user', content: question, created_at: '2026-01-05T02:00:00Z' },
      { id: 3001 + 2 * i, role: 'assistant', content: answer, created_at: '2026-01-05T02:00:05Z' },
    ],
  }))

/**
 * The counters start above the seeded ids, which are 290 and 289 for conversations and 3000 to
 * 3003 for messages. The first new ones are therefore 301 and 4001.
 */
const store = worldState(() => ({ conversations: earlierConversations(), lastId: 300, lastMessage: 4000 }))

export const conversationsOf = (call: Call, scene = 'chat') =>
  store(call.world).conversations.filter((it) => it.userId === call.user.id && it.scene === scene)

export function openConversation(call: Call, scene = 'chat'): Conversation {
  const state = store(call.world)
  state.lastId += 1
  const made: Conversation = {
    id: state.lastId,
    userId: call.user.id,
    scene,
    title: '',
    status: 'ai_handling',
    agentName: '',
    messages: [],
  }
  // New conversations go to the front, so the list stays newest first without sorting.
  state.conversations.unshift(made)
  return made
}

/** The caller's conversation with this id, from any scene. */
export function oneConversation(call: Call, id: unknown): Conversation {
  // Ids are compared as text, because one from a path is a string. Another user's conversation is
  // refused just like an absent one.
  const found = store(call.world).conversations.find(
    (it) => String(it.id) === String(id) && it.userId === call.user.id,
  )
  if (!found) throw notFound(['会话不存在', 'There is no such conversation'])
  return found
}

export function removeConversation(call: Call, conversation: Conversation) {
  const { conversations } = store(call.world)
  // indexOf compares by identity: pass the object that oneConversation returned, not a copy.
  conversations.splice(conversations.indexOf(conversation), 1)
}

export function say(
  call: Call,
  conversation: Conversation,
  message: Pick<Message, 'role' | 'content' | 'sender_name'>,
) {
  const made = { ...message, id: (store(call.world).lastMessage += 1), created_at: new Date().toISOString() }
  conversation.messages.push(made)
  // The first user message with content names the conversation, cut to 30 characters. Messages in
  // other roles leave the title empty.
  if (!conversation.title && message.role === 'user') conversation.title = message.content.slice(0, 30)
  return made
}
