import { onScopeDispose, ref } from 'vue'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import { storeForUser } from '@/session/userState'
import type { InstanceForm } from './record'

/** A form with the user's changes. */
interface KeptSettings {
  values: InstanceForm
  /** Those of the strategy or the instance, which the user has changed. */
  own: InstanceForm
  /** What the form began with. */
  first: InstanceForm
}

/**
 * Keeps what the user sets up through a reload, as when a phone closes the app behind his back. Who closes the form
 * himself has sent it, or given it up, unless it `outlives` that.
 */
export function useKeptSettings(subject: string) {
  const key = `bitget-settings:${subject}`
  const outlives = ref(false)
  onScopeDispose(() => outlives.value || storage.remove(key))

  const stored = storage.get(key) as KeptSettings | undefined
  const isWhole = isPlainObject(stored) && [stored.values, stored.own, stored.first].every(isPlainObject)
  return {
    outlives,
    kept: isWhole ? stored : null,
    /** They were sent after all. */
    forget() {
      outlives.value = false
      storage.remove(key)
    },
    keep: (settings: KeptSettings | null) => (settings ? storeForUser(key, settings) : storage.remove(key)),
  }
}
