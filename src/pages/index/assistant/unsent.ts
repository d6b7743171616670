import { aiApi } from '@/api/ai'
import { unwrapData } from '@/api/reply'
import { giveBack, typed, type Unsent } from './draft'
import { isSelectableMessage, readConversation, type AssistantMessage } from './messages'
import { fetchLatest, type Chat } from './useConversation'

const findSame = (messages: AssistantMessage[], content: string) =>
  messages.filter((it) => it.role === 'user' && it.content.trim() === content.trim())

/** Call it right before the question is sent. */
export function keepUnsent({ id, content }: AssistantMessage, chat: Chat): void {
  const before = findSame(chat.messages, content).filter(isSelectableMessage).length
  forgetUnsent(id)
  typed.unsent = [...typed.unsent, { id, content, conversation: chat.id, before }]
}

export function forgetUnsent(id: string): void {
  const others = typed.unsent.filter((it) => it.id !== id)
  if (others.length < typed.unsent.length) typed.unsent = others
}

/** What the service has of a question whose confirmation was lost. */
export function findArrived(messages: AssistantMessage[], id: string): AssistantMessage | undefined {
  const unsent = typed.unsent.find((it) => it.id === id)
  return unsent && findSame(messages, unsent.content)[unsent.before]
}

/** Questions that are no longer on screen return to the field, unless they have arrived after all. */
export async function returnUnsent(chat: Chat): Promise<void> {
  const gone = typed.unsent.filter(({ id }) => !chat.messages.some((message) => message.id === id))
  for (const unsent of gone.reverse()) {
    // As long as nobody knows, it waits for the next time.
    const isThere = await hasArrived(unsent).catch(() => null)
    if (isThere === null || !typed.unsent.includes(unsent)) continue
    forgetUnsent(unsent.id)
    if (!isThere) giveBack(unsent.content)
  }
}

async function hasArrived({ id, content, conversation }: Unsent): Promise<boolean> {
  if (conversation) {
    const found = readConversation(unwrapData(await aiApi.getConversationDetail(conversation)))
    if (!found) throw new Error('the reply has no conversation')
    return findArrived(found.messages, id) !== undefined
  }
  // The service would have begun a conversation with it.
  const first = (await fetchLatest())?.messages.slice(0, 1) ?? []
  return findSame(first, content).length > 0
}
