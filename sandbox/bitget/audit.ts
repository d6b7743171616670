/*
 * Keeps a list of user actions per world, newest first, and gives a caller only the entries with
 * their own user id.
 */
import type { Call, Fields } from '../call.ts'
import { worldState } from '../world.ts'

interface Entry extends Fields {
  audit_id: string
  userId: string
  occurred_at_ms: number
  target_id: string
}

const entries = worldState<Entry[]>(() => [])

/** Remembers what a user did, for the activity log. */
export function record(
  call: Call,
  action: string,
  targetType: string,
  targetId: string,
  detail: Fields = {},
) {
  const all = entries(call.world)
  // The length is read before the insertion, so the first entry gets "1". Ids stay unique as long
  // as entries are not removed.
  all.unshift({
    audit_id: String(all.length + 1),
    userId: call.user.id,
    occurred_at_ms: Date.now(),
    action,
    target_type: targetType,
    target_id: targetId,
    actor: call.user.nickname,
    actor_kind: 'user',
    result: 'ok',
    reason: '',
    detail,
  })
}

export const entriesOf = (call: Call) => entries(call.world).filter((entry) => entry.userId === call.user.id)
