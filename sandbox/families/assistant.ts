/*
 * Simulates a chat assistant with stored conversations and ready-made answers. A question is
 * checked, put into a conversation and matched with a prepared text, whose slots are filled with
 * market and profile data; the result is streamed in small pieces. The question is stored before
 * the stream starts and the answer after its last piece, so a broken stream leaves a question
 * without an answer. The other calls list, open, show and trim conversations and hand out
 * suggested prompts.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { RawReply, Refusal, type Call, type Text } from '../call.ts'
import {
  conversationsOf,
  oneConversation,
  openConversation,
  removeConversation,
  say,
} from '../conversations.ts'
import { answerOn, explanationFor, FOLLOW_UPS, OFF_TOPIC, PROMPT_GROUPS } from '../data/assistant.ts'
import { textOf } from '../fields.ts'
import { coins, quoteOf } from '../market/coins.ts'
import { limitOf, pageOf } from '../paging.ts'
import { del, get, post } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'
import { profileOf, surveysOf } from '../surveys.ts'
import { mood } from './market.ts'

const LONGEST_QUESTION = 4000

/** In ms. The pieces of an answer arrive with short pauses, like a model's. */
const PIECE = 12
/**
 * Sets the pace together with `PIECE`: 1200 characters make 100 pieces and take about 3.5 seconds,
 * after the half second at the start.
 */
const PIECE_EVERY = 35

function answerTo(call: Call, question: string) {
  // Takes the first coin in the order of the list, not of the question, and falls back on the
  // first coin. The symbol mustn't touch other Latin letters: ETH is found in "ETH怎么样" but not in
  // "method".
  const coin =
    coins.find((it) => new RegExp(`(?<![A-Za-z])${it.symbol}(?![A-Za-z])`, 'i').test(question)) ?? coins[0]
  const quote = quoteOf(coin)
  const explanation = explanationFor(question)
  // An explanation goes before the general answers. Wrapped like this it has no `recommend` key,
  // so it doesn't lead to a strategy offer.
  const found = explanation ? { answer: explanation } : answerOn(question)
  const latest = surveysOf(call.world, call.user.id).at(-1)
  // Values for the slots in the answer. For a question like `"Risk"`, a line break and `Text: Keep
  // it small`, the chapter is "Risk" and the summary "Keep it small"; without a match they are
  // empty.
  const facts: Record<string, string> = {
    coin: coin.symbol,
    price: String(quote.last_price),
    change: `${quote.change_pct_24h > 0 ? '+' : ''}${quote.change_pct_24h}`,
    high: String(quote.high_24h),
    low: String(quote.low_24h),
    mood: String(mood(0).value),
    profile: call.say(latest ? profileOf(latest).name : ['尚未测评', 'not assessed yet']),
    // What the app says about the chapter that a question is about.
    chapter: /[「"](.+?)[」"]/.exec(question)?.[1] ?? '',
    summary: /\n.+?[:：]\s*(.+)/.exec(question)?.[1] ?? '',
  }
  // The function form inserts values literally, so a `$&` in the user's quoted text has no special
  // effect. Slots without a value vanish.
  const text = call.say(found.answer).replace(/\{(\w+)\}/g, (_, name: string) => facts[name] ?? '')
  return { text, recommend: 'recommend' in found }
}

/**
 * One message of an event stream, ended by the blank line. JSON escapes the line breaks in the
 * text, so an answer can't end the message early.
 */
const event = (data: object) => `data: ${JSON.stringify(data)}\n\n`

