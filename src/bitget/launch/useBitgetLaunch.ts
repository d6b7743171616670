import { inject, provide, shallowRef, type InjectionKey, type ShallowRef } from 'vue'
import { inTime } from '@/api/inTime'
import { open, usePage } from '@/platform/pages'
import { fetchListedInstances } from '../instances/listedInstances'
import type { PlazaStrategy } from '../plaza/plazaStrategy'
import { runOf } from '../runs'
import { goToInstances } from '../tabs'

interface BitgetLaunch {
  /** The strategy that the wizard is open for; null while it is closed. */
  target: ShallowRef<PlazaStrategy | null>
  /** Opens the wizard or, if the user already runs the strategy, its instance. */
  launch(strategy: PlazaStrategy): void
}

const LAUNCH: InjectionKey<BitgetLaunch> = Symbol('bitget launch')

/** In ms. */
const PATIENCE = 2000

async function openRun(strategyId: string, isHere: () => boolean): Promise<void> {
  // Not every record of the plaza names the instance, but the list of the user's does.
  if (!runOf(strategyId).instanceId)
    await inTime(fetchListedInstances({ status: '', keyword: '' }, 1, 50), PATIENCE).catch(() => {})
  if (!isHere()) return
  const { instanceId } = runOf(strategyId)
  if (!instanceId) await goToInstances()
  else
    await open('/pages/strategy/my-strategy-detail-bg', {
      instance_id: instanceId,
      bg_strategy_id: strategyId,
    })
}

/**
 * For a page with plaza strategies. The page places `LaunchPopups` once; any component below can use `LaunchButton`.
 */
export function provideBitgetLaunch(): BitgetLaunch {
  const { visible } = usePage()
  const target = shallowRef<PlazaStrategy | null>(null)
  const launch: BitgetLaunch = {
    target,
    launch(strategy) {
      if (runOf(strategy.id).status === 'never') target.value = strategy
      else void openRun(strategy.id, () => visible.value)
    },
  }
  provide(LAUNCH, launch)
  return launch
}

export const useBitgetLaunch = (): BitgetLaunch => inject(LAUNCH)!
