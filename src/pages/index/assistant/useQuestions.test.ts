/*
 * Checks how questions are asked and how conversations replace each other on screen, with the
 * streaming call swapped for one that the tests steer by hand. A test mounts both composables
 * through openChat. A question put with ask lands in streams, where end plays events into the
 * handlers that ask supplied and then closes the connection. The requests for stored conversations
 * are spied on, so a test can decide what the service has kept and when it replies.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { emptyUserState } from '@/session/userState'
import { aiApi } from '@/api/ai'
import type { ChatStreamEvent, ChatStreamHandlers, streamChat } from '@/api/chatStream'
import { clearTokens, storeTokens } from '@/api/session'
import { $tr } from '@/locale'
import { typed } from './draft'
import { useConversation } from './useConversation'
import { useQuestions } from './useQuestions'

interface Stream extends ChatStreamHandlers {
  question: Parameters<typeof streamChat>[0]
  /** Ends the answer, after these events. */
  end: (events?: ChatStreamEvent[], failure?: string) => Promise<void>
}
let streams: Stream[]
vi.mock('@/api/chatStream', async (original) => ({
  ...(await original<object>()),
  streamChat: ((question, handlers) => {
    let finish!: () => void
    const finished = new Promise<void>((resolve) => (finish = resolve))
    streams.push({
      ...handlers,
      question,
      async end(events = [], failure) {
        // Events go out before the failure, so a row with both a done event and a failure stands
        // for a connection that breaks after the whole answer.
        events.forEach(handlers.onEvent)
        if (failure) handlers.onError(failure)
        else handlers.onFinish()
        finish()
        // The clock is faked, so whatever ask awaits on a timer goes on only when the timers are
        // run here.
        await vi.runAllTimersAsync()
      },
    })
    // Aborting merely resolves finished: it ends the wait in ask without calling onFinish or
    // onError.
    return { abort: finish, finished }
  }) satisfies typeof streamChat,
}))

const message = (id: number, role: string, content: string) => ({ id, role, content })
const reply = (id: number, ...messages: object[]) => ({ code: 0, data: { id, messages } })

const screens: ReturnType<typeof mount>[] = []
/**
 * A component is mounted because useQuestions registers a watcher and a dispose hook, which need a
 * scope to belong to. The list is read anew at each call of said, since chat.messages may have
 * been replaced by another array.
 */
function openChat() {
  let screen!: ReturnType<typeof useConversation> & ReturnType<typeof useQuestions>
  const setup = () => {
    const conversation = useConversation()
    const questions = useQuestions({
      ...conversation,
      onStrategyWish() {},
    })
    screen = { ...conversation, ...questions }
    return () => null
  }
  screens.push(mount(defineComponent({ setup })))
  return { ...screen, said: () => screen.chat.messages.map(({ content }) => content) }
}

beforeEach(() => {
  vi.useFakeTimers()
  streams = []
  storeTokens('token', 'refresh')
  vi.spyOn(aiApi, 'getLatestConversation').mockResolvedValue({ code: 0, data: null })
  vi.spyOn(aiApi, 'getConversationList').mockResolvedValue({ code: 0, data: { items: [] } })
  vi.spyOn(aiApi, 'createConversation').mockResolvedValue(reply(9))
  vi.spyOn(aiApi, 'getConversationDetail')
})
afterEach(() => {
  // Unmounting comes first, so the watchers of old screens are gone when the user state and tokens
  // are cleared. The splice also empties the list for the next test.
  screens.splice(0).forEach((screen) => screen.unmount())
  emptyUserState()
  clearTokens()
  vi.useRealTimers()
})

const START = { event: 'start', conversation_id: 5, user_message_id: 21 }
const A = { event: 'delta', content: 'a' }
/**
 * The empty prompt is there to be dropped: only 'b' may reach the answer.
 */
const DONE = { event: 'done', assistant_message_id: 22, followup_prompts: ['b', ''] }

// After its name, a row gives the events, the failure of the connection if there is one, and the
// content and problem expected. The same failure is harmless after a done event and a problem
// without one.
test.each<[string, ChatStreamEvent[], string | undefined, string, string | undefined]>([
  ['whole', [START, A, DONE], undefined, 'a', undefined],
  ['whole before its connection breaks', [START, A, DONE], 'lost', 'a', undefined],
  ['broken off', [START, A], 'lost', 'a', 'lost'],
  ['without an end', [START, A], undefined, 'a', '回答中断了'],
  ['given up', [START, A, { event: 'error', msg: 'Busy' }], undefined, 'a', 'Busy'],
  [
    'a refusal',
    [START, { event: 'done', refused: true }],
    undefined,
    $tr('index_assistant_pages_text65'),
    undefined,
  ],
])('an answer that is %s', async (_, events, failure, content, problem) => {
  const { ask, chat } = openChat()
  void ask('Q')
  await flushPromises()
  await streams[0]!.end(events, failure)
  const [question, answer] = chat.messages
  expect([chat.id, chat.isAnswering, question!.id]).toEqual([5, false, '21'])
  expect([answer!.content, answer!.problem, answer!.pending]).toEqual([content, problem, false])
  // Inclusion is tested by identity, so rows have to use the shared DONE. The refusal has a done
  // event of its own, without prompts, and expects undefined.
  expect(answer!.followupPrompts).toEqual(events.includes(DONE) ? ['b'] : undefined)
})

