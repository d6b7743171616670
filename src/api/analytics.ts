import type { Directive } from 'vue'
import { pages } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { APP_VERSION, getPlatformName } from '@/platform/system'
import { envConfig } from './environment'
import { getToken } from './session'

export type TrackParams = Record<string, unknown>

interface PlainEvent {
  event_type: 'page_view' | 'page_leave' | 'click' | 'custom' | 'app'
  event_name: string
  page: string
  params?: TrackParams
  duration_ms?: number
}

interface AnalyticsEvent extends PlainEvent {
  platform: string
  app_version: string
  device_id: string
  session_id: string
  client_ts: number
}

const QUEUE_LIMIT = 300
const BATCH = 50
const FLUSH_FROM = 15
const FLUSH_EVERY = 8000
const TIMEOUT = 8000
const SESSION_GAP = 30 * 60_000

/** Events that the service hasn't taken yet, the oldest first. */
let queue: AnalyticsEvent[] = []
let sending = false
let deviceId = ''

/** Records what the user does. It never fails, and nobody has to wait for it. */
export function trackEvent(event: PlainEvent): void {
  const common = {
    platform: getPlatformName(),
    app_version: APP_VERSION,
    device_id: getAnalyticsDeviceId(),
    session_id: touchSession(),
    client_ts: Date.now(),
  }
  queue = [...queue, { ...event, ...common }].slice(-QUEUE_LIMIT)
  if (queue.length >= FLUSH_FROM) void flushTrackEvents()
}

export function trackPageView(path: string, params?: TrackParams): void {
  if (path) trackEvent({ event_type: 'page_view', event_name: path, page: path, params })
}

export function trackPageLeave(path: string, duration: number): void {
  const duration_ms = Math.max(0, Math.round(duration))
  if (path) trackEvent({ event_type: 'page_leave', event_name: path, page: path, duration_ms })
}

const track = (event_type: PlainEvent['event_type']) => (name: string, params?: TrackParams) => {
  if (name) trackEvent({ event_type, event_name: name, page: pages.value.at(-1)?.path ?? '', params })
}

export const trackClick = track('click')
export const trackCustom = track('custom')
export const trackAppEvent = track('app')

/** Sends one batch. Whatever the service doesn't take stays for the next time. */
export async function flushTrackEvents(): Promise<void> {
  if (sending || !queue.length || !envConfig.baseURL) return
  sending = true
  const batch = queue.slice(0, BATCH)
  const token = getToken()
  try {
    const reply = await fetch(`${envConfig.baseURL}/api/v1/track/events`, {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        ...(token && { Authorization: `Bearer ${token}`, token }),
      },
      body: JSON.stringify({ events: batch }),
      // The last events get through even if the app is being closed.
      keepalive: true,
      signal: AbortSignal.timeout(TIMEOUT),
    })
    // The oldest may have dropped out of the queue in the meantime, so exactly what was sent is removed.
    if (reply.ok) queue = queue.filter((event) => !batch.includes(event))
  } catch {
    // No network: they wait.
  } finally {
    sending = false
  }
}

let started = false

export function startAnalytics(): void {
  if (started) return
  started = true
  touchSession()
  setInterval(() => void flushTrackEvents(), FLUSH_EVERY)
}

/** Not the device id that other calls have in their headers. */
function getAnalyticsDeviceId(): string {
  deviceId ||= storage.text('analytics_device_id')
  if (!deviceId) {
    deviceId = makeTrackId()
    storage.set('analytics_device_id', deviceId)
  }
  return deviceId
}

/** A session goes on with every event, and ends after half an hour without one. */
function touchSession(): string {
  const kept = storage.get('analytics_session') as { id?: string; ts?: number } | undefined
  const ts = Date.now()
  const id = kept?.id && kept.ts && ts - kept.ts <= SESSION_GAP ? kept.id : makeTrackId()
  storage.set('analytics_session', { id, ts })
  return id
}

const fragment = () => Math.random().toString(36).slice(2, 10)
const makeTrackId = () => Date.now().toString(36) + fragment() + fragment()

type TrackValue = string | { event?: string; name?: string; params?: TrackParams }

/** `v-track="'name'"` records a tap before the element's own handlers run. */
export const vTrack: Directive<HTMLElement, TrackValue> = {
  mounted(element, { value }) {
    if (!value) return
    const { event, name, params } = typeof value === 'string' ? { event: value } : value
    element.addEventListener('click', () => trackClick(event || name || 'click', params), { capture: true })
  },
}

declare module 'vue' {
  interface GlobalDirectives {
    vTrack: typeof vTrack
  }
}
