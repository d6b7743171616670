import { DELETED, sharedChanges } from '@/session/sharedChanges'
import { noteStrategyDeed } from '@/session/strategyDeeds'
import { NEVER_RUN, readRun, runOf, tellRun } from '../runs'
import type { BitgetInstance } from './instance'

/** The result of an action. Without a status, only the service knows how the instance is doing now. */
interface InstanceChange {
  id: string
  status?: string
}

const changes = sharedChanges<InstanceChange>()
export const followInstanceChanges = changes.follow
export const reloadOnInstanceChange = changes.reload

export function tellInstanceChange({ id, plazaId }: BitgetInstance, status?: string): void {
  noteStrategyDeed()
  if (status) tellPlaza(plazaId, id, status)
  changes.tell({ id, status })
}

/** Another instance of the same strategy may be running. Only one that starts takes its place. */
function tellPlaza(plazaId: string, id: string, status: string) {
  const { instanceId } = runOf(plazaId)
  if (status !== 'enabled' && instanceId && instanceId !== id) return
  tellRun(plazaId, status === DELETED ? NEVER_RUN : readRun(status, id))
}
