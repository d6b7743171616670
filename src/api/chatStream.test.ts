/*
 * Follows a chat answer from the request to its last event, with a fetch stub that plays back
 * prepared answers. `answer` cuts a reply into chosen pieces, and `ask` puts one question through
 * `streamChat` and returns the events, the endings and the requests that were sent. A login is
 * stored before each test and cleared after it, together with the phone's shell on `window`, since
 * both would otherwise reach into the next test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $tr } from '@/locale'
import { chatErrorText, parseSseEvents, streamChat, type ChatStreamEvent } from './chatStream'
import { clearTokens, storeTokens } from './session'

/**
 * Text is encoded as UTF-8. A list of numbers is taken as raw bytes, which allows a cut in the
 * middle of a character.
 */
type Piece = string | number[] | Error

/** An answer in pieces; an error breaks it off. */
function answer(...pieces: Piece[]): Response {
  const left = [...pieces]
  const body = new ReadableStream<Uint8Array>({
    // One piece per pull keeps each piece a chunk of its own. It also lets an error arrive after
    // the pieces before it, because breaking off a stream throws away whatever is still queued.
    pull(stream) {
      const piece = left.shift()
      if (piece === undefined) stream.close()
      else if (piece instanceof Error) stream.error(piece)
      else stream.enqueue(typeof piece === 'string' ? new TextEncoder().encode(piece) : new Uint8Array(piece))
    },
  })
  return new Response(body, { headers: { 'Content-Type': 'text/event-stream; charset=utf-8' } })
}

async function ask(...answers: (Response | Error)[]) {
  const send = vi.fn<typeof fetch>(async () => {
    // Each request takes the next answer. Once none is left, the request fails like a lost
    // network, so a repeated question can't pass unnoticed.
    const next = answers.shift()
    if (next instanceof Response) return next
    throw next ?? new TypeError('Failed to fetch')
  })
  vi.stubGlobal('fetch', send)
  const events: ChatStreamEvent[] = []
  // Both kinds of ending land in one list, so a single 'finished' also proves that no error was
  // told.
  const ends: string[] = []
  const stream = streamChat(
    { message: 'Hi', conversation_id: 0 },
    {
      onEvent: (event) => void events.push(event),
      onFinish: () => void ends.push('finished'),
      onError: (text) => void ends.push(text),
    },
  )
  await stream.finished
  return { events, ends, sent: send.mock.calls }
}

/**
 * The blank line at the end closes a block of the event stream.
 */
const delta = (content: string) => `data: ${JSON.stringify({ event: 'delta', content })}\n\n`
const textOf = (events: ChatStreamEvent[]) => events.map(({ content }) => content).join('')

beforeEach(() => storeTokens('token', 'refresh'))
afterEach(() => {
  clearTokens()
  delete window.torvaneShell
})

test('an answer reads the same wherever its pieces are cut', async () => {
  // The first event is spread over two data lines with CRLF endings, and its text holds characters
  // of three and four bytes.
  const bytes = [
    ...new TextEncoder().encode(`data: {"event":"delta",\r\ndata: "content":"你好 🚀"}\r\n\r\n${delta('!')}`),
  ]
  // Starts at 1 and stops before the length, so neither half is empty. The cuts also fall inside
  // characters and between CR and LF.
  for (let at = 1; at < bytes.length; at += 1) {
    const { events, ends } = await ask(answer(bytes.slice(0, at), bytes.slice(at)))
    expect([textOf(events), ends]).toEqual(['你好 🚀!', ['finished']])
  }
})

test('a block that is no JSON is left out without its text in the log, and the last needs no blank line', async () => {
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { events } = await ask(
    answer('data: {secret\n\n', ': a comment\n\n', delta('a'), delta('b').trimEnd()),
  )
  expect(textOf(events)).toBe('ab')
  expect(log.mock.calls).toEqual([['parseSseEvents failed']])
  // Without a closing blank line the text comes back as the rest, and the handler isn't called. In
  // the stream above, the rest is still read when the answer ends, which is how 'b' arrives.
  expect(parseSseEvents('data: {}', () => expect.unreachable())).toBe('data: {}')
})

test('what goes out is the question with the login of this moment', async () => {
  const { sent } = await ask(answer())
  const [url, { headers, body }] = sent[0] as [string, RequestInit]
  expect(url).toMatch(/\/api\/v1\/ai\/chat$/)
  // `ask` also passes a conversation_id of 0, and the exact comparison shows that it doesn't go
  // out.
  expect(JSON.parse(String(body))).toEqual({ message: 'Hi' })
  expect(headers).toMatchObject({
    Accept: 'text/event-stream',
    Authorization: 'Bearer token',
    token: 'token',
  })
})

/**
 * A function, so that the text is looked up when a test runs and not while the file loads.
 */
const LOST = () => $tr('index_assistant_pages_text78')

test.each<[string, Response | Error, string, () => string]>([
  ['a refusal', Response.json({ code: 5, msg: 'Out of credit' }), '', () => 'Out of credit'],
  ['an error status', Response.json({ msg: 'Too long' }, { status: 400 }), '', () => 'Too long'],
  ['no network', new TypeError('Failed to fetch'), '', LOST],
  ['a connection that breaks off', answer(delta('a'), new TypeError('network error')), 'a', LOST],
])('%s is a failure that says why', async (_, reply, text, told) => {
  const { events, ends } = await ask(reply)
  expect([textOf(events), ends]).toEqual([text, [told()]])
})

test('the phone sends the question again when the web view could not, but not once something has come', async () => {
  const native = vi.fn<typeof fetch>(async () => answer(delta('native')))
  window.torvaneShell = { fetch: native }
  expect(textOf((await ask(new TypeError('Failed to fetch'))).events)).toBe('native')
  await ask(answer(delta('a'), new TypeError('network error')))
  await ask(Response.json({ msg: 'Too long' }, { status: 400 }))
  // The one call is from the first question. The second answer had already delivered 'a', and the
  // third was a reply from the service, so neither goes out again.
  expect(native).toHaveBeenCalledTimes(1)
})

test('after an abort nothing is told, and a silent connection is given up', async () => {
  vi.useFakeTimers()
  const handlers = {
    onEvent: vi.fn<() => void>(),
    onFinish: vi.fn<() => void>(),
    onError: vi.fn<(text: string) => void>(),
  }
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) =>
    Promise.resolve(
      new Response(
        new ReadableStream({
          // Nothing is ever sent or closed here; the stream ends only when the request's signal
          // fires.
          start: (stream) => signal?.addEventListener('abort', () => stream.error(signal.reason)),
        }),
        { headers: { 'Content-Type': 'text/event-stream' } },
      ),
    ),
  )
  const aborted = streamChat({ message: 'Hi' }, handlers)
  aborted.abort()
  await aborted.finished
  expect(handlers.onError).not.toHaveBeenCalled()

  const silent = streamChat({ message: 'Hi' }, handlers)
  // A minute without data is enough to give up. The async variant also lets pending promises run
  // between the timers.
  await vi.advanceTimersByTimeAsync(60_000)
  await silent.finished
  // Exactly one call in total, so the aborted question has still told nothing.
  expect(handlers.onError.mock.calls).toEqual([[LOST()]])
  expect(chatErrorText(new Error('x'))).toBe($tr('index_assistant_pages_text63'))
  vi.useRealTimers()
})
