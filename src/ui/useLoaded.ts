import { shallowReactive } from 'vue'
import { useLatest } from './useLatest'
import { useRenewal, type RenewalOptions } from './useRenewal'

export interface Loaded<Data> {
  /** Null until it is known. A page may change it, such as after a tap that the service has taken. */
  data: Data | null
  loading: boolean
  failed: boolean
  /** What a screen shows in its place. */
  readonly view: 'loading' | 'failed' | 'ready'
  /** With `clear`, for another question than before, without the old answer. */
  reload(how?: { clear?: boolean; force?: boolean }): Promise<void>
  retry(): Promise<void>
}

/** Null says that the service has given no answer, which counts as a failure. `force`: nothing kept will do. */
type Load<Data> = (how: { force: boolean }) => Promise<Data | null>

/**
 * One thing that a page shows, loaded when the page shows and anew as `useRenewal` says. A failure keeps what is on
 * screen, and a reply that a newer `reload` has overtaken changes nothing. No call here rejects.
 */
export function useLoaded<Data>(load: Load<Data>, options?: RenewalOptions): Loaded<Data> {
  const latest = useLatest()
  const loaded: Loaded<Data> = shallowReactive({
    data: null,
    loading: false,
    failed: false,
    get view() {
      return loaded.data !== null ? 'ready' : loaded.failed ? 'failed' : 'loading'
    },
    async reload({ clear = false, force = true } = {}) {
      const wanted = latest()
      if (clear) loaded.data = null
      loaded.loading = true
      loaded.failed = false
      let answer: Data | null = null
      try {
        answer = await load({ force })
      } catch {
        // Told by `failed`.
      }
      if (!wanted()) return
      if (answer !== null) loaded.data = answer
      loaded.failed = answer === null
      loaded.loading = false
    },
    retry: () => loaded.reload(),
  })
  useRenewal(loaded, options)
  return loaded
}
