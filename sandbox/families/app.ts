/*
 * Accepts batches of usage events and answers the app's question whether there is an update.
 * Nothing is stored; the update depends on the world's scenario alone.
 */
import { Refusal, type Call } from '../call.ts'
import { get, post } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'

const KINDS = ['page_view', 'page_leave', 'click', 'custom', 'app']
const MAX_BATCH = 100

/** Usage events are checked and then dropped. */
function takeEvents({ body }: Call) {
  const events = Array.isArray(body.events) ? body.events : []
  // One bad event spoils the whole batch. `every` is true for an empty list, which is why the
  // length is checked separately below.
  const valid = events.every((event) => KINDS.includes(event?.event_type) && event.event_name)
  if (!events.length || events.length > MAX_BATCH || !valid) {
    throw new Refusal(['事件格式错误', 'Malformed events'], { status: 400 })
  }
  return { accepted: events.length }
}

/** The version that the update scenario offers. */
const NEXT = { version: '1.3.0', version_code: 1300 }

const NOTES = [
  '<p>本次更新</p><ul><li>K 线图更流畅</li><li>首页加载更快</li></ul>',
  '<p>What is new</p><ul><li>Smoother charts</li><li>A faster home page</li></ul>',
] as const

/**
 * Any scenario value other than 'none' offers `NEXT`, and 'forced' also makes the update
 * compulsory.
 */
function checkUpdate(call: Call) {
  const { update } = scenarioOf(call.world)
  if (update === 'none') return { has_update: false }
  return {
    has_update: true,
    force_update: update === 'forced',
    ...NEXT,
    download_url: 'https://sandbox.invalid/torvane/download',
    description: call.say(NOTES),
  }
}

export const appCalls = [
  post('/api/v1/track/events', 'optional', takeEvents),
  get('/api/v1/app/check-update', 'none', checkUpdate),
]
