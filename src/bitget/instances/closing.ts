/*
 * Follows an accepted request to close everything until its outcome is known, then tells the user.
 * `untilClosed` gets two functions: one reads the runtime data and returns a text once the closing
 * is done or has failed, the other shows that text and reports the instance as changed.
 */
import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { toast } from '@/platform/dialogs'
import { isClosing, untilClosed } from '@/strategy/record/closing'
import { nameIfLate } from '@/strategy/record/lateText'
import { instanceKey } from './busyInstances'
import type { BitgetInstance } from './instance'
import { tellInstanceChange } from './instanceChanges'

/** Whether a request to close everything was accepted, here or elsewhere, but isn't carried out yet. */
export const isBeingClosed = ({ id, flattenState }: Pick<BitgetInstance, 'id' | 'flattenState'>): boolean =>
  flattenState === 'requested' || isClosing(instanceKey(id))

/**
 * Without a reason, the separator is left out too.
 */
const closingFailed = (why: string) =>
  [$tr('mine_index_pages_bitgetStrategyFlattenFailed'), why].filter(Boolean).join($tr('：'))

/** The service has accepted the request, and the exchange carries it out. */
export function followClosing(instance: BitgetInstance): Promise<void> {
  const named = nameIfLate(instance.title)
  return untilClosed(
    instanceKey(instance.id),
    async () => {
      const runtime = fieldsOf(unwrapData(await bitgetApi.getInstanceRuntime(instance.id)))
      const result = fieldsOf(runtime.record('close_positions'))
      const state = result.line('flatten_state').toLowerCase()
      if (state === 'done') return 'mine_index_pages_bitgetStrategyFlattenDone'
      // Every state but "done" and "failed" gives undefined, which means that it isn't over yet.
      return state === 'failed' ? closingFailed(result.line('flatten_result')) : undefined
    },
    (result = 'mine_index_pages_bitgetStrategyFlattenPending') => {
      // If no result is passed, the text says that the closing is pending.
      toast(named(result))
      tellInstanceChange(instance)
    },
  )
}
