import { undoneText } from '@/api/sendForSure'
import { $tr } from '@/locale'
import { confirm, toast } from '@/platform/dialogs'
import { lateText } from '@/strategy/record/lateText'
import { fetchInstance } from '../instances/instance'
import { runInstanceAction } from '../instances/instanceActions'
import { tellInstanceChange } from '../instances/instanceChanges'
import { goToInstances } from '../tabs'
import { whileLaunching } from './busyLaunches'
import { findLostLaunch, wishOf, type LaunchResult, type LostLaunch } from './launchOnce'

const TEXTS: Record<Exclude<LaunchResult['outcome'], 'started' | 'created'>, string> = {
  held: 'mine_index_pages_bitgetLaunchCreatedUnknownReason',
  failed: 'mine_index_pages_bitgetLaunchNotStarted',
  unclear: 'mine_index_pages_bitgetLaunchUnknown',
  running: 'bg_launch_running',
}

/**
 * Tells the user the result of a launch, and leads to the place where it goes on. `late`: the strategy's name, if he has
 * turned to something else by now.
 */
export async function tellLaunch(result: LaunchResult, late = ''): Promise<void> {
  const { outcome, instanceId, message } = result
  if (outcome === 'started') {
    const text = 'mine_index_pages_bitgetLaunchStarted'
    toast(late ? lateText(late, text) : text, { icon: 'success' })
    if (!late) await goToInstances()
    return
  }
  if (outcome === 'created') {
    const isDone = await confirm({
      title: 'mine_index_pages_bitgetLaunchCreatedOnly',
      content: 'mine_index_pages_bitgetLaunchCreatedHint',
      confirmText: 'mine_index_pages_bitgetLaunchCreatedConfirm',
      cancelText: 'mine_index_pages_bitgetLaunchGoMine',
    })
    if (!isDone) await goToInstances()
    return
  }
  const content = [$tr(TEXTS[outcome]), message].filter(Boolean).join('\n')
  const canTryAgain = instanceId !== '' && outcome !== 'running'
  const isAgreed = await confirm({
    title: late,
    content,
    confirmText: canTryAgain ? 'mine_index_pages_bitgetLaunchRetry' : 'common.confirm',
    cancelText: 'mine_index_pages_bitgetLaunchGoMine',
  })
  if (isAgreed && !canTryAgain) return
  await goToInstances()
  if (isAgreed) await startAgain(instanceId)
}

/**
 * The user has turned to something else while money may be trading: he hears what has come of it once anybody knows. True
 * if it was done.
 */
export async function followLostLaunch(lost: LostLaunch, title: string): Promise<boolean> {
  const result = await whileLaunching(lost.strategyId, () => findLostLaunch(lost)).catch(() => undefined)
  if (result) await tellLaunch(result, title)
  else if (result === null) toast(lateText(title, undoneText(wishOf(lost.body))))
  return Boolean(result)
}

async function startAgain(instanceId: string): Promise<void> {
  const instance = await fetchInstance(instanceId).catch(() => undefined)
  if (!instance) toast('mine_index_pages_bitgetLaunchRetryFailed')
  else if (instance.status !== 'enabled') await runInstanceAction('start', instance)
  else {
    // The reply to the launch didn't say.
    tellInstanceChange(instance, instance.status)
    toast('mine_index_pages_bitgetLaunchStarted', { icon: 'success' })
  }
}
