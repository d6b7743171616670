import { watch, type Ref } from 'vue'

/** For a message that hides by itself after some ms. */
export function hideLater(shown: Ref<boolean>, after: () => number): void {
  watch(shown, (isShown, _before, onCleanup) => {
    if (!isShown) return
    const timer = setTimeout(() => (shown.value = false), after())
    onCleanup(() => clearTimeout(timer))
  })
}
