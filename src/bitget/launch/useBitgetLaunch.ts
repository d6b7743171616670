import { inject, provide, shallowRef, type InjectionKey, type ShallowRef } from 'vue'
import { open } from '@/platform/pages'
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

/**
 * For a page with plaza strategies. The page places `LaunchPopups` once; any component below can use `LaunchButton`.
 */
export function provideBitgetLaunch(): BitgetLaunch {
  const target = shallowRef<PlazaStrategy | null>(null)
  const launch: BitgetLaunch = {
    target,
    launch(strategy) {
      const { status, instanceId } = runOf(strategy.id)
      if (status === 'never') target.value = strategy
      else if (instanceId)
        void open('/pages/strategy/my-strategy-detail-bg', {
          instance_id: instanceId,
          bg_strategy_id: strategy.id,
        })
      else void goToInstances()
    },
  }
  provide(LAUNCH, launch)
  return launch
}

export const useBitgetLaunch = (): BitgetLaunch => inject(LAUNCH)!
