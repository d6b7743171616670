/*
 * Tests the event queue, the session and the `v-track` directive against a mocked `fetch`. Each
 * test sets `reply`, records events and then reads from the mock's calls which events went out
 * together.
 */
import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'

type Analytics = typeof import('./analytics')

let analytics: Analytics
/**
 * The mock looks this up at every call, so a test changes the service's answer by assigning a new
 * function.
 */
let reply: () => Promise<{ ok: boolean }>
const fetchMock = vi.fn<(url: string, request: RequestInit) => ReturnType<typeof reply>>(() => reply())
const batches = () =>
  fetchMock.mock.calls.map(([, { body }]) =>
    (JSON.parse(String(body)).events as { event_name: string }[]).map((event) => event.event_name),
  )
const record = (from: number, to: number) => {
  for (let i = from; i <= to; i++) analytics.trackCustom(`e${i}`)
}

/** The sending that the recording has started is over. */
async function settled() {
  // A timer runs after the waiting promise callbacks, so `sending` is false again by then.
  // Otherwise the next flush would return without sending.
  await new Promise((resolve) => setTimeout(resolve))
  fetchMock.mockClear()
}

beforeEach(async () => {
  // The queue and the `sending` mark are module variables; a fresh import keeps one test's events
  // out of the next.
  vi.resetModules()
  analytics = await import('./analytics')
  reply = async () => ({ ok: true })
  fetchMock.mockClear()
  vi.stubGlobal('fetch', fetchMock)
})

test('the fifteenth event sends all of them', () => {
  record(1, 14)
  expect(fetchMock).not.toHaveBeenCalled()
  record(15, 15)
  expect(batches()).toEqual([expect.arrayContaining(['e1', 'e15'])])
})

test('events that the service refuses go again, in batches of at most 50', async () => {
  reply = async () => ({ ok: false })
  // The fifteenth event starts a sending, and the later ones find it under way. It is refused, so
  // all 120 stay queued. Of the four flushes below, the last finds an empty queue and sends
  // nothing.
  record(1, 120)
  await settled()

  reply = async () => ({ ok: true })
  for (let i = 0; i < 4; i++) await analytics.flushTrackEvents()
  expect(batches().map((batch) => [batch[0], batch.length])).toEqual([
    ['e1', 50],
    ['e51', 50],
    ['e101', 20],
  ])
})

test('a sent batch takes out what was sent, also when the oldest fell out of the full queue meanwhile', async () => {
  reply = () => Promise.reject(new Error('no network'))
  record(1, 290)
  await settled()

  let accept: ((reply: { ok: boolean }) => void) | undefined
  reply = () => new Promise((resolve) => (accept = resolve))
  const sent = analytics.flushTrackEvents()
  // These 40 events make 330, so e1 to e30 fall out of the queue of 300 while e1 to e50 are on
  // their way. Removing the first 50 by position would make the next batch start at e81 instead of
  // e51.
  record(291, 330)
  accept?.({ ok: true })
  await sent
  void analytics.flushTrackEvents()
  expect(batches().map((batch) => batch[0])).toEqual(['e1', 'e51'])
})

// The two rows lie on either side of the 30-minute gap. In both, the stored time moves forward.
test.each([
  [29, true],
  [31, false],
])('after %i minutes without an event the session is the same: %s', async (minutes, same) => {
  const kept = { id: 'kept', ts: Date.now() - minutes * 60_000 }
  storage.set('analytics_session', kept)
  analytics.trackAppEvent('app_show')
  const session = storage.get('analytics_session') as typeof kept
  expect(session.id === 'kept').toBe(same)
  expect(session.ts).toBeGreaterThan(kept.ts)
})

// The button's own handler flushes at once. Had it run before the recording, the queue would have
// been empty and `fetch` not called.
test('v-track records a tap before the element acts on it', async () => {
  const button = mount(
    {
      template: `<button v-track="{ params: { id: 1 } }" @click="act" />`,
      methods: { act: () => void analytics.flushTrackEvents() },
    },
    { global: { directives: { track: analytics.vTrack } } },
  )
  await button.trigger('click')
  expect(JSON.parse(String(fetchMock.mock.lastCall?.[1].body)).events).toMatchObject([
    { event_type: 'click', event_name: 'click', page: '', params: { id: 1 } },
  ])
})
