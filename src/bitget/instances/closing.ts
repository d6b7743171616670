import { shallowReactive } from 'vue'
import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { currentSession } from '@/api/session'
import { $tr } from '@/locale'
import { toast } from '@/platform/dialogs'
import { belongsToUser } from '@/session/userState'
import type { BitgetInstance } from './instance'
import { tellInstanceChange } from './instanceChanges'

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

const CLOSING_TRIES = 24
const CLOSING_PAUSE_MS = 2500

/** Instances whose request to close everything was accepted here, but isn't carried out yet. */
const closing = shallowReactive(new Set<string>())
belongsToUser(() => closing.clear())

export const isBeingClosed = ({ id, flattenState }: BitgetInstance): boolean =>
  flattenState === 'requested' || closing.has(id)

const closingFailed = (why: string) =>
  [$tr('mine_index_pages_bitgetStrategyFlattenFailed'), why].filter(Boolean).join($tr('：'))

/**
 * The service has accepted the request, and the exchange carries it out. In the meantime, users can do everything
 * else.
 */
export async function followClosing(instance: BitgetInstance): Promise<void> {
  const { id } = instance
  const session = currentSession()
  closing.add(id)
  let told = 'mine_index_pages_bitgetStrategyFlattenPending'
  for (let tries = 0; tries < CLOSING_TRIES; tries++) {
    await wait(CLOSING_PAUSE_MS)
    if (session !== currentSession()) return
    const reply = unwrapData(await bitgetApi.getInstanceRuntime(id).catch(() => null))
    if (session !== currentSession()) return
    const result = fieldsOf(fieldsOf(reply).record('close_positions'))
    const state = result.line('flatten_state').toLowerCase()
    if (state === 'done') told = 'mine_index_pages_bitgetStrategyFlattenDone'
    else if (state === 'failed') told = closingFailed(result.line('flatten_result'))
    else continue
    break
  }
  closing.delete(id)
  toast(told)
  tellInstanceChange(instance)
}