/** Answers a question piece by piece, as events of a stream. */
function chat(call: Call) {
  const question = textOf(call.body, 'message')
  if (!question) throw new Refusal(['请输入问题', 'Please enter a question'])
  if (question.length > LONGEST_QUESTION) throw new Refusal(['问题过长', 'The question is too long'])
  // The checks above throw before a conversation is opened or a stream exists, so bad input gets
  // an ordinary refusal and leaves nothing behind. Without an id a new conversation begins.
  const known = call.body.conversation_id
  const conversation = known ? oneConversation(call, known) : openConversation(call)
  const asked = say(call, conversation, { role: 'user', content: question })
  const refused = OFF_TOPIC.test(question)
  // A refused question has an empty text: the loop sends no pieces, an empty answer is stored, and
  // the `done` event tells the client with `refused`.
  const { text, recommend } = refused ? { text: '', recommend: false } : answerTo(call, question)

  async function* stream() {
    yield event({ event: 'start', conversation_id: conversation.id, user_message_id: asked.id })
    await sleep(500)
    for (let at = 0; at < text.length; at += PIECE) {
      // Breaks off past the middle, so the client has already shown something: with 100
      // characters, five pieces go out and the error comes at 60. The answer isn't stored then.
      if (at > text.length / 2 && scenarioOf(call.world).answer === 'broken') throw new Error('broken off')
      yield event({ event: 'delta', content: text.slice(at, at + PIECE) })
      await sleep(PIECE_EVERY)
    }
    // Has to come before `done`, which carries the id of the stored answer.
    const answered = say(call, conversation, { role: 'assistant', content: text })
    yield event({
      event: 'done',
      assistant_message_id: answered.id,
      followup_prompts: refused ? [] : FOLLOW_UPS.map((prompt) => call.say(prompt)),
      show_strategy_recommend: recommend,
      refused,
    })
  }
  return new RawReply('text/event-stream; charset=utf-8', stream(), {
    headers: { 'cache-control': 'no-store' },
  })
}

function list(call: Call) {
  const page = pageOf(call, conversationsOf(call, call.query.get('scene') ?? 'chat'))
  return {
    ...page,
    items: page.items.map(({ id, title, messages }) => ({ id, title, message_count: messages.length })),
  }
}

const conversationRow = (conversation: ReturnType<typeof openConversation>) => {
  const { id, title, status, agentName, messages } = conversation
  return { id, title, status, agent_name: agentName, messages }
}

function removeMessages(call: Call) {
  const conversation = oneConversation(call, call.params.id)
  const ids = Array.isArray(call.body.message_ids) ? call.body.message_ids : []
  // Ids are compared without conversion, so "5" doesn't match 5. Unknown ids are ignored, and
  // without a list nothing is removed.
  conversation.messages = conversation.messages.filter((message) => !ids.includes(message.id))
  return conversationRow(conversation)
}

const promptRow = (call: Call, prompt: Text) => ({ title: call.say(prompt), content: call.say(prompt) })

function defaultPrompts(call: Call) {
  const prompts = PROMPT_GROUPS.flatMap((group) => group.prompts)
  // Ids are places in the shortened list, counted from 1. There are five icons; prompts after the
  // fifth get an empty one.
  return prompts.slice(0, limitOf(call, 5, 20)).map((prompt, i) => ({
    id: i + 1,
    ...promptRow(call, prompt),
    icon: ['📈', '🌡️', '🎯', '✨', '🛡️'][i] ?? '',
  }))
}

const V = '/api/v1/ai'

export const assistantCalls = [
  post(`${V}/chat`, 'required', chat),
  get(`${V}/prompts`, 'none', (call) =>
    PROMPT_GROUPS.map(({ name, prompts }) => ({
      group_name: call.say(name),
      prompts: prompts.map((prompt) => promptRow(call, prompt)),
    })),
  ),
  get(`${V}/prompts/defaults`, 'none', defaultPrompts),
  get(`${V}/conversations`, 'required', list),
  post(`${V}/conversations`, 'required', (call) =>
    conversationRow(openConversation(call, call.query.get('scene') ?? 'chat')),
  ),
  get(`${V}/conversations/latest`, 'required', (call) => {
    // Takes the first conversation of the scene, or answers null if there is none, so a new user
    // doesn't get an error.
    const [latest] = conversationsOf(call, call.query.get('scene') ?? 'chat')
    return latest ? conversationRow(latest) : null
  }),
  get(`${V}/conversations/{id}`, 'required', (call) =>
    conversationRow(oneConversation(call, call.params.id)),
  ),
  del(`${V}/conversations/{id}`, 'required', (call) => {
    removeConversation(call, oneConversation(call, call.params.id))
    return { success: true }
  }),
  del(`${V}/conversations/{id}/messages/batch`, 'required', removeMessages),
]
