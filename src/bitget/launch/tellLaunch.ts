import { bitgetApi } from '@/api/bitget'
import { wasRefused } from '@/api/lostAnswer'
import { $tr } from '@/locale'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import { goToMyStrategies } from '@/strategy/tabRequests'
import { describeBitgetError } from '../errors'
import { tellRun } from '../runs'
import type { LaunchResult } from './launchOnce'

const TEXTS: Record<Exclude<LaunchResult['outcome'], 'started' | 'created'>, string> = {
  held: 'mine_index_pages_bitgetLaunchCreatedUnknownReason',
  failed: 'mine_index_pages_bitgetLaunchNotStarted',
  unclear: 'mine_index_pages_bitgetLaunchUnknown',
  lost: 'bg_launch_lost',
  running: 'bg_launch_running',
}

/** Tells what has come of a launch, and leads to where the user can go on with it. */
export async function tellLaunch(strategyId: string, result: LaunchResult): Promise<void> {
  const { outcome, instanceId, message } = result
  if (outcome === 'started') {
    toast('mine_index_pages_bitgetLaunchStarted', { icon: 'success' })
    await goToMyStrategies()
    return
  }
  if (outcome === 'created') {
    const isDone = await confirm({
      title: 'mine_index_pages_bitgetLaunchCreatedOnly',
      content: 'mine_index_pages_bitgetLaunchCreatedHint',
      confirmText: 'mine_index_pages_bitgetLaunchCreatedConfirm',
      cancelText: 'mine_index_pages_bitgetLaunchGoMine',
    })
    if (!isDone) await goToMyStrategies()
    return
  }
  const content = [$tr(TEXTS[outcome]), message].filter(Boolean).join('\n')
  if (!instanceId || outcome === 'running') {
    await confirm({ content, showCancel: false, confirmText: 'mine_index_pages_bitgetLaunchGoMine' })
  } else {
    const triesAgain = await confirm({
      content,
      confirmText: 'mine_index_pages_bitgetLaunchRetry',
      cancelText: 'mine_index_pages_bitgetLaunchGoMine',
    })
    if (triesAgain) await startAgain(strategyId, instanceId)
  }
  await goToMyStrategies()
}

async function startAgain(strategyId: string, instanceId: string): Promise<void> {
  try {
    await withLoading('mine_index_pages_bitgetLaunchSubmitting', () => bitgetApi.startInstance(instanceId))
    tellRun(strategyId, { status: 'active', instanceId })
    toast('mine_index_pages_bitgetLaunchRetryDone', { icon: 'success' })
  } catch (error) {
    if (wasRefused(error)) toast(describeBitgetError(error, $tr('mine_index_pages_bitgetLaunchRetryFailed')))
    else toast('bg_launch_retry_lost', { duration: 3500 })
  }
}
