import { nextTick, onMounted, watch, type ShallowRef, type WatchSource } from 'vue'

/** Scrolls a strip of choices sideways until the chosen one is in sight. The strip must be its positioned parent. */
export function useChosenInSight(
  strip: Readonly<ShallowRef<HTMLElement | null>>,
  chosen: WatchSource<unknown>,
): void {
  function show(behavior: ScrollBehavior) {
    const one = strip.value?.querySelector<HTMLElement>('[aria-selected="true"], [aria-pressed="true"]')
    if (!one || !strip.value) return
    const left = one.offsetLeft - (strip.value.clientWidth - one.offsetWidth) / 2
    strip.value.scrollTo({ left, behavior })
  }

  onMounted(() => show('instant'))
  watch(chosen, async () => {
    await nextTick()
    show('smooth')
  })
}
