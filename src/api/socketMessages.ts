import { hasValue, isPlainObject } from './reply'

export interface SocketMessage {
  /** "subscribe", "unsubscribe", "pong", or a command of the service's. */
  cmd: string
  /** For the first two: a channel, a list of them, or a record with `channel` or `channels`. */
  data?: unknown
  requestId?: number | string
}

export type SocketEventKind = 'ticker' | 'kline' | 'message' | 'ack' | 'status' | 'error'

export interface SocketEvent {
  cmd: SocketEventKind
  data: unknown
  channel?: string
  requestId?: unknown
  /** The whole message as it came. */
  raw?: unknown
}

export function toFrame({ cmd, data, requestId }: SocketMessage): object {
  if (cmd === 'pong') return { type: 'pong' }
  if (cmd !== 'subscribe' && cmd !== 'unsubscribe') return { cmd, data, requestId }
  const named = isPlainObject(data) ? (Array.isArray(data.channels) ? data.channels : data.channel) : data
  return { method: cmd.toUpperCase(), params: channelNames([named].flat()), id: requestId }
}

export const channelNames = (names: unknown[]) =>
  names.map((name) => String(name ?? '').trim()).filter((name) => name !== '')

export const isPing = (frame: unknown) => isPlainObject(frame) && frame.type === 'ping'

export function toEvent(frame: unknown): SocketEvent {
  if (!isPlainObject(frame)) return { cmd: 'message', data: frame, raw: frame }
  if (isPing(frame)) return { cmd: 'message', data: frame, raw: frame }
  if ('result' in frame) return { cmd: 'ack', data: frame, requestId: frame.id, raw: frame }
  if (!hasValue(frame.channel)) return { cmd: kindOf(frame, ''), data: frame, raw: frame }
  const channel = String(frame.channel).trim()
  return { cmd: kindOf(frame.data, channel), data: frame.data, channel, raw: frame }
}

/** Market channels are known by their names, a message without a channel by the event that it names. */
function kindOf(payload: unknown, channel: string): SocketEventKind {
  const { type, e, event } = isPlainObject(payload) ? payload : {}
  if (type === 'ping') return 'status'
  if (channel.includes('@ticker')) return 'ticker'
  if (channel.includes('@kline_')) return 'kline'
  const name = String(e || event || '')
    .trim()
    .toLowerCase()
  if (name === 'ticker') return 'ticker'
  return name === 'kline' || name === 'candlestick' ? 'kline' : 'message'
}

/** The socket takes its login from the address, because browsers don't allow headers on a socket. */
export function withToken(address: string, token: string): string {
  if (!token || /[?&]token=/.test(address)) return address
  return `${address}${address.includes('?') ? '&' : '?'}token=${encodeURIComponent(token)}`
}