test('where no words came, only what the service has kept after this question counts', async () => {
  // The same question stands here twice, as 19 and 21. The start event gives the new one id 21,
  // and nothing follows 21 yet, so 'old' must not be taken for its answer.
  const earlier = [message(19, 'user', 'Q'), message(20, 'assistant', 'old'), message(21, 'user', 'Q')]
  vi.mocked(aiApi.getConversationDetail).mockResolvedValueOnce(reply(5, ...earlier))
  const { ask, askAgain, chat, said } = openChat()
  void ask('Q')
  await flushPromises()
  await streams[0]!.end([START])
  expect(chat.messages[1]).toMatchObject({ content: '', problem: $tr('index_assistant_pages_text64') })

  // By now the answer is there, so nothing is asked twice.
  vi.mocked(aiApi.getConversationDetail).mockResolvedValue(
    reply(5, ...earlier, message(22, 'assistant', 'new')),
  )
  // Now 22 follows 21, and 'new' is longer than the empty answer, so it is filled in without a
  // second stream.
  await askAgain(chat.messages[1]!)
  expect(chat.messages[1]).toMatchObject({ id: '22', content: 'new', problem: undefined })
  expect(said()).toEqual(['Q', 'new'])
  expect(streams).toHaveLength(1)
})

test('a question that met an expired login is given back', async () => {
  const { ask, chat } = openChat()
  void ask('Q')
  await flushPromises()
  // The tokens go after the question was sent, since ask looks at the login only once the stream
  // is over.
  clearTokens()
  await streams[0]!.end([], 'Signed out')
  expect(typed).toEqual({ text: 'Q', unsent: [] })
  expect(chat).toMatchObject({ messages: [], isAnswering: false })
})

const broken = 'no line'
// The second column is what the service has stored since: nothing, the question itself, or null
// for a request that fails. A trailing space, as in 'Q ', doesn't make it another question.
test.each([
  ['returns to the field, before newer text', [], 'Q\nnew', []],
  ['is not offered again if it has arrived after all', [message(4, 'user', 'Q ')], 'new', []],
  ['waits as long as nobody knows', null, 'new', ['Q']],
])('a question that left the screen without an answer %s', async (_, since, text, unsent) => {
  // It has the same text as the question asked next, and must not pass for that one's arrival.
  const earlier = message(3, 'user', 'Q')
  const first = openChat()
  first.show({ id: 5, messages: [{ ...earlier, id: '3', role: 'user', pending: false }] })
  void first.ask('Q')
  await flushPromises()
  await streams[0]!.end([], broken)
  // As long as it can be asked again there, the field stays as it is.
  expect(typed.text).toBe('')
  typed.text = 'new'

  const detail = vi.mocked(aiApi.getConversationDetail)
  if (since) detail.mockResolvedValue(reply(5, earlier, ...since))
  else detail.mockRejectedValue(new Error(broken))
  // Showing another conversation replaces chat.messages, which sets off the watcher that deals
  // with unsent questions. The reply therefore has to be prepared before this.
  first.show({ id: 6, messages: [] })
  await flushPromises()
  expect([typed.text, typed.unsent.map(({ content }) => content)]).toEqual([text, unsent])
})

test('a conversation that comes late replaces neither an answer nor a newer one', async () => {
  // Keeping the resolvers by id lets replies come in another order than they were asked for: 2
  // arrives before 1, so the first call gives false and the second true.
  const replies: Record<string, (found: object) => void> = {}
  vi.mocked(aiApi.getConversationDetail).mockImplementation(
    (id) => new Promise((resolve) => (replies[id] = resolve)),
  )
  const { open, ask, said } = openChat()
  const opened = [open(1), open(2)]
  replies[2]!(reply(2, message(1, 'assistant', 'two')))
  replies[1]!(reply(1, message(1, 'assistant', 'one')))
  expect(await Promise.all(opened)).toEqual([false, true])
  expect(said()).toEqual(['two'])

  const late = open(3)
  void ask('Q')
  await flushPromises()
  await streams[0]!.end([START, A, DONE])
  // Conversation 3 has no messages, so applying it this late would wipe the three on screen.
  replies[3]!(reply(3))
  expect(await late).toBe(false)
  expect(said()).toEqual(['two', 'Q', 'a'])
})

test('a new conversation is made once, and takes the question that could not wait for it', async () => {
  let create!: (found: object) => void
  vi.mocked(aiApi.createConversation).mockImplementation(() => new Promise((resolve) => (create = resolve)))
  const { beginAnew, ask, chat, said } = openChat()
  void beginAnew()
  void beginAnew()
  await flushPromises()
  // The chat has no id yet, so ask waits for the creation under way, and its stream then carries
  // id 9.
  void ask('Q')
  create(reply(9))
  await flushPromises()
  expect(aiApi.createConversation).toHaveBeenCalledTimes(1)
  expect(streams.map(({ question }) => question)).toEqual([{ message: 'Q', conversation_id: 9 }])
  expect([chat.id, said()]).toEqual([9, ['Q', '']])
})

test('what stands on screen stays when no new conversation can be made', async () => {
  const { show, beginAnew, chat, said } = openChat()
  show({ id: 4, messages: [{ id: '1', role: 'assistant', content: 'a', pending: false }] })
  vi.mocked(aiApi.getLatestConversation).mockRejectedValue(new Error('lost'))
  // The failure is passed on to the caller of beginAnew, which has to handle it.
  await expect(beginAnew()).rejects.toThrow('lost')
  expect([chat.id, said()]).toEqual([4, ['a']])
})
