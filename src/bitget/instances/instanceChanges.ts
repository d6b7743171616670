import { onScopeDispose } from 'vue'
import { runsOverview } from '../overview'
import { NEVER_RUN, readRun, runOf, tellRun } from '../runs'
import type { BitgetInstance } from './instance'
import { runningInstances } from './listedInstances'

/** What was done to an instance. Without a status the service knows more than the app. */
interface InstanceChange {
  id: string
  status?: string
}

/** Its status once it is gone. */
export const DELETED = 'deleted'

const followers = new Set<(change: InstanceChange) => void>()

/** For lists and pages: an instance is paused on one screen and shown on others. */
export function followInstanceChanges(follow: (change: InstanceChange) => void): void {
  followers.add(follow)
  onScopeDispose(() => followers.delete(follow))
}

/** What an action changes is asked for anew. */
export const reloadOnInstanceChange = (id: string, ...parts: { reload(): unknown }[]) =>
  followInstanceChanges((change) => {
    if (change.id === id && change.status !== DELETED) for (const part of parts) void part.reload()
  })

export function tellInstanceChange({ id, plazaId }: BitgetInstance, status?: string): void {
  runsOverview.expire()
  runningInstances.expire()
  if (status) tellPlaza(plazaId, id, status)
  for (const follow of followers) follow({ id, status })
}

/** Another instance of the same strategy may run: only one that starts takes its place. */
function tellPlaza(plazaId: string, id: string, status: string) {
  const { instanceId } = runOf(plazaId)
  if (status !== 'enabled' && instanceId && instanceId !== id) return
  tellRun(plazaId, status === DELETED ? NEVER_RUN : readRun(status, id))
}
