import { computed, ref, toValue, watch, watchEffect, type MaybeRefOrGetter } from 'vue'
import { localeVersion } from '@/locale'
import { usePage } from '@/platform/pages'
import { afterPaint, soon } from '@/platform/system'
import { noteShownPart } from './shownParts'
import { useNetworkRetry } from './useNetworkRetry'

export interface RenewalOptions {
  /**
   * What is loaded each time the page shows again: everything, or only what is missing. "quietly" is everything too,
   * but what the user is reading stays where it is.
   */
  whenShown?: 'always' | 'quietly' | 'missing'
  /** Nothing is loaded while this is false, such as for a visitor or at another exchange. */
  when?: () => boolean
  /** What the answer is about, such as the chosen period. When that changes, the old answer goes. */
  about?: () => unknown
  /** When this changes, the answer is from before: it stays until the new one is there. */
  outdatedBy?: () => unknown
  /** For things that aren't what the user came for: when the page shows again, the rest of the screen loads first. */
  later?: boolean
}

export interface Renewable {
  readonly view: string
  readonly loading: unknown
  readonly failed: unknown
  readonly error?: unknown
  readonly old?: boolean
  /** `force`: an answer kept from before won't do. */
  reload(how?: { clear?: boolean; force?: boolean; quiet?: boolean }): Promise<void>
  /** Asks for what is missing. */
  retry(): Promise<void>
}

/**
 * Loads something when its page shows, and again when the page comes back, the language changes, the user pulls the
 * page down, or the network is back after a failure. A hidden page loads nothing until it shows. If something fails,
 * the page's `ScrollPane` says that what is on screen is old.
 */
export function useRenewal(
  it: MaybeRefOrGetter<Renewable>,
  { whenShown = 'always', when = () => true, about, outdatedBy, later = false }: RenewalOptions = {},
): void {
  const page = usePage()
  const isWanted = computed(() => page.visible.value && when())
  /** Set while what is on screen no longer applies. `clear`: it must not even stay until the new answer is there. */
  let outdated: { clear?: boolean; quiet?: boolean } | null = null

  function renew() {
    if (!isWanted.value) return
    const renewable = toValue(it)
    if (outdated) {
      const how = outdated
      outdated = null
      void renewable.reload(how)
    } else if (renewable.loading) return
    else if (whenShown !== 'missing') {
      void renewable.reload({ force: false, quiet: whenShown === 'quietly' })
    } else if (renewable.failed || renewable.old || renewable.view === 'loading') void renewable.retry()
  }
  const start = () => (later ? soon(renew) : renew())
  // What still applies shows at once, and is renewed after that.
  const showAgain = () => (toValue(it).view === 'ready' && !outdated && !later ? afterPaint(renew) : start())

  renew()
  // This comes before the next watcher: when both change at once, one call is enough.
  if (about) {
    watch(about, () => {
      outdated = { clear: true }
      renew()
    })
  }
  watch(isWanted, showAgain)
  watch(localeVersion, () => {
    outdated = { clear: outdated?.clear }
    start()
  })
  if (outdatedBy) {
    watch(outdatedBy, () => {
      outdated ??= { quiet: whenShown === 'quietly' }
      start()
    })
  }
  page.onRefresh(() => when() && toValue(it).reload())

  /** Judged by the last answer: a call that is still on its way renews nothing yet. */
  const isStale = ref(false)
  watchEffect(() => {
    const { loading, failed, view } = toValue(it)
    if (!loading) isStale.value = Boolean(failed) && failed !== 'more' && ['ready', 'rows'].includes(view)
  })
  noteShownPart({
    isStale: () => isWanted.value && isStale.value,
    hasFailed: () => isWanted.value && Boolean(toValue(it).failed),
    error: () => toValue(it).error,
    retry: () => toValue(it).retry(),
  })

  useNetworkRetry(() => toValue(it), start)
}
