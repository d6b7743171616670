import { $tr } from '@/locale'
import { toast } from '@/platform/dialogs'
import { DELETED, sharedChanges } from '@/session/sharedChanges'
import { noteStrategyDeed } from '@/session/strategyDeeds'
import { NEVER_RUN, readRun, runOf, tellRun } from '../runs'
import { completeWith, INSTANCE_STATUS, type BitgetInstance } from './instance'
import { forgetInstance, noteAgreed } from './knownInstance'

/** The result of an action. Without a status, only the service knows how the instance is doing now. */
interface InstanceChange {
  id: string
  status?: string
  /** With its new settings, after an edit. */
  edited?: BitgetInstance
}

const changes = sharedChanges<InstanceChange>()
export const followInstanceChanges = changes.follow
export const reloadOnInstanceChange = changes.reload

export const tellInstanceChange = (instance: BitgetInstance, status?: string) => tell(instance, { status })
export function tellInstanceEdit(edited: BitgetInstance): void {
  noteAgreed(edited)
  tell(edited, { status: edited.status, edited })
}

/** Another phone has started, paused, stopped or deleted it. True if it runs. */
export function tellNewStatus(now: BitgetInstance): boolean {
  const isRunning = now.status === 'enabled'
  const status = INSTANCE_STATUS[now.status]?.text
  tellInstanceChange(now, now.status)
  if (isRunning) toast('strategy_start_running')
  else toast(status ? $tr('bg_start_not_now', { status: $tr(status) }) : 'strategy_gone')
  return isRunning
}

function tell(instance: BitgetInstance, change: Omit<InstanceChange, 'id'>) {
  const { id, plazaId } = instance
  noteStrategyDeed()
  if (change.status === DELETED) forgetInstance(instance)
  if (change.status) tellPlaza(plazaId, id, change.status)
  changes.tell({ id, ...change })
}

/** What a screen shows of the instance until it has loaded it again. */
export const withChange = <Shown extends BitgetInstance>(
  shown: Shown,
  { status = shown.status, edited }: InstanceChange,
): Shown => ({ ...shown, ...(edited && completeWith(shown, edited)), status })

/** Another instance of the same strategy may be running. Only one that starts takes its place. */
function tellPlaza(plazaId: string, id: string, status: string) {
  const { instanceId } = runOf(plazaId)
  if (status !== 'enabled' && instanceId && instanceId !== id) return
  tellRun(plazaId, status === DELETED ? NEVER_RUN : readRun(status, id))
}
