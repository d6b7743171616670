import { Refusal, type Call } from '../call.ts'
import { post } from '../router.ts'

const KINDS = ['page_view', 'page_leave', 'click', 'custom', 'app']
const MAX_BATCH = 100

/** What the app records about its use is checked and forgotten. */
function takeEvents({ body }: Call) {
  const events = Array.isArray(body.events) ? body.events : []
  const valid = events.every((event) => KINDS.includes(event?.event_type) && event.event_name)
  if (!events.length || events.length > MAX_BATCH || !valid) {
    throw new Refusal(['事件格式错误', 'Malformed events'], { status: 400 })
  }
  return { accepted: events.length }
}

export const appCalls = [post('/api/v1/track/events', 'optional', takeEvents)]
