/*
 * Keeps the extras of answers in local storage, so that a conversation loaded again from the
 * service can show them. Saving reduces messages to their offers, filed by conversation and
 * message id; withOffers puts them back on messages with the same ids. Each change reads the whole
 * record and writes it again.
 */
import { storeForUser } from '@/session/userState'
import type { Id } from '@/api/client'
import { readJson } from '@/api/fields'
import { compactBody, isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import type { AssistantMessage } from './messages'

/** What an answer offers besides its text. The service doesn't store it with the conversation. */
type Offer = Pick<AssistantMessage, 'followupPrompts' | 'showStrategyRecommend' | 'recommendedStrategies'>

const KEY = 'ai_assistant_message_ui_v1'

/** By conversation and message. */
type MessageUiMemory = Record<string, Record<string, Offer>>

export function readMessageUiMemory(): MessageUiMemory {
  const kept = readJson(storage.get(KEY))
  // Missing or unusable storage counts as an empty memory, so callers need no check.
  if (!isPlainObject(kept)) return {}
  // An earlier version remembered only one conversation.
  const { byConversation, conversationId, byMessageId } = kept
  // The old form is wrapped under its conversation id, and the next write stores it in the new
  // form.
  const memory = conversationId ? { [String(conversationId)]: byMessageId } : byConversation
  return isPlainObject(memory) ? (memory as MessageUiMemory) : {}
}

const write = (byConversation: MessageUiMemory) => storeForUser(KEY, JSON.stringify({ byConversation }))

export function saveMessageUiMemory(conversation: Id | null, messages: AssistantMessage[]): void {
  // Without an id from the service there is no key to file the offers under.
  if (!conversation) return
  const offers = messages.flatMap((message) => {
    const offer = offerOf(message)
    return Object.keys(offer).length ? [[message.id, offer]] : []
  })
  // This conversation's entry is replaced, not merged: offers of messages that aren't passed in
  // are lost. Other conversations keep theirs.
  write({ ...readMessageUiMemory(), [conversation]: Object.fromEntries(offers) })
}

/** The messages, with everything that their answers had offered. */
export function withOffers(conversation: Id, messages: AssistantMessage[]): AssistantMessage[] {
  const offers = readMessageUiMemory()[conversation]
  // Stored offers pass through offerOf again, so an empty list or a wrong type can't overwrite a
  // field of the message.
  return messages.map((message) =>
    message.role === 'assistant' && isPlainObject(offers?.[message.id])
      ? { ...message, ...offerOf(offers[message.id] as Offer) }
      : message,
  )
}

export function forgetOffers(conversation: Id): void {
  const { [conversation]: _, ...others } = readMessageUiMemory()
  write(others)
}

export const forgetAllOffers = () => storage.remove(KEY)

function offerOf({ followupPrompts, showStrategyRecommend, recommendedStrategies }: Offer): Partial<Offer> {
  // Fields without a value have to be absent, because saveMessageUiMemory counts the keys to
  // decide whether a message is worth storing.
  return compactBody({
    followupPrompts: listOrNone(followupPrompts),
    showStrategyRecommend: showStrategyRecommend === true || undefined,
    recommendedStrategies: listOrNone(recommendedStrategies),
  })
}

const listOrNone = <Row>(list: Row[] | undefined) => (Array.isArray(list) && list.length ? list : undefined)
