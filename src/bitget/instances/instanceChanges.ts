import { DELETED, sharedChanges } from '@/session/sharedChanges'
import { runsOverview } from '../overview'
import { NEVER_RUN, readRun, runOf, tellRun } from '../runs'
import type { BitgetInstance } from './instance'
import { runningInstances } from './listedInstances'

/** What was done to an instance. Without a status the service knows more than the app. */
interface InstanceChange {
  id: string
  status?: string
}

const changes = sharedChanges<InstanceChange>()
export const followInstanceChanges = changes.follow
export const reloadOnInstanceChange = changes.reload

export function tellInstanceChange({ id, plazaId }: BitgetInstance, status?: string): void {
  runsOverview.expire()
  runningInstances.expire()
  if (status) tellPlaza(plazaId, id, status)
  changes.tell({ id, status })
}

/** Another instance of the same strategy may run: only one that starts takes its place. */
function tellPlaza(plazaId: string, id: string, status: string) {
  const { instanceId } = runOf(plazaId)
  if (status !== 'enabled' && instanceId && instanceId !== id) return
  tellRun(plazaId, status === DELETED ? NEVER_RUN : readRun(status, id))
}
