import { onOnline } from '@/platform/network'
import { steadyNow } from '@/platform/steadyClock'
import { envConfig } from './environment'
import { getToken } from './session'
import { SocketListeners, type SocketListener } from './socketListeners'
import {
  channelNames,
  isPing,
  toEvent,
  toFrame,
  withToken,
  type SocketEventKind,
  type SocketMessage,
} from './socketMessages'

/** In ms. Browsers themselves wait for minutes if a connection doesn't come about. */
const CONNECT_PATIENCE = 60_000
const STALE_CHECK = 10_000
const STALE_AFTER = 30_000
const LONGEST_DELAY = 30_000
const MAX_JITTER = 500
/** In ms. A connection outlives the change from one page to the next. */
const IDLE_AFTER = 5000

/** Close codes: the usual one, and our own for a connection that is being replaced. */
const DONE = 1000
const REPLACED = 4000

let lastRequestId = 0

/**
 * The app's one live connection. It opens when somebody subscribes to a channel or sends something, reconnects by
 * itself while it is needed, and closes when it no longer is. Its address contains the login token, so neither the
 * address nor a browser event that carries it may reach a log or a listener.
 */
export class AppSocketClient {
  #state: 'idle' | 'connecting' | 'open' | 'closed' = 'idle'
  #socket: WebSocket | null = null
  #waiting: { resolve: () => void; reject: (error: Error) => void }[] = []
  #reconnectTimer: ReturnType<typeof setTimeout> | undefined
  #connectTimer: ReturnType<typeof setTimeout> | undefined
  #staleTimer: ReturnType<typeof setInterval> | undefined
  #idleTimer: ReturnType<typeof setTimeout> | undefined
  #reconnectAttempts = 0
  #lastMessageAt = 0
  /** Closed on purpose: it opens again only when somebody needs it again. */
  #manualClose = false
  #connectedWithToken = false

  readonly #commandListeners = new SocketListeners()
  readonly #channelListeners = new SocketListeners()
  /** How many subscribers each channel has, in the order of the first subscriptions. */
  readonly #activeChannels = new Map<string, number>()
  #pendingMessages: SocketMessage[] = []

  onCommand(kind: SocketEventKind, listener: SocketListener): () => void {
    return this.#commandListeners.add(kind, listener)
  }

  onChannel(channel: string, listener: SocketListener): () => void {
    return this.#channelListeners.add(channel, listener)
  }

