/*
 * Hands a user over to a person and carries the chat that follows. Each call passes the shared
 * `signedIn` options.
 */
import { client, path, type CallOptions, type Id } from './client'
import { bodyOf, type Form } from './fields'

const signedIn: CallOptions = { auth: true }

/** The chat with a person at the help desk. */
export const customerServiceApi = {
  transfer: (form: Form<{ conversation_id: Id; reason: string }>) =>
    client.post('/api/v1/customer-service/transfer', bodyOf(form, ['conversation_id', 'reason']), signedIn),
  // The text may come as `content` or as `message`: { message: 'Hi' } is sent as content 'Hi'. An
  // empty `content` doesn't count, so `message` is used then too.
  sendMessage: (form: Form<{ conversation_id: Id; content: string; message: string }>) =>
    client.post(
      '/api/v1/customer-service/chat-message',
      bodyOf(form, ['conversation_id', 'content'], { content: ['message'] }),
      signedIn,
    ),
  getMessages: (conversationId: Id, query?: { before_id?: Id; limit?: number }) =>
    client.get(path`/api/v1/customer-service/conversations/${conversationId}/messages`, {
      ...signedIn,
      query,
    }),
}
