import { isMissing } from '@/api/failure'
import type { Standing } from '@/strategy/own/openPositions'
import { lookAtAccounts } from '../accounts'
import { obstacleOn } from '../obstacles'
import { isBeingClosed } from './closing'
import { fetchInstance } from './instance'
import { fetchInstancePositions, leftText, type InstancePositions } from './instancePositions'

/** What an instance is doing and holds. */
export async function fetchInstanceStanding(id: string): Promise<Standing> {
  const [instance] = await Promise.all([
    fetchInstance(id).catch((error: unknown) => {
      if (isMissing(error)) return null
      throw error
    }),
    lookAtAccounts(),
  ])
  if (instance === undefined) throw new Error('no instance')
  if (instance === null || instance.status === 'created') return { runs: false, positions: [] }
  const { status, credentialId } = instance
  const held = await fetchInstancePositions(instance, { live: true }).catch(() => null)
  const obstacle = obstacleOn(credentialId)
  const isLeftBehind = held?.own.length === 0 && Boolean(held.left?.length)
  const canClose = !obstacle && held !== null && held.own.length > 0
  return {
    runs: status === 'enabled',
    positions: canClose ? held.own : held && knownPositions(held),
    more: canClose ? leftText(held.left) : '',
    obstacle: obstacle ? 'bg_open_no_account' : isLeftBehind ? 'bg_open_left' : undefined,
    isUnsure: obstacle === 'unbound' || isLeftBehind,
    isByBooks: held?.isByBooks,
    isClosing: isBeingClosed(instance),
  }
}

/** Null if none is known, but there may be some. */
function knownPositions({ own, left, unread, unattributed }: InstancePositions) {
  const positions = [...own, ...(left ?? [])]
  // A position that names no strategy may belong to this instance, or to the user.
  const isComplete = !unattributed && unread.length === 0 && left !== null
  return isComplete || positions.length > 0 ? positions : null
}
