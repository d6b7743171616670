import { shallowReactive } from 'vue'
import { useIsLeft, useLatest } from './useLatest'
import { useRenewal, type RenewalOptions } from './useRenewal'

export interface Loaded<Data> {
  /** Null until it is known. A page may change it, for example after a tap that the service has accepted. */
  data: Data | null
  /** The data is from before, see `initial`. */
  old: boolean
  loading: boolean
  failed: boolean
  /** What has failed, for `ErrorState`: it may say why. */
  error: unknown
  /** What a screen shows in place of the data. */
  readonly view: 'loading' | 'failed' | 'ready'
  /**
   * With `clear`, the old answer goes first: it was for another question. A `silent` renewal gives way to any other, and
   * nobody hears of it if it fails.
   */
  reload(how?: { clear?: boolean; force?: boolean; silent?: boolean }): Promise<void>
  retry(): Promise<void>
}

export interface LoadedOptions<Data> extends RenewalOptions {
  /** What was known before, such as at the last start. It shows until the answer is there. */
  initial?: Data | null
  /**
   * Keeps each answer under what it is `about`, even one that comes too late: users who choose that again see it at
   * once, and then the new one. A map from `keptForUser()` outlives the page.
   */
  kept?: Map<unknown, Data>
}

/** Null means that the service gave no answer, which counts as a failure. `force`: a kept answer won't do. */
type Load<Data> = (how: { force: boolean }) => Promise<Data | null | undefined>

/**
 * One thing that a page shows. It is loaded when the page shows, and again as `useRenewal` says. After a failure, what
 * is on screen stays; a reply that a newer `reload` has overtaken changes nothing. No call here rejects.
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
    error: null,
    get view() {
      return loaded.data !== null ? 'ready' : loaded.failed ? 'failed' : 'loading'
    },
    async reload({ clear = false, force = true, silent = false } = {}) {
      if (silent && loaded.loading) return
      const wanted = latest()
      const about = subject()
      if (clear) {
        loaded.data = kept?.get(about) ?? null
        loaded.old = loaded.data !== null
      }
      loaded.loading = true
      if (!silent) loaded.failed = false
      let answer: Data | null = null
      let problem: unknown = null
      try {
        answer = (await load({ force })) ?? null
      } catch (error) {
        problem = error
      }
      if (answer !== null && !isLeft()) kept?.set(about, answer)
      if (!wanted()) return
      loaded.failed = answer === null && (loaded.failed || !silent)
      loaded.error = problem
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
