import { shallowReactive } from 'vue'
import { useIsLeft, useLatest } from './useLatest'
import { useRenewal, type RenewalOptions } from './useRenewal'

export interface Loaded<Data> {
  /** Null until it is known. A page may change it, such as after a tap that the service has taken. */
  data: Data | null
  /** The data is what was known before, see `initial`. */
  old: boolean
  loading: boolean
  failed: boolean
  /** What a screen shows in its place. */
  readonly view: 'loading' | 'failed' | 'ready'
  /** With `clear`, for another question than before, without the old answer. */
  reload(how?: { clear?: boolean; force?: boolean }): Promise<void>
  retry(): Promise<void>
}

interface LoadedOptions<Data> extends RenewalOptions {
  /** What was known before, such as at the last start: it shows until the answer is there. */
  initial?: Data | null
  /**
   * Keeps each answer under what it is `about`, also one that comes too late: whoever chooses that again sees it at
   * once, and then the new one. A map of `keptForUser()` outlives the page.
   */
  kept?: Map<unknown, Data>
}

/** Null says that the service has given no answer, which counts as a failure. `force`: nothing kept will do. */
type Load<Data> = (how: { force: boolean }) => Promise<Data | null | undefined>

/**
 * One thing that a page shows, loaded when the page shows and anew as `useRenewal` says. A failure keeps what is on
 * screen, and a reply that a newer `reload` has overtaken changes nothing. No call here rejects.
 */
export function useLoaded<Data>(
  load: Load<Data>,
  { kept, initial = null, ...options }: LoadedOptions<Data> = {},
): Loaded<Data> {
  const latest = useLatest()
  const subject = () => options.about?.()
  const before = kept?.get(subject()) ?? initial
  const isLeft = useIsLeft()
  const loaded: Loaded<Data> = shallowReactive({
    data: before,
    old: before !== null,
    loading: false,
    failed: false,
    get view() {
      return loaded.data !== null ? 'ready' : loaded.failed ? 'failed' : 'loading'
    },
    async reload({ clear = false, force = true } = {}) {
      const wanted = latest()
      const about = subject()
      if (clear) {
        loaded.data = kept?.get(about) ?? null
        loaded.old = loaded.data !== null
      }
      loaded.loading = true
      loaded.failed = false
      let answer: Data | null = null
      try {
        answer = (await load({ force })) ?? null
      } catch {
        // Told by `failed`.
      }
      if (answer !== null && !isLeft()) kept?.set(about, answer)
      if (!wanted()) return
      loaded.failed = answer === null
      if (answer !== null) {
        loaded.data = answer
        loaded.old = false
      }
      loaded.loading = false
    },
    retry: () => loaded.reload(),
  })
  useRenewal(loaded, options)
  return loaded
}
