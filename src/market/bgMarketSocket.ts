import { envConfig } from '@/api/environment'
import { isPlainObject } from '@/api/reply'
import { onOnline } from '@/platform/network'
import { steadyNow } from '@/platform/steadyClock'
import { BG_GRANULARITIES } from './interval'

export interface BgMarketTarget {
  /** Such as BTCUSDT. */
  symbol: string
  /** As Bitget writes it, such as 1H. */
  granularity: string
}

/** A message for one target: the last closed candle and the one in progress. */
export interface BgMarketCandleItem {
  bar?: unknown
  forming?: unknown
}

export interface BgMarketHandlers {
  onCandle: (item: BgMarketCandleItem) => void
  onOpen?: () => void
  /** The connection was lost. It reconnects by itself. */
  onClose?: () => void
}

interface Subscription {
  key: string
  target: BgMarketTarget
  handlers: BgMarketHandlers
}

const MAX_TARGETS = 8
/** Changes of targets are collected for this long, so that a switch reconnects only once. */
const SETTLE_MS = 200
const IDLE_CHECK_MS = 15_000
const IDLE_AFTER_MS = 75_000
const MAX_DELAY_MS = 15_000
const MAX_FAILURES = 5
/** In ms. If a connection ends sooner, the next attempt waits. */
const SHORT_LIFE_MS = 5000

const keyOf = (symbol: unknown, granularity: unknown) =>
  `${String(symbol ?? '').toUpperCase()}|${String(granularity)}`

const isValid = ({ symbol, granularity }: BgMarketTarget) =>
  /^[A-Z0-9]{1,20}$/.test(symbol) && BG_GRANULARITIES.includes(granularity)

/** The subscription is part of the address; the client never sends messages. */
function addressOf(base: string, targets: readonly BgMarketTarget[]): string {
  const list = (name: keyof BgMarketTarget) => [...new Set(targets.map((target) => target[name]))].join(',')
  return `${base}?symbols=${list('symbol')}&granularities=${list('granularity')}`
}

/** Bitget's live candles: one shared connection, open while anybody is subscribed. */
export class BgMarketSocket {
  readonly #subscriptions = new Set<Subscription>()
  #socket: WebSocket | null = null
  #connectedKeys = ''
  #openedAt = 0
  #lastMessageAt = 0
  #backoffStep = 0
  #failures = 0
  #lastError = ''
  #settleTimer: ReturnType<typeof setTimeout> | undefined
  #reconnectTimer: ReturnType<typeof setTimeout> | undefined
  #idleTimer: ReturnType<typeof setInterval> | undefined

