import { $tr } from '@/locale'
import { getShell } from '@/platform/shell'
import { client, type Id } from './client'
import { failureText, NetworkError } from './failure'
import { compactBody, isPlainObject } from './reply'

/** A piece of an answer, or some news about it; `event` says which. */
export type ChatStreamEvent = Record<string, unknown>

export interface ChatStreamHandlers {
  onEvent(event: ChatStreamEvent): void
  /** The answer is complete. */
  onFinish(): void
  /** The answer isn't complete; `text` is for the user. */
  onError(text: string): void
}

export interface ChatStreamHandle {
  /** After this, no listener is called. */
  abort(): void
  /** Resolves when every listener has been called. */
  finished: Promise<void>
}

/** In ms. How long an answer may pause. */
const PATIENCE = 60_000
const BLANK_LINE = /\r?\n\r?\n/

/** Asks the assistant. The answer arrives in pieces, and ends with either `onFinish` or `onError`, unless aborted. */
export function streamChat(
  question: { message: string; conversation_id?: Id | null },
  handlers: ChatStreamHandlers,
): ChatStreamHandle {
  const connection = new AbortController()
  const { signal } = connection
  let isAborted = false
  let hasBegun = false
  const tell = (event: ChatStreamEvent) => {
    hasBegun = true
    if (!isAborted) handlers.onEvent(event)
  }

  async function receive(send?: typeof fetch): Promise<void> {
    const patience = watchPauses(() => connection.abort())
    try {
      const body = compactBody({ ...question, conversation_id: question.conversation_id || null })
      const reply = await client.stream('/api/v1/ai/chat', body, { auth: true, signal, send })
      if (!(reply instanceof ReadableStream)) throw new Error('no stream')
      await readEvents(reply, tell, patience.renew)
    } finally {
      patience.end()
    }
  }

  async function run(): Promise<void> {
    try {
      await receive().catch((error: unknown) => {
        const other = getShell()?.fetch
        // A question is sent again only if nothing has come back yet.
        if (!other || hasBegun || signal.aborted || !(error instanceof NetworkError)) throw error
        return receive(other)
      })
      if (!isAborted) handlers.onFinish()
    } catch (error) {
      if (!isAborted) handlers.onError(chatErrorText(error))
    }
  }

  const aborted = new Promise<void>((resolve) =>
    signal.addEventListener('abort', () => isAborted && resolve()),
  )
  return {
    abort() {
      isAborted = true
      connection.abort()
    },
    finished: Promise.race([run(), aborted]),
  }
}

/** What to tell the user about an answer that failed. */
export function chatErrorText(error: unknown): string {
  // When a stream breaks off, it rejects with the browser's own error.
  const isBroken =
    error instanceof NetworkError || error instanceof TypeError || error instanceof DOMException
  return isBroken ? $tr('index_assistant_pages_text78') : failureText(error, 'index_assistant_pages_text63')
}

async function readEvents(
  stream: ReadableStream<Uint8Array>,
  tell: (event: ChatStreamEvent) => void,
  onPiece: () => void,
): Promise<void> {
  const reader = stream.getReader()
  const decoder = new TextDecoder()
  let rest = ''
  for (;;) {
    const { done, value } = await reader.read()
    onPiece()
    rest = parseSseEvents(rest + decoder.decode(value, { stream: !done }), tell)
    if (!done) continue
    parseSseEvents(`${rest}\n\n`, tell)
    return
  }
}

/** Reports the events of all complete blocks, and returns the rest of the text. */
export function parseSseEvents(text: string, tell: (event: ChatStreamEvent) => void): string {
  const blocks = text.split(BLANK_LINE)
  const rest = blocks.pop() ?? ''
  for (const block of blocks) {
    const data = dataOf(block)
    try {
      const event: unknown = data && JSON.parse(data)
      if (isPlainObject(event)) tell(event)
    } catch {
      // The parser's own message would quote the answer.
      console.warn('parseSseEvents failed')
    }
  }
  return rest
}

const dataOf = (block: string) =>
  block
    .split(/\r?\n/)
    .filter((line) => line.startsWith('data:'))
    .map((line) => line.slice(5).trim())
    .filter(Boolean)
    .join('\n')

function watchPauses(giveUp: () => void) {
  let timer = setTimeout(giveUp, PATIENCE)
  return {
    renew() {
      clearTimeout(timer)
      timer = setTimeout(giveUp, PATIENCE)
    },
    end: () => clearTimeout(timer),
  }
}