  /** Subscribes to a channel until the returned function is called. */
  subscribeChannel(name: string, listener?: SocketListener): () => void {
    const channel = name.trim()
    if (!channel) return () => {}
    const count = this.#activeChannels.get(channel) ?? 0
    this.#activeChannels.set(channel, count + 1)
    const stopListening = listener && this.onChannel(channel, listener)
    if (!count) {
      if (this.#state === 'open') this.send({ cmd: 'subscribe', data: channel })
      else this.#connect()
    }

    let held = true
    return () => {
      if (!held) return
      held = false
      stopListening?.()
      this.#release(channel)
    }
  }

  subscribeChannels(names: string[]): () => void {
    const releases = [...new Set(channelNames(names))].map((name) => this.subscribeChannel(name))
    return () => releases.forEach((release) => release())
  }

  /** Sends at once, or as soon as the connection is open. */
  send(message: SocketMessage): void {
    const numbered = { ...message, requestId: message.requestId ?? ++lastRequestId }
    if (this.#state === 'open' && this.#transmit(toFrame(numbered))) return
    this.#pendingMessages.push(numbered)
    if (this.#state === 'open') {
      this.#tellError('send', 'the connection is gone')
      this.forceReconnect('send-failed')
    } else {
      this.#connect()
    }
  }

  /** Resolves when the connection is open, rejects when the attempt fails. */
  ensureConnected(): Promise<void> {
    this.#connect()
    return new Promise((resolve, reject) => {
      if (this.#state === 'open') resolve()
      else if (this.#state === 'connecting') this.#waiting.push({ resolve, reject })
      else reject(new Error('no connection'))
    })
  }

  /** Call it when somebody has signed in: a connection without a login gets no notices. */
  syncToken(): void {
    if ((getToken().trim() !== '') === this.#connectedWithToken) return
    this.#manualClose = false
    this.forceReconnect('token-changed')
  }

  forceReconnect(reason: string): void {
    if (this.#manualClose) return
    this.#drop(REPLACED, reason)
    this.#scheduleReconnect(reason)
  }

  /** Call it when the network is back, so that nobody has to wait for the next attempt. */
  retryNow(): void {
    if (this.#reconnectTimer) this.#connect()
  }

  /** The subscriptions remain: the next connection renews them. */
  close({ reason = 'manual', clearQueue = false } = {}): void {
    this.#manualClose = true
    // The next user gets a new connection, even for channels that are still subscribed.
    this.#connectedWithToken = false
    if (clearQueue) this.#pendingMessages = []
    this.#drop(DONE, reason)
    this.#tellStatus('closed', { reason })
  }

  #release(channel: string): void {
    const count = this.#activeChannels.get(channel) ?? 0
    if (count > 1) {
      this.#activeChannels.set(channel, count - 1)
      return
    }
    this.#activeChannels.delete(channel)
    if (this.#state === 'open') this.send({ cmd: 'unsubscribe', data: channel })
    if (this.#isNeeded()) return
    clearTimeout(this.#idleTimer)
    this.#idleTimer = setTimeout(() => this.#isNeeded() || this.close({ reason: 'idle' }), IDLE_AFTER)
  }

  #isNeeded(): boolean {
    return this.#activeChannels.size > 0 || this.#pendingMessages.length > 0
  }

  #connect(): void {
    if (this.#state === 'open' || this.#state === 'connecting') return
    if (!envConfig.wsURL) {
      this.#tellError('config', 'no WebSocket address: set WS_BASE_URL, or API_BASE_URL with a host')
      return
    }
    const token = getToken().trim()
    this.#connectedWithToken = token !== ''
    this.#manualClose = false
    this.#stopTimers()
    this.#state = 'connecting'
    this.#connectTimer = setTimeout(() => this.forceReconnect('connect-timeout'), CONNECT_PATIENCE)
    this.#tellStatus('connecting')
    try {
      this.#follow(new WebSocket(withToken(envConfig.wsURL, token)))
    } catch {
      // The browser's own error quotes the address.
      this.#tellError('connect', 'the WebSocket address is not valid')
      this.#drop()
      this.#scheduleReconnect('connect-failed')
    }
  }

  #follow(socket: WebSocket): void {
    this.#socket = socket
    // Anything that a dropped socket still reports is ignored.
    const isCurrent = () => socket === this.#socket
    socket.addEventListener('open', () => isCurrent() && this.#handleOpen())
    socket.addEventListener('message', ({ data }) => isCurrent() && this.#handleMessage(data))
    // Every error is followed by a close, which handles the rest.
    socket.addEventListener('error', () => isCurrent() && this.#tellError('socket', 'the connection failed'))
    socket.addEventListener('close', ({ code }) => isCurrent() && this.#handleClose(code))
  }

  #handleOpen(): void {
    clearTimeout(this.#connectTimer)
    this.#state = 'open'
    this.#reconnectAttempts = 0
    this.#lastMessageAt = steadyNow()
    this.#staleTimer = setInterval(() => this.#checkStale(), STALE_CHECK)
    this.#tellStatus('open')
    if (this.#activeChannels.size) this.send({ cmd: 'subscribe', data: [...this.#activeChannels.keys()] })
    for (const message of this.#pendingMessages.splice(0)) this.send(message)
    for (const { resolve } of this.#waiting.splice(0)) resolve()
  }

  #handleClose(code: number): void {
    console.warn('[ws] close', code)
    const reason = this.#state === 'connecting' ? 'connect-closed' : 'closed'
    this.#drop()
    this.#tellStatus('closed', { reason, code })
    this.#scheduleReconnect(reason)
  }

  #handleMessage(data: unknown): void {
    this.#lastMessageAt = steadyNow()
    let frame = data
    try {
      if (typeof data === 'string') frame = JSON.parse(data)
    } catch {
      this.#tellError('parse', 'a message is not JSON', { raw: data })
      return
    }
    if (!frame) return
    if (isPing(frame)) this.#transmit({ type: 'pong' })
    const event = toEvent(frame)
    if (event.cmd !== 'message') this.#commandListeners.tell(event.cmd, event)
    if (event.channel) this.#channelListeners.tell(event.channel, event)
    this.#commandListeners.tell('message', event)
  }

  /** False if the connection has silently gone. */
  #transmit(frame: object): boolean {
    if (this.#socket?.readyState !== WebSocket.OPEN) return false
    this.#socket.send(JSON.stringify(frame))
    return true
  }

  /** The service pings regularly, so a connection that stays silent is dead. */
  #checkStale(): void {
    const idleMs = steadyNow() - this.#lastMessageAt
    if (idleMs <= STALE_AFTER) return
    this.#tellStatus('stale', { idleMs })
    this.forceReconnect('stale-timeout')
  }

  #scheduleReconnect(reason: string): void {
    if (this.#manualClose || this.#reconnectTimer || !this.#isNeeded()) return
    const attempt = ++this.#reconnectAttempts
    const delay = Math.min(1000 * 2 ** (attempt - 1), LONGEST_DELAY) + Math.floor(Math.random() * MAX_JITTER)
    this.#reconnectTimer = setTimeout(() => this.#connect(), delay)
    this.#tellStatus('reconnecting', { reason, attempt, delay })
  }

  #drop(code?: number, reason?: string): void {
    const socket = this.#socket
    this.#socket = null
    this.#state = 'closed'
    this.#stopTimers()
    for (const { reject } of this.#waiting.splice(0)) reject(new Error('no connection'))
    if (code) socket?.close(code, reason)
  }

  #stopTimers(): void {
    clearTimeout(this.#reconnectTimer)
    clearTimeout(this.#connectTimer)
    clearInterval(this.#staleTimer)
    this.#reconnectTimer = undefined
  }

  #tellStatus(state: string, more: object = {}): void {
    this.#commandListeners.tell('status', { cmd: 'status', data: { state, ...more } })
  }

  #tellError(stage: string, message: string, more: object = {}): void {
    const data = { error: new Error(message), message, stage, ...more }
    this.#commandListeners.tell('error', { cmd: 'error', data })
  }
}

const appSocket = new AppSocketClient()
onOnline(() => appSocket.retryNow())

export const getAppSocket = () => appSocket
export const syncSocketToken = () => appSocket.syncToken()
export const closeAppSocket = (reason = 'manual') => appSocket.close({ reason, clearQueue: true })
