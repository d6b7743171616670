import { bitgetApi } from '@/api/bitget'
import { findList } from '@/api/reply'
import type { Standing } from '@/strategy/card/openPositions'
import { attributeBgPositions } from '../records/attributedPositions'
import { fetchInstance } from './instance'

/** How an instance stands, and what its account holds for it. */
export async function fetchInstanceStanding(id: string): Promise<Standing> {
  const instance = await fetchInstance(id)
  if (!instance) throw new Error('no instance')
  const { status, credentialId, symbol } = instance
  if (status === 'created') return { runs: false, positions: [] }
  const rows = findList(await bitgetApi.getPositions(credentialId, { live: true }))
  const { loaded, own, unattributed } = attributeBgPositions(rows, id, symbol)
  // One that names no strategy may be this one's, or the user's own.
  if (!loaded || (unattributed && own.length === 0)) throw new Error('nobody knows')
  return { runs: status === 'enabled', positions: own }
}
