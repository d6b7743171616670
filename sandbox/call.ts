import type { World } from './world.ts'

/** A text in both languages of the service: Chinese, English. */
export type Text = readonly [zh: string, en: string]

export interface SandboxRequest {
  method: string
  /** Path and query, as on the request line. */
  url: string
  /** Names in lower case. */
  headers?: Record<string, string | undefined>
  body?: string | Uint8Array
}

export interface SandboxReply {
  status: number
  headers: Record<string, string>
  body: string | Uint8Array | AsyncIterable<string>
}

export type Fields = Record<string, unknown>

export interface Account {
  id: string
  /** With its country: "+8613800138000". */
  phone: string
  email: string
  /** Salt and scrypt hash; empty if the user has no password. */
  password: string
  nickname: string
  avatar_url: string
  wechat_id: string
  invite_code: string
  invited_by: string
  notify_email: string
  notify_trade_enabled: boolean
  notify_trade_email_open_enabled: boolean
  notify_trade_email_close_enabled: boolean
  strategy_guide_completed: boolean
  wearing_frame_id: number | null
  wearing_frame_url: string
  current_venue: string | null
  created_at: string
}

/** What a handler gets: the parsed request, with its login checked, and its world. */
export interface Call {
  world: World
  request: SandboxRequest
  path: string
  /** The values of the path's `{name}` segments, decoded. */
  params: Record<string, string>
  query: URLSearchParams
  /** The JSON body; an empty record if there is none. */
  body: Fields
  english: boolean
  /** Returns a text in the language of the request. */
  say: (text: Text) => string
  /** The signed-in account. If nobody is signed in, `user` throws and `visitor` is null. */
  user: Account
  visitor: Account | null
}

export interface RefusalOptions {
  code?: number
  status?: number
  /** Goes into the reply next to `code` and `msg`. */
  extra?: Fields
}

/** A handler throws this to refuse a call. It becomes the reply's `code` and `msg`. */
export class Refusal extends Error {
  readonly text: Text
  readonly code: number
  readonly status: number
  readonly extra: Fields

  constructor(text: Text, { code = 400, status = 200, extra = {} }: RefusalOptions = {}) {
    super(text[1])
    this.text = text
    this.code = code
    this.status = status
    this.extra = extra
  }
}

export const notFound = (what: Text = ['内容不存在', 'Not found']) => new Refusal(what, { code: 404 })

/** A reply without the JSON envelope: a picture, a stream, a page. */
export class RawReply {
  readonly reply: SandboxReply

  constructor(
    type: string,
    body: SandboxReply['body'],
    { status = 200, headers = {} as Record<string, string> } = {},
  ) {
    this.reply = { status, headers: { 'content-type': type, ...headers }, body }
  }
}

/** Data with further members next to it in the envelope. */
export class WithMore {
  readonly name: string = 'data'
  readonly data: unknown
  readonly more: Fields

  constructor(data: unknown, more: Fields) {
    this.data = data
    this.more = more
  }
}

/** Data that comes as `result`, not as `data`. */
export class InResult extends WithMore {
  override readonly name = 'result'

  constructor(data: unknown) {
    super(data, {})
  }
}
