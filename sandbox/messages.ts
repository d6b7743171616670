import { DEMO_ID } from './accounts.ts'
import { COMING, DAILY, RECEIVED, type MessageText } from './data/messages.ts'
import { notify } from './notices.ts'
import { worldState, type World } from './world.ts'

export interface Message extends MessageText {
  id: number
  userId: string
  createdAt: number
  read: boolean
}

interface Post {
  /** The latest last, with increasing ids. */
  messages: Message[]
  /** By user, how many of the coming messages have arrived. */
  arrived: Map<string, number>
  lastId: number
}

const post = worldState<Post>(() => {
  const state: Post = { messages: [], arrived: new Map(), lastId: 9000 }
  const daily = Array.from({ length: 24 }, (_, day): (typeof RECEIVED)[number] => [
    (12 + day) * 24,
    true,
    DAILY,
  ])
  for (const [hours, read, text] of [...RECEIVED, ...daily].reverse()) {
    state.lastId += 1
    const createdAt = Date.now() - hours * 3600_000
    state.messages.push({ ...text, id: state.lastId, userId: DEMO_ID, createdAt, read })
  }
  return state
})

/** A user's messages, the latest first. */
export const messagesOf = (world: World, userId: string) =>
  post(world)
    .messages.filter((message) => message.userId === userId)
    .reverse()

function sendMessage(world: World, userId: string, text: MessageText) {
  const state = post(world)
  state.lastId += 1
  state.messages.push({ ...text, id: state.lastId, userId, createdAt: Date.now(), read: false })
  const [title, title_en] = text.title
  const [summary, summary_en] = text.summary
  notify(world, userId, { id: state.lastId, title, title_en, summary, summary_en, type: text.category })
}

/** Only the demo user has the strategies and rewards that the others are about. */
const comingFor = (userId: string) =>
  userId === DEMO_ID ? COMING : COMING.filter(({ category }) => category === 'system')

/** Sends the next of the coming messages. Returns whether there was one. */
export function sendNextMessage(world: World, userId: string): boolean {
  const { arrived } = post(world)
  const count = arrived.get(userId) ?? 0
  const next = comingFor(userId)[count]
  if (!next) return false
  arrived.set(userId, count + 1)
  sendMessage(world, userId, next)
  return true
}
