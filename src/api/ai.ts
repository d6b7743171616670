/*
 * Builds the requests for AI analysis, recommendations, conversations and the help desk, and hands
 * back what `client` returns. Calls that take a form pass it through `bodyOf` with a list of field
 * names, so callers can give forms with other names for some fields. Recommending a configuration
 * goes further: `configBody` also rewrites symbol, direction and timeframe into one spelling
 * before sending.
 */
import { client, path, type CallOptions, type Id, type Paging } from './client'
import { bodyOf, type Form } from './fields'
import { compactBody } from './reply'

interface Scene {
  /** "chat" for the assistant, "customer_service" for the service's help desk. */
  scene?: string
}

interface ConfigWish {
  symbol: string
  direction: string
  timeframe: string
  period: string
  exchange: string
  survey_id: Id
  extra_question: string
  requirement: string
}

interface ChatWish {
  conversation_id: Id
  limit: number
  system_count: number
  ai_count: number
}

const signedIn: CallOptions = { auth: true }
const repeatable: CallOptions = { auth: true, repeatable: true }

export const aiApi = {
  analyze: (form: Form<{ strategy_id: Id; settings: unknown; extra_question: string }>) =>
    client.post('/api/v1/ai/analyze', bodyOf(form, ['strategy_id', 'settings', 'extra_question']), signedIn),
  recommend: (form: Form<{ survey_id: Id; limit: number }> = {}) =>
    client.post('/api/v1/ai/recommend', bodyOf(form, ['survey_id', 'limit']), signedIn),
  recommendConfig: (form: Form<ConfigWish> = {}) =>
    client.post('/api/v1/ai/recommend-config', configBody(form), signedIn),
  // The form's fields are spread last, so they replace the defaults one by one. The limit of 4
  // matches 2 + 2, but nothing recalculates it: if `bodyOf` yields only a limit of 6, both counts
  // stay at 2.
  chatRecommend: (form: Form<ChatWish> = {}) =>
    client.post(
      '/api/v1/ai/chat-recommend',
      {
        limit: 4,
        system_count: 2,
        ai_count: 2,
        ...bodyOf(form, ['conversation_id', 'limit', 'system_count', 'ai_count']),
      },
      signedIn,
    ),

  getPromptGroups: () => client.get('/api/v1/ai/prompts'),
  getDefaultPrompts: (query?: { limit?: number }) => client.get('/api/v1/ai/prompts/defaults', { query }),

  getLatestConversation: (query?: Scene) =>
    client.get('/api/v1/ai/conversations/latest', { ...signedIn, query }),
  getConversationList: (query?: Scene & Paging) =>
    client.get('/api/v1/ai/conversations', { auth: true, query }),
  createConversation: (query?: Scene) => client.post('/api/v1/ai/conversations', {}, { auth: true, query }),
  getConversationDetail: (id: Id) => client.get(path`/api/v1/ai/conversations/${id}`, signedIn),
  removeConversation: (id: Id) => client.delete(path`/api/v1/ai/conversations/${id}`, {}, repeatable),
  // Ids are sent as numbers. Text that is no number becomes NaN, which fails the comparison and
  // drops out, as do 0, negative numbers and Infinity. The request goes out even if the list ends
  // up empty.
  removeConversationMessages: (id: Id, messageIds: Id[]) =>
    client.delete(
      path`/api/v1/ai/conversations/${id}/messages/batch`,
      { message_ids: messageIds.map(Number).filter((number) => number > 0 && number < Infinity) },
      repeatable,
    ),

  getCustomerServiceFaqs: (query?: object) => client.get('/api/v1/ai/customer-service/faqs', { query }),
  // `content` is accepted as another name for `message`.
  sendCustomerServiceMessage: (form: Form<{ message: string; content: string; conversation_id: Id }>) =>
    client.post(
      '/api/v1/ai/customer-service',
      bodyOf(form, ['message', 'conversation_id'], { message: ['content'] }),
      { auth: true },
    ),
}

function configBody(form: Form<ConfigWish>): object {
  const { symbol, direction, timeframe, ...others } = bodyOf(
    form,
    ['symbol', 'direction', 'timeframe', 'exchange', 'survey_id', 'extra_question'],
    { timeframe: ['period'], extra_question: ['requirement'] },
  )
  // "btc-usdt" and "BTC / USDT" both become "BTCUSDT". A timeframe is lowercased before its last
  // letter is raised, so "4h" gives "4H" while "15M" gives "15m". `others` comes after the fixed
  // exchange, so an exchange that `bodyOf` returns wins over it.
  return compactBody({
    symbol: textOf(symbol)
      .toUpperCase()
      .replace(/[\s\-_/]/g, ''),
    direction: wireDirection(textOf(direction).toLowerCase()),
    timeframe: textOf(timeframe)
      .toLowerCase()
      .replace(/[hdw]$/, (unit) => unit.toUpperCase()),
    exchange: 'weex',
    ...others,
  })
}

/**
 * Null and undefined become '' instead of the words "null" and "undefined", so the string methods
 * above can run on any field.
 */
const textOf = (value: unknown) => String(value ?? '').trim()

/**
 * Expects a trimmed, lowercase word. Words outside both lists pass through unchanged, which is how
 * "long" and "short" themselves get by.
 */
function wireDirection(word: string): string {
  if (['buy', 'up', '多', '做多', '买入', '买'].includes(word)) return 'long'
  if (['sell', 'down', '空', '做空', '卖出', '卖'].includes(word)) return 'short'
  return word
}
