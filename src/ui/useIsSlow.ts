import { ref, watch, type Ref } from 'vue'

/** In ms. After this long without an answer, users may turn to something else. */
export const PATIENCE = 5000

/** Whether something has been going on for longer than a user should have to wait for it. */
export function useIsSlow(isBusy: () => boolean): Readonly<Ref<boolean>> {
  const isSlow = ref(false)
  watch(
    isBusy,
    (busy, _before, onCleanup) => {
      isSlow.value = false
      if (!busy) return
      const timer = setTimeout(() => (isSlow.value = true), PATIENCE)
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )
  return isSlow
}
