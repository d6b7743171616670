import { isMissing } from '@/api/failure'
import type { Standing } from '@/strategy/own/openPositions'
import { sumPnl } from '@/strategy/record/openPnl'
import { lookAtAccounts } from '../accounts'
import { obstacleOn } from '../obstacles'
import { isInstanceBusy } from './busyInstances'
import { isBeingClosed } from './closing'
import { fetchInstance, type BitgetInstance } from './instance'
import { fetchInstancePositions, leftText, type InstancePositions } from './instancePositions'

/** What an instance is doing and holds. `note` gets its record. */
export async function fetchInstanceStanding(
  id: string,
  note: (now: BitgetInstance) => void,
): Promise<Standing> {
  const [instance] = await Promise.all([
    fetchInstance(id).catch((error: unknown) => {
      if (isMissing(error)) return null
      throw error
    }),
    lookAtAccounts(),
  ])
  if (instance === undefined) throw new Error('no instance')
  if (instance === null || instance.status === 'created') return { runs: false, positions: [] }
  note(instance)
  const { status, credentialId } = instance
  const held = await fetchInstancePositions(instance, { live: true }).catch(() => null)
  const obstacle = obstacleOn(credentialId)
  const isLeftBehind = held?.own.length === 0 && Boolean(held.left?.length)
  const canClose = !obstacle && held !== null && held.own.length > 0
  return {
    runs: status === 'enabled',
    positions: canClose ? held.own : held && knownPositions(held),
    exits: held?.exits,
    // The books say of the others only what they stood at before.
    pnl: held && (canClose || held.left?.length === 0) ? sumPnl(held.own) : null,
    more: canClose ? leftText(held.left) : '',
    obstacle: obstacle ? 'bg_open_no_account' : isLeftBehind ? 'bg_open_left' : undefined,
    isUnsure: obstacle === 'unbound' || isLeftBehind,
    isByBooks: held?.isByBooks,
    // The answer may also be on its way, or being looked for. Until then, another tap would do nothing.
    isClosing: isBeingClosed(instance) || isInstanceBusy(id, 'close'),
  }
}

/** What an instance leaves behind if it goes on with another account. */
export async function fetchLeftBehind(instance: BitgetInstance): Promise<Standing> {
  const isNew = instance.status === 'created'
  const positions = isNew ? [] : knownPositions(await fetchInstancePositions(instance, { live: true }))
  return { runs: false, positions }
}

/** Null if none is known, but there may be some. */
function knownPositions({ own, left, unread, unattributed }: InstancePositions) {
  const positions = [...own, ...(left ?? [])]
  // A position that names no strategy may belong to this instance, or to the user.
  const isComplete = !unattributed && unread.length === 0 && left !== null
  return isComplete || positions.length > 0 ? positions : null
}
