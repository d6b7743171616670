import { shallowReactive, watch } from 'vue'
import { currentSession } from '@/api/session'

const gone = shallowReactive(new Map<string, 'here' | 'elsewhere'>())
// What one user may not see, another may.
watch(currentSession, () => gone.clear(), { flush: 'sync' })

/** Where a strategy was deleted; undefined as long as it is there. */
export const whereDeleted = (id: string) => gone.get(id)

/** It may be back: whoever opens its page asks anew. */
export const forgetDeletion = (id: string) => void gone.delete(id)

/** For `tellStrategyChange`. */
export const noteDeletion = (id: string, elsewhere = false) =>
  void gone.set(id, elsewhere && gone.get(id) !== 'here' ? 'elsewhere' : 'here')
