/*
 * Runs the customer service chat, first with answers matched from the FAQ and, after a transfer,
 * with a scripted agent. The status of the conversation decides who may speak: `ask` refuses while
 * it is with an agent, `chat` refuses unless it is, and `transfer` leads from one to the other.
 * The agent acts through timers that add messages to the same conversation and notify its user. A
 * goodbye closes the conversation, after which `ask` accepts it again.
 */
import { Refusal, type Call } from '../call.ts'
import {
  conversationsOf,
  oneConversation,
  openConversation,
  say,
  type Conversation,
} from '../conversations.ts'
import { SUPPORT_FAQS } from '../data/assistant.ts'
import { textOf } from '../fields.ts'
import { notify } from '../notices.ts'
import { limitOf } from '../paging.ts'
import { get, post } from '../router.ts'

/**
 * In milliseconds: the agent joins 4 seconds after the transfer and answers 3 seconds after a
 * message.
 */
const AGENT_COMES = 4000
const AGENT_ANSWERS = 3000

/**
 * `at` counts from 0, the id that the app sees from 1.
 */
const faqRow = (call: Call, at: number) => ({
  id: at + 1,
  category: call.say(SUPPORT_FAQS[at].category),
  question: call.say(SUPPORT_FAQS[at].question),
  answer: call.say(SUPPORT_FAQS[at].answer),
})

/**
 * 'fees' gives 'fe', 'ee' and 'es'. A repeated pair counts once, and a text of one letter or none
 * gives an empty set.
 */
const pairs = (text: string) =>
  new Set(Array.from({ length: Math.max(0, text.length - 1) }, (_, i) => text.slice(i, i + 2)))

/** The question that has the most letter pairs in common with the message, if there are enough. */
function matchFaq(message: string): number {
  const wanted = pairs(message.toLowerCase())
  // Each question is scored in both languages and the better score counts. Shared pairs are
  // divided by the length of the question, so a long one needs more of them.
  const scores = SUPPORT_FAQS.map(({ question }) =>
    Math.max(
      ...question.map(
        (text) => [...pairs(text.toLowerCase())].filter((pair) => wanted.has(pair)).length / text.length,
      ),
    ),
  )
  const best = scores.indexOf(Math.max(...scores))
  // The score must be above 0.3: for a question of 20 letters, 6 shared pairs are too few and 7
  // are enough. On a tie the earlier question wins, and -1 means no match.
  return scores[best] > 0.3 ? best : -1
}

const isHuman = (conversation: Conversation) =>
  ['waiting_for_agent', 'agent_handling'].includes(conversation.status)

/** In Chinese for both languages: the app recognises this refusal by its words. */
const handedOver = () => new Refusal(['已转人工客服，请使用聊天接口', '已转人工客服，请使用聊天接口'])

function ask(call: Call) {
  const message = textOf(call.body, 'message')
  if (!message) throw new Refusal(['请输入内容', 'Please enter a message'])
  const known = call.body.conversation_id
  // Without an id, the first customer service conversation in the user's list is continued, and
  // one is opened only if there is none.
  const conversation = known
    ? oneConversation(call, known)
    : (conversationsOf(call, 'customer_service')[0] ?? openConversation(call, 'customer_service'))
  if (isHuman(conversation)) throw handedOver()
  // This also takes back a closed conversation and clears the name of the agent who had it.
  Object.assign(conversation, { status: 'ai_handling', agentName: '' })
  const asked = say(call, conversation, { role: 'user', content: message })
  const at = matchFaq(message)
  const content =
    at >= 0
      ? faqRow(call, at).answer
      : call.say([
          '这个问题我还不太确定，你可以换个说法，或转接人工客服。',
          'I am not sure about that. Put it another way, or ask for an agent.',
        ])
  const answered = say(call, conversation, { role: 'assistant', content })
  // The matched question isn't suggested again: a match at 2 leaves those at 0 and 3, sent with
  // the ids 1 and 4.
  return {
    conversation_id: conversation.id,
    user_message: { id: asked.id },
    assistant_message: { id: answered.id, content },
    matched_faq: at >= 0 ? faqRow(call, at) : null,
    suggested_faqs: [0, 2, 3].filter((it) => it !== at).map((it) => faqRow(call, it)),
  }
}

