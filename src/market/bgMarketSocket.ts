import { envConfig } from '@/api/environment'
import { isPlainObject } from '@/api/reply'
import { onOnline } from '@/platform/network'
import { BG_GRANULARITIES } from './interval'

export interface BgMarketTarget {
  /** Such as BTCUSDT. */
  symbol: string
  /** As Bitget writes it, such as 1H. */
  granularity: string
}

/** What the stream says of one target: a candle that has closed, and the one in progress. */
export interface BgMarketCandleItem {
  bar?: unknown
  forming?: unknown
}

export interface BgMarketHandlers {
  onCandle: (item: BgMarketCandleItem) => void
  onOpen?: () => void
  /** The connection is lost, and comes back by itself. */
  onClose?: () => void
}

interface Subscription {
  key: string
  target: BgMarketTarget
  handlers: BgMarketHandlers
}

const MOST_TARGETS = 8
/** Who leaves one target for another changes the connection once. */
const SETTLE = 200
const IDLE_CHECK = 15_000
const IDLE_AFTER = 75_000
const LONGEST_DELAY = 15_000
const MOST_FAILURES = 5
/** A connection that ends sooner was none: the next attempt waits longer. */
const SHORT_LIFE = 5000

const keyOf = (symbol: unknown, granularity: unknown) =>
  `${String(symbol ?? '').toUpperCase()}|${String(granularity)}`

const isValid = ({ symbol, granularity }: BgMarketTarget) =>
  /^[A-Z0-9]{1,20}$/.test(symbol) && BG_GRANULARITIES.includes(granularity)

/** The address alone says what is wanted; the client never sends anything. */
function addressOf(base: string, targets: readonly BgMarketTarget[]): string {
  const list = (name: keyof BgMarketTarget) => [...new Set(targets.map((target) => target[name]))].join(',')
  return `${base}?symbols=${list('symbol')}&granularities=${list('granularity')}`
}

/** The live candles of Bitget: one connection for everybody, as long as somebody listens. */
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

  /** Listens until the returned function is called. */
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

  /** To be called when the network is back: nobody waits then for the next attempt, or has given up for good. */
  retryNow(): void {
    if (this.#socket) return
    this.#drop()
    this.#failures = 0
    this.#connect()
  }

  #targets(): BgMarketTarget[] {
    const targets = new Map([...this.#subscriptions].map(({ key, target }) => [key, target]))
    return [...targets.values()].slice(0, MOST_TARGETS)
  }

  #settle(): void {
    clearTimeout(this.#settleTimer)
    this.#settleTimer = setTimeout(() => {
      const keys = this.#targets().map(({ symbol, granularity }) => keyOf(symbol, granularity))
      if (this.#socket && keys.join() === this.#connectedKeys) return
      this.#drop()
      this.#backoffStep = 0
      this.#connect()
    }, SETTLE)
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
    // What a dropped socket still reports does not count.
    const isCurrent = () => socket === this.#socket
    socket.addEventListener('open', () => isCurrent() && this.#handleOpen())
    socket.addEventListener('message', ({ data }) => isCurrent() && this.#handleMessage(data))
    socket.addEventListener('close', ({ code, reason }) => isCurrent() && this.#handleClose(code, reason))
  }

  #handleOpen(): void {
    this.#openedAt = this.#lastMessageAt = Date.now()
    this.#failures = 0
    this.#idleTimer = setInterval(() => {
      if (Date.now() - this.#lastMessageAt > IDLE_AFTER) this.#renew('idle-timeout')
    }, IDLE_CHECK)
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
    this.#lastMessageAt = Date.now()
    const message = readMessage(data)
    if (message.type === 'snapshot' && Array.isArray(message.items)) message.items.forEach(this.#dispatch)
    else if (message.type === 'candle') this.#dispatch(message.item)
    else if (message.type === 'closing') this.#renew('closing')
    else if (message.type === 'error') {
      this.#lastError = String(message.reason ?? '')
      console.warn('[bg-ws] 服务端 error', message.reason, message.msg)
    }
  }

  /** The address names symbols and granularities, not pairs of them: what nobody asked for comes too. */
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
        // One listener that throws does not keep the others from hearing.
        console.error('[bg-ws] 回调失败', error)
      }
    }
  }

  /** The connection has served its time or is dead: another one takes its place at once. */
  #renew(reason: string): void {
    console.info(`[bg-ws] 重连（${reason}）`)
    const livedShortly = Date.now() - this.#openedAt < SHORT_LIFE
    this.#drop()
    if (livedShortly) this.#reconnectLater()
    else this.#connect()
  }

  #reconnectLater(): void {
    if (this.#reconnectTimer || !this.#subscriptions.size) return
    if (this.#failures >= MOST_FAILURES) {
      console.error(
        `[bg-ws] 连续 ${this.#failures} 次连接失败，已暂停自动重连（参数非法或网络不可达）。` +
          `最后错误：${this.#lastError || '未知'}。重新订阅会再次尝试。`,
      )
      return
    }
    const delay = Math.min(1000 * 2 ** this.#backoffStep++, LONGEST_DELAY)
    this.#reconnectTimer = setTimeout(() => {
      this.#reconnectTimer = undefined
      this.#connect()
    }, delay)
  }

  #drop(): void {
    const socket = this.#socket
    this.#socket = null
    if (this.#openedAt && Date.now() - this.#openedAt >= SHORT_LIFE) this.#backoffStep = 0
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