  /** Subscribes until the returned function is called. */
  subscribe(target: BgMarketTarget, handlers: BgMarketHandlers): () => void {
    if (!isValid(target)) {
      console.warn('[bg-ws] 订阅参数全部非法，已忽略', target)
      return () => {}
    }
    const subscription = { key: keyOf(target.symbol, target.granularity), target, handlers }
    this.#subscriptions.add(subscription)
    this.#failures = 0
    this.#settle()
    return () => {
      if (this.#subscriptions.delete(subscription)) this.#settle()
    }
  }

  /** Call it when the network is back: connects at once, even after the last attempt. */
  retryNow(): void {
    if (this.#socket) return
    this.#drop()
    this.#failures = 0
    this.#connect()
  }

  #targets(): BgMarketTarget[] {
    const targets = new Map([...this.#subscriptions].map(({ key, target }) => [key, target]))
    return [...targets.values()].slice(0, MAX_TARGETS)
  }

  #settle(): void {
    clearTimeout(this.#settleTimer)
    this.#settleTimer = setTimeout(() => {
      const keys = this.#targets().map(({ symbol, granularity }) => keyOf(symbol, granularity))
      if (this.#socket && keys.join() === this.#connectedKeys) return
      this.#drop()
      this.#backoffStep = 0
      this.#connect()
    }, SETTLE_MS)
  }

  #connect(): void {
    const targets = this.#targets()
    if (!targets.length) return
    if (!envConfig.bgMarketWsURL) {
      console.warn('[bg-ws] no address: set BG_MARKET_WS_URL, or API_BASE_URL with a host')
      return
    }
    this.#connectedKeys = targets.map(({ symbol, granularity }) => keyOf(symbol, granularity)).join()
    this.#openedAt = 0
    this.#lastError = ''
    try {
      this.#follow(new WebSocket(addressOf(envConfig.bgMarketWsURL, targets)))
    } catch (error) {
      this.#failures++
      console.error('[bg-ws] 创建连接失败', error)
      this.#reconnectLater()
    }
  }

  #follow(socket: WebSocket): void {
    this.#socket = socket
    // Events of a dropped socket are ignored.
    const isCurrent = () => socket === this.#socket
    socket.addEventListener('open', () => isCurrent() && this.#handleOpen())
    socket.addEventListener('message', ({ data }) => isCurrent() && this.#handleMessage(data))
    socket.addEventListener('close', ({ code, reason }) => isCurrent() && this.#handleClose(code, reason))
  }

  #handleOpen(): void {
    this.#openedAt = this.#lastMessageAt = steadyNow()
    this.#failures = 0
    this.#idleTimer = setInterval(() => {
      if (steadyNow() - this.#lastMessageAt > IDLE_AFTER_MS) this.#renew('idle-timeout')
    }, IDLE_CHECK_MS)
    this.#tell((handlers) => handlers.onOpen?.())
  }

  #handleClose(code: number, reason: string): void {
    console.warn(`[bg-ws] 连接关闭 code=${code}`, reason)
    if (!this.#openedAt) this.#failures++
    this.#drop()
    this.#tell((handlers) => handlers.onClose?.())
    this.#reconnectLater()
  }

  #handleMessage(data: unknown): void {
    this.#lastMessageAt = steadyNow()
    const message = readMessage(data)
    if (message.type === 'snapshot' && Array.isArray(message.items)) message.items.forEach(this.#dispatch)
    else if (message.type === 'candle') this.#dispatch(message.item)
    else if (message.type === 'closing') this.#renew('closing')
    else if (message.type === 'error') {
      this.#lastError = String(message.reason ?? '')
      console.warn('[bg-ws] 服务端 error', message.reason, message.msg)
    }
  }

  /** The address lists symbols and granularities separately, so unwanted combinations arrive too. */
  readonly #dispatch = (item: unknown) => {
    if (!isPlainObject(item)) return
    const key = keyOf(item.symbol, item.granularity)
    this.#tell((handlers) => handlers.onCandle(item), key)
  }

  #tell(run: (handlers: BgMarketHandlers) => void, wanted?: string): void {
    for (const { key, handlers } of this.#subscriptions) {
      if (wanted !== undefined && key !== wanted) continue
      try {
        run(handlers)
      } catch (error) {
        // The other listeners still get the message.
        console.error('[bg-ws] 回调失败', error)
      }
    }
  }

  /** Replaces a connection that is dead or about to be closed by the service. */
  #renew(reason: string): void {
    console.info(`[bg-ws] 重连（${reason}）`)
    const livedShortly = steadyNow() - this.#openedAt < SHORT_LIFE_MS
    this.#drop()
    if (livedShortly) this.#reconnectLater()
    else this.#connect()
  }

  #reconnectLater(): void {
    if (this.#reconnectTimer || !this.#subscriptions.size) return
    if (this.#failures >= MAX_FAILURES) {
      console.error(
        `[bg-ws] 连续 ${this.#failures} 次连接失败，已暂停自动重连（参数非法或网络不可达）。` +
          `最后错误：${this.#lastError || '未知'}。重新订阅会再次尝试。`,
      )
      return
    }
    const delay = Math.min(1000 * 2 ** this.#backoffStep++, MAX_DELAY_MS)
    this.#reconnectTimer = setTimeout(() => {
      this.#reconnectTimer = undefined
      this.#connect()
    }, delay)
  }

  #drop(): void {
    const socket = this.#socket
    this.#socket = null
    if (this.#openedAt && steadyNow() - this.#openedAt >= SHORT_LIFE_MS) this.#backoffStep = 0
    clearTimeout(this.#reconnectTimer)
    clearInterval(this.#idleTimer)
    this.#reconnectTimer = undefined
    socket?.close(1000, 'client-rebuild')
  }
}

function readMessage(data: unknown): Record<string, unknown> {
  try {
    const message: unknown = JSON.parse(String(data))
    return isPlainObject(message) ? message : {}
  } catch {
    return {}
  }
}

const bgMarketSocket = new BgMarketSocket()
onOnline(() => bgMarketSocket.retryNow())

export const subscribeBgMarket = (target: BgMarketTarget, handlers: BgMarketHandlers) =>
  bgMarketSocket.subscribe(target, handlers)