/** Does something later, like an agent would. The process may end before that. */
const later = (delay: number, run: () => void) => setTimeout(run, delay).unref()

/**
 * The sender is read from the conversation, so `agentName` must be set before this runs.
 */
function agentSays(call: Call, conversation: Conversation, content: string) {
  const message = say(call, conversation, { role: 'agent', content, sender_name: conversation.agentName })
  notify(call.world, conversation.userId, { type: 'chat_message', conversation_id: conversation.id, message })
}

function enter(call: Call, conversation: Conversation, status: string) {
  conversation.status = status
  const { id, agentName } = conversation
  notify(call.world, conversation.userId, {
    type: 'chat_status',
    conversation_id: id,
    status,
    agent_name: agentName,
  })
}

function transfer(call: Call) {
  const conversation = oneConversation(call, call.body.conversation_id)
  if (isHuman(conversation)) throw handedOver()
  // Set at once, not in the timer, so a second transfer during the wait is refused.
  conversation.status = 'waiting_for_agent'
  // In Chinese for both languages, too.
  say(call, conversation, { role: 'system', content: '用户请求转人工客服' })
  later(AGENT_COMES, () => {
    // The name comes first because the status notice and the greeting both carry it.
    conversation.agentName = call.say(['小林', 'Lin'])
    enter(call, conversation, 'agent_handling')
    agentSays(
      call,
      conversation,
      call.say(['你好，我是人工客服小林，请问有什么可以帮你？', 'Hello, this is Lin. How can I help?']),
    )
  })
  return { status: conversation.status, agent_name: conversation.agentName }
}

function chat(call: Call) {
  const conversation = oneConversation(call, call.body.conversation_id)
  const content = textOf(call.body, 'content')
  if (!content) throw new Refusal(['请输入内容', 'Please enter a message'])
  // Waiting for the agent counts as being with one, so the user can already write before the agent
  // joins.
  if (!isHuman(conversation))
    throw new Refusal(['当前会话未转接人工', 'No agent has taken this conversation'])
  const { nickname } = call.user
  const message = say(call, conversation, { role: 'user', content, sender_name: nickname })
  // Matches anywhere in the text and in any case, so 'Goodbye' ends the chat too.
  const isEnd = /再见|bye/i.test(content)
  later(AGENT_ANSWERS, () => {
    agentSays(
      call,
      conversation,
      isEnd
        ? call.say(['祝你顺利，再见！', 'All the best, goodbye!'])
        : call.say(['收到，我帮你查一下，请稍等。', 'Thank you, let me look that up for you.']),
    )
    // Closes only after the farewell, so the last message still belongs to an open chat.
    if (isEnd) enter(call, conversation, 'closed')
  })
  return { id: message.id, sender_name: nickname }
}

function messages(call: Call) {
  const { status, agentName, messages: all } = oneConversation(call, call.params.id)
  // A missing, zero or unreadable `before_id` becomes Infinity, which keeps all messages. The
  // slice then takes the newest: of ids 1 to 80 with `before_id` 61 and a limit of 50, it returns
  // 11 to 60.
  const before = Number(call.query.get('before_id')) || Infinity
  const found = all.filter((message) => message.id < before).slice(-limitOf(call, 50, 200))
  return { status, agent_name: agentName, messages: found }
}

export const supportCalls = [
  get('/api/v1/ai/customer-service/faqs', 'none', (call) => SUPPORT_FAQS.map((_, at) => faqRow(call, at))),
  post('/api/v1/ai/customer-service', 'required', ask),
  post('/api/v1/customer-service/transfer', 'required', transfer),
  post('/api/v1/customer-service/chat-message', 'required', chat),
  get('/api/v1/customer-service/conversations/{id}/messages', 'required', messages),
]
